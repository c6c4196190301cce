import { expect, test } from 'vitest'
import { textIn } from '../../src/texts.ts'
import { knownSentences } from '../speech/conversations.ts'
import { topicsIn } from '../speech/summaries.ts'
import { prepareTranscript } from '../speech/transcript.ts'
import { chaptersOf } from './chapters.ts'
import { newRecord } from './records.ts'

test.each([5, 60])(
  'of %d minutes, no topic is left out, and the summary tells each once',
  (minutes) => {
    const duration = minutes * 60
    const sentences = prepareTranscript('market', 'en-US', duration * 1000)
    const all = [...new Set(knownSentences.map(({ chapter }) => textIn('en-US', chapter.summary)))]
    expect(topicsIn(sentences, 'en-US').map(({ summary }) => summary)).toEqual(all)

    const record = newRecord({ space: '', manager: '', sound: '', language: 'en-US', duration })
    const chapters = chaptersOf(record, sentences)
    expect(chapters.length).toBeLessThanOrEqual(12)
    for (const summary of all) {
      expect(chapters.some((chapter) => chapter.summary.includes(summary))).toBe(true)
    }
    const ends = chapters.map(({ end_ms }) => end_ms)
    expect(ends).toEqual([...chapters.slice(1).map(({ start_ms }) => start_ms), duration * 1000])
  },
)
