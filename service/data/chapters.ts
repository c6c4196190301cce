import { textIn } from '../../src/texts.ts'
import type { Sentence } from '../speech/transcript.ts'
import type { AudioRecord } from './records.ts'

const mostChapters = 12

/** Long recordings have many short chapters: then several stand under the title of the first. */
export function chaptersOf({ language, duration }: AudioRecord, sentences: Sentence[]) {
  const starts = sentences.filter(
    ({ known }, index) => known && known.chapter !== sentences[index - 1]?.known?.chapter,
  )
  const each = Math.ceil(starts.length / mostChapters)
  const shown = starts.filter((_, index) => index % each === 0)
  return shown.flatMap(({ begin, known }, index) => {
    if (!known) return []
    const { title, summary } = known.chapter
    return {
      start_ms: begin,
      end_ms: shown[index + 1]?.begin ?? duration * 1000,
      title: textIn(language, title),
      summary: textIn(language, summary),
    }
  })
}
