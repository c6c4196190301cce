/*
 * Checks which lines reach the spied window plugin as words, language and display mode change. The
 * two watchers below do what the page's set-up does, so a change of state alone updates the
 * window. Module state is shared: the second test starts by closing the window that the first
 * leaves open.
 */
import { expect, test, vi } from 'vitest'
import { watch } from 'vue'
import type { LiveSentence } from '@/common/types/liveTranscript'
import { hide, isShowing, show, updateText } from '@/platform/plugins/ts-floatingWindow'
import {
  displayMode,
  liveSentences,
  partialSentence,
  translationLanguage,
} from '@/store/recording/recordingState'
import {
  floatingSubtitleShown,
  refreshFloatingSubtitle,
  reshowFloatingSubtitle,
  subtitleSignature,
  syncFloatingSubtitleShown,
  toggleFloatingSubtitle,
} from './useFloatingSubtitle'

vi.mock('@/platform/plugins/ts-floatingWindow', { spy: true })

function sentence(text: string, translation_text = ''): LiveSentence {
  return { begin_time: 0, sentence_end: true, text, words: [], text_type: '', translation_text }
}

watch(subtitleSignature, refreshFloatingSubtitle)
watch([translationLanguage, displayMode], reshowFloatingSubtitle)

test('the window follows the newest words, in the languages that the user reads', async () => {
  await toggleFloatingSubtitle()
  // The first four arguments are main line, bilingual, second line and reshown; "..." stands in
  // while there are no words.
  expect(vi.mocked(show).mock.lastCall?.slice(0, 4)).toEqual(['...', false, '', false])

  const words = 'Good morning everyone and welcome to the harbour walk'.split(' ')
  for (const at of words.keys()) {
    partialSentence.value = sentence(words.slice(0, at + 1).join(' '))
    // Lets the watcher run for each word. The first starts the 120 ms timer and the other eight
    // fall within it, so a single update carries the whole sentence.
    await Promise.resolve()
  }
  await expect.poll(() => vi.mocked(updateText).mock.calls).toEqual([[words.join(' '), null]])

  liveSentences.value = [sentence('Good morning', '早安')]
  partialSentence.value = null
  translationLanguage.value = 'zh-TW'
  await expect
    .poll(() => vi.mocked(show).mock.lastCall?.slice(0, 4))
    .toEqual(['Good morning', true, '早安', true])
  displayMode.value = 'translated'
  await expect
    .poll(() => vi.mocked(show).mock.lastCall?.slice(0, 4))
    .toEqual(['早安', false, '', true])
})

test('a window that the user has closed opens with the next tap', async () => {
  // Closes the window behind the module's back, as its own button would; the flag changes only
  // with the sync.
  hide()
  syncFloatingSubtitleShown()
  expect(floatingSubtitleShown.value).toBe(false)
  await toggleFloatingSubtitle()
  expect(isShowing()).toBe(true)
  await toggleFloatingSubtitle()
  expect([isShowing(), floatingSubtitleShown.value]).toEqual([false, false])
})
