import { computed, onUnmounted, ref, watch } from 'vue'
import { hostFor } from '@/common/hosts'
import { translate } from '@/common/i18n'
import { showAppToast } from '@/common/toast'
import { logFor } from '@/platform/log'
import { onPageShow } from '@/platform/pages/pageLife'
import {
  checkOverlayPermission,
  hide,
  isShowing,
  requestOverlayPermission,
  show,
  updateText,
} from '@/platform/plugins/ts-floatingWindow'
import { sleep } from '@/platform/sleep'
import { showDialog } from '@/platform/surfaces/dialog'
import {
  displayMode,
  liveSentences,
  partialSentence,
  recordingEnding,
  translationLanguage,
} from '@/store/recording/recordingState'

// The newest line of the live transcript in a small window that stays in front of other pages.

const { warn } = logFor('pages/recording/useFloatingSubtitle', '[悬浮窗]')

/** In ms. Words come many times a second. */
const updatePeriod = 120

/** As far as the app knows: the window has a close button of its own. */
export const floatingSubtitleShown = ref(false)

const isBilingual = computed(
  () => translationLanguage.value !== '' && displayMode.value === 'bilingual',
)

/** Grows or changes with every word and translation of the last sentences. */
export const subtitleSignature = computed(() => {
  const last = partialSentence.value ? [partialSentence.value] : []
  const count = liveSentences.value.length + last.length
  const newest = [...liveSentences.value.slice(-5), ...last].slice(-5)
  const lengths = newest.map(({ text, translation_text }) => {
    return `|${text.length}:${translation_text.length}`
  })
  return count ? count + lengths.join('') : ''
})

interface SubtitleLines {
  primary: string
  /** "" unless both languages show. */
  secondary: string
}

function currentLines(): SubtitleLines {
  const partial = partialSentence.value
  const line = partial?.text ? partial : liveSentences.value.findLast(({ text }) => text !== '')
  const { text = '', translation_text = '' } = line ?? {}
  const isTranslationOnly = translationLanguage.value && displayMode.value === 'translated'
  return {
    primary: isTranslationOnly ? translation_text : text,
    secondary: isBilingual.value ? translation_text : '',
  }
}

let sent: SubtitleLines = { primary: '', secondary: '' }
let updateTimer = 0

/** The first change after a quiet spell waits for those that come with it. */
export function refreshFloatingSubtitle() {
  if (!floatingSubtitleShown.value || updateTimer) return
  updateTimer = setTimeout(() => {
    updateTimer = 0
    const lines = currentLines()
    const isNew = lines.primary !== sent.primary || lines.secondary !== sent.secondary
    if (!floatingSubtitleShown.value || !lines.primary || !isNew) return
    sent = lines
    updateText(lines.primary, isBilingual.value ? lines.secondary : null)
  }, updatePeriod)
}

/** @param isReshown The window is open and gets other lines. */
function showFloatingSubtitle(isReshown: boolean): boolean {
  const lines = currentLines()
  sent = { ...lines, primary: lines.primary || '...' }
  const images = `${hostFor('images')}floating/`
  const isShown = show(
    sent.primary,
    isBilingual.value,
    sent.secondary,
    isReshown,
    `${images}ic_font_size.png`,
    `${images}ic_back.png`,
    `${images}ic_close.png`,
  )
  if (isShown) floatingSubtitleShown.value = true
  else warn('show 返回 false')
  return isShown
}

/** For another language or display mode. */
export function reshowFloatingSubtitle() {
  if (floatingSubtitleShown.value && isShowing()) showFloatingSubtitle(true)
}

/** The user may have closed the window with its own button. */
export function syncFloatingSubtitleShown() {
  floatingSubtitleShown.value = isShowing()
}

/** False when the window would not go. */
function hideFloatingSubtitle(): boolean {
  clearTimeout(updateTimer)
  updateTimer = 0
  if (isShowing() && !hide()) return false
  floatingSubtitleShown.value = false
  return true
}

/** While the window is about to open or close. */
export const subtitleLoading = ref(false)

/** Opens or closes the window. The user hears of a failure. */
export async function toggleFloatingSubtitle() {
  if (subtitleLoading.value) return
  subtitleLoading.value = true
  const isDone = await toggle()
  subtitleLoading.value = false
  if (!isDone) showAppToast({ title: translate('recording.floating.operationFailed') })
}

async function toggle(): Promise<boolean> {
  if (!checkOverlayPermission()) {
    void askForPermission()
    return true
  }
  syncFloatingSubtitleShown()
  if (floatingSubtitleShown.value) return hideFloatingSubtitle()
  if (!showFloatingSubtitle(false)) return false
  // Some phones take a while.
  for (let looks = 0; !isShowing() && looks < 40; looks++) await sleep(200)
  syncFloatingSubtitleShown()
  return floatingSubtitleShown.value
}

async function askForPermission() {
  const answer = await showDialog({
    title: translate('recording.floating.permissionTitle'),
    content: translate('recording.floating.permissionContent'),
    confirmText: translate('recording.floating.goOpen'),
    cancelText: translate('app.cancelText'),
  }).closed
  if (answer === 'confirm') requestOverlayPermission()
}

/** For the set-up of the recording page: the window goes with the page or the recording. */
export function followFloatingSubtitle() {
  watch(subtitleSignature, refreshFloatingSubtitle)
  watch([translationLanguage, displayMode], reshowFloatingSubtitle)
  watch(recordingEnding, (isEnding) => isEnding && hideFloatingSubtitle())
  onPageShow(syncFloatingSubtitleShown)
  onUnmounted(hideFloatingSubtitle)
}
