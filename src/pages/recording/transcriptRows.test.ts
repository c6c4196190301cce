/*
 * Checks how useTranscriptRows makes rows out of the live sentences, the one still being spoken,
 * the pictures and the recognition language. Each test fills these shared refs, then changes them
 * and reads the same computed rows again.
 */
import { expect, onTestFinished, test } from 'vitest'
import { effectScope } from 'vue'
import { readLiveSentence } from '@/common/types/liveTranscript'
import {
  attachPoints,
  liveSentences,
  partialSentence,
  recognitionLanguage,
} from '@/store/recording/recordingState'
import { useTranscriptRows } from './transcriptRows'

const sentence = (begin_time: number, text: string) => readLiveSentence({ begin_time, text })
const picture = (time_point: number) => ({ time_point, oss_key: '' })

function rowsOf(texts: string[]) {
  // Sentences begin a second apart: the third one at 2000 ms.
  liveSentences.value = texts.map((text, index) => sentence(index * 1000, text))
  partialSentence.value = null
  // Outside a component, the scope owns the effects, and stopping it keeps them from running into
  // the next test.
  const scope = effectScope()
  onTestFinished(() => {
    scope.stop()
    recognitionLanguage.value = ''
    attachPoints.value = []
  })
  const rows = scope.run(useTranscriptRows)
  if (!rows) throw new Error('no rows')
  return rows
}

test('sentences without words show, unless the language is still being found', () => {
  const note = 'task_failed: request timeout after 23 seconds'
  const rows = rowsOf(['one', '', note, 'two', ''])
  const texts = () => rows.value.map((row) => row.sentence.text)
  // The note about the failed task shows in neither case. With "auto", the wordless sentence in
  // the middle goes too, but the last one stays.
  expect(texts()).toEqual(['one', '', 'two', ''])
  recognitionLanguage.value = 'auto'
  expect(texts()).toEqual(['one', 'two', ''])
})

test('a sentence keeps its row while it is corrected and finished', () => {
  const rows = rowsOf(['one'])
  partialSentence.value = sentence(0, '')
  expect(rows.value.at(-1)).toMatchObject({ isAwaited: true, key: '2' })
  partialSentence.value.text = 'tw'
  expect(rows.value.at(-1)).toMatchObject({ isAwaited: false, key: '2' })
  // The finished sentence takes the place it had while partial, so its key is still "2".
  liveSentences.value.push(partialSentence.value)
  partialSentence.value = null
  expect(rows.value.map(({ key }) => key)).toEqual(['1', '2'])
})

test('pictures lie under the sentence that was being spoken, and stay there', () => {
  const rows = rowsOf(['', 'one', 'two'])
  attachPoints.value = [picture(2500), picture(2100), picture(0)]
  const pictures = () => rows.value.map((row) => row.pictures.map(({ time_point }) => time_point))
  // The picture at 0 falls into a sentence without words and moves to the next; 2100 and 2500 come
  // out in order of time.
  expect(pictures()).toEqual([[], [0], [2100, 2500]])
  // By time alone, 2500 would now belong to this sentence that begins at 2200.
  liveSentences.value.push(sentence(2200, 'three'))
  expect(pictures()).toEqual([[], [0], [2100, 2500], []])
})

test('what was said before the translation is not waited for once a later sentence has one', () => {
  const rows = rowsOf(['one', 'two', 'three'])
  const passedOver = () => rows.value.map(({ isPassedOver }) => isPassedOver)
  expect(passedOver()).toEqual([false, false, false])
  Object.assign(liveSentences.value[1] ?? {}, { translation_text: 'zwei' })
  // Only the sentence before the translated one is passed over; the one after it can still get its
  // translation.
  expect(passedOver()).toEqual([true, false, false])
})
