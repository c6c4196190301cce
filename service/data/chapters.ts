import { textIn, type Text } from '../../src/texts.ts'
import type { Chapter } from '../speech/conversation.ts'
import type { Sentence } from '../speech/transcript.ts'
import type { AudioRecord } from './records.ts'

const mostChapters = 12

/**
 * Long recordings have many short chapters: then several stand under the title of the first, which tells
 * what is new in them.
 */
export function chaptersOf({ language, duration }: AudioRecord, sentences: Sentence[]) {
  const starts = sentences.filter(
    ({ known }, index) => known && known.chapter !== sentences[index - 1]?.known?.chapter,
  )
  const each = Math.ceil(starts.length / mostChapters)
  const told = new Set<Chapter>()
  return starts.flatMap(({ begin, known }, index) => {
    if (!known || index % each > 0) return []
    const first = known.chapter
    const covered = starts.slice(index, index + each).flatMap((start) => start.known?.chapter ?? [])
    const telling = [...new Set(covered)].filter((one) => one === first || !told.has(one))
    for (const one of telling) told.add(one)
    return {
      start_ms: begin,
      end_ms: starts[index + each]?.begin ?? duration * 1000,
      title: textIn(language, first.title),
      summary: telling
        .map(({ summary }) => textIn(language, summary))
        .join(textIn(language, blank)),
    }
  })
}

const blank: Text = ['', '', ' ', '']
