export interface SystemToast {
  title: string
  icon?: 'none' | 'success'
  /** In ms; 1500 when absent. */
  duration?: number
  /** Blocks touches while it shows. */
  mask?: boolean
  position?: 'top' | 'center' | 'bottom'
}

export function showToast(_toast: SystemToast) {}
