export interface Dialog {
  /** May be empty. */
  title?: string
  content?: string
  confirmText?: string
  confirmColor?: string
  /** "" leaves only the confirm button. */
  cancelText?: string
}

export type DialogEnd = 'confirm' | 'cancel' | 'failed'

export interface OpenDialog {
  /** Settles exactly once, also when code closes the dialog ("cancel"). */
  closed: Promise<DialogEnd>
  close: () => void
}

export function showDialog(_dialog: Dialog): OpenDialog {
  return { closed: Promise.resolve('failed'), close: () => {} }
}
