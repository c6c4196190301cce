import { h, shallowRef } from 'vue'
import { takeBackPress } from '../backPress'
import { systemText } from '../systemTexts'
import { cancelLabel } from './labels'
import LoadingNote from './LoadingNote.vue'
import { openNote } from './systemLayer'
import { hideToast } from './toast'

export interface Loading {
  title?: string
  /** Blocks touches; on unless false. */
  mask?: boolean
}

const current = shallowRef<Loading>({})
let hide: (() => void) | undefined

/** The one loading indicator of the phone; a second call replaces its text. It lies where toasts lie. */
export function showLoading(loading: Loading = {}) {
  hideToast()
  current.value = loading
  hide ??= openIndicator()
}

/** Harmless when none shows. */
export function hideLoading() {
  hide?.()
  hide = undefined
}

/**
 * A sign of its own for what the user may also give up. They can go on with the page meanwhile. The
 * answer takes it away.
 */
export function showCancellable(title: string, onCancel: () => void): () => void {
  const cancelText = systemText(cancelLabel)
  return openNote(() => h(LoadingNote, { title, mask: false, cancelText, onCancel })).close
}

function openIndicator() {
  const note = openNote(() => h(LoadingNote, { title: current.value.title, mask: isMasked() }))
  const releaseBackPress = takeBackPress(isMasked)
  return () => {
    releaseBackPress()
    note.close()
  }
}

function isMasked() {
  return current.value.mask !== false
}
