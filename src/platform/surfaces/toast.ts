import { h, shallowRef } from 'vue'
import { openNote, type SystemSurface } from './systemLayer'
import ToastNote from './ToastNote.vue'

export interface SystemToast {
  title: string
  icon?: 'none' | 'success'
  /** In ms; 1500 when absent. */
  duration?: number
  /** Blocks touches while it shows. */
  mask?: boolean
  position?: 'top' | 'center' | 'bottom'
}

const current = shallowRef<SystemToast>({ title: '' })
let note: SystemSurface | undefined
let timer = 0

/** The one toast of the phone: a new one takes the place of the old. */
export function showToast(toast: SystemToast) {
  current.value = toast
  note ??= openNote(() => h(ToastNote, current.value))
  clearTimeout(timer)
  timer = setTimeout(hideToast, toast.duration ?? 1500)
}

export function hideToast() {
  note?.close()
  note = undefined
}
