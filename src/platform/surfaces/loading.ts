import { h, ref, shallowRef } from 'vue'
import type { Text } from '@/texts'
import { takeBackPress } from '../backPress'
import { systemText } from '../systemTexts'
import { cancelLabel, goOnLabel } from './labels'
import LoadingNote from './LoadingNote.vue'
import { patience } from './longWait'
import { openNote } from './systemLayer'
import { hideToast } from './toast'

export interface Loading {
  title?: string
  /** Blocks touches; on unless false. */
  mask?: boolean
}

/** In ms. A wait that is shorter needs no sign. */
const noticeable = 500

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
  return showSign(title, cancelLabel, onCancel)
}

/** The same for what ends by itself when the user doesn't wait for it. */
export function showLeavable(title: string, onLeave: () => void): () => void {
  return showSign(title, goOnLabel, onLeave)
}

function showSign(title: string, label: Text, onCancel: () => void): () => void {
  const cancelText = systemText(label)
  return openNote(() => h(LoadingNote, { title, mask: false, cancelText, onCancel })).close
}

/** For work that nothing else on the screen tells of. The user can go on with the page. */
export async function showWait<Result>(title: string, work: Promise<Result>): Promise<Result> {
  let hideSign = () => {}
  const timer = setTimeout(() => {
    hideSign = showSign(title, goOnLabel, () => hideSign())
  }, noticeable)
  try {
    return await work
  } finally {
    clearTimeout(timer)
    hideSign()
  }
}

/** What was begun ends by itself: it may take minutes where the network is silent. */
function openIndicator() {
  const isLong = ref(false)
  const timer = setTimeout(() => (isLong.value = true), patience)
  const note = openNote(() => {
    const cancelText = isLong.value && isMasked() ? systemText(goOnLabel) : ''
    const { title } = current.value
    return h(LoadingNote, { title, mask: isMasked(), cancelText, onCancel: hideLoading })
  })
  const releaseBackPress = takeBackPress(() => {
    const isTaken = isMasked()
    if (isTaken && isLong.value) hideLoading()
    return isTaken
  })
  return () => {
    clearTimeout(timer)
    releaseBackPress()
    note.close()
  }
}

function isMasked() {
  return current.value.mask !== false
}
