import { h } from 'vue'
import { systemText } from '../systemTexts'
import DialogBox from './DialogBox.vue'
import { cancelLabel, confirmLabel } from './labels'
import { openModal } from './systemLayer'

export interface Dialog {
  /** May be empty. */
  title?: string
  content?: string
  confirmText?: string
  confirmColor?: string
  /** "" leaves only the confirm button. */
  cancelText?: string
}

export type DialogEnd = 'confirm' | 'cancel'

export interface OpenDialog {
  /** Settles exactly once, also when code closes the dialog ("cancel"). */
  closed: Promise<DialogEnd>
  close: () => void
}

/** A tap beside a dialog with two buttons cancels it; one with a single button waits for that. */
export function showDialog(dialog: Dialog): OpenDialog {
  const confirmText = dialog.confirmText || systemText(confirmLabel)
  const cancelText = dialog.cancelText ?? systemText(cancelLabel)
  let settle: (end: DialogEnd) => void
  const closed = new Promise<DialogEnd>((resolve) => (settle = resolve))

  const end = (how: DialogEnd) => {
    surface.close()
    settle(how)
  }
  const tapMask = () => {
    if (cancelText) end('cancel')
  }
  const box = { ...dialog, confirmText, cancelText, onEnd: end, onTapMask: tapMask }
  const surface = openModal(() => h(DialogBox, box), tapMask)

  return { closed, close: () => end('cancel') }
}
