import { h } from 'vue'
import { systemText } from '../systemTexts'
import ActionList from './ActionList.vue'
import { cancelLabel } from './labels'
import { openModal } from './systemLayer'

export interface ActionSheet {
  title?: string
  items: string[]
  cancelText?: string
  /** It speaks for another app, which this one may be waiting for. */
  isOtherApp?: boolean
}

export interface OpenActionSheet {
  /** The index of the tapped item; -1 when the sheet closed without one. */
  picked: Promise<number>
  close: () => void
}

export function showActionSheet(sheet: ActionSheet): OpenActionSheet {
  const cancelText = sheet.cancelText || systemText(cancelLabel)
  let settle: (index: number) => void
  const picked = new Promise<number>((resolve) => (settle = resolve))

  const end = (index: number) => {
    surface.close()
    settle(index)
  }
  const close = () => end(-1)
  const { title, items, isOtherApp } = sheet
  const look = { title, items, cancelText, class: { 'other-app': isOtherApp } }
  const list = { ...look, onPick: end, onCancel: close }
  const surface = openModal(() => h(ActionList, list), close)

  return { picked, close }
}
