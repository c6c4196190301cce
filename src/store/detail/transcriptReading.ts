import { isSameValue } from '@/common/agent/agentValues'
import { fetchDetailTranscriptPage } from '@/common/detail/detailApi'
import { summariseListPage } from '@/common/detail/recordDetail'
import { parseTranscriptSentences, sentenceKey } from '@/common/detail/transcriptSentences'
import { notSent, notWritten } from '@/common/lookup'
import type { ApiResponse } from '@/common/request'
import {
  readTranscriptPage,
  type TranscriptPage,
  type TranscriptSentence,
} from '@/common/types/transcripts'
import { isAccepted } from './answers'
import type { TranscriptCore, TranscriptTarget } from './transcriptState'

export const pageSize = 100

/** All of a list, or the code of the answer that broke it off. `isComing` if the service is still making it. */
export type ReadList<Row> = { code: number; rows: Row[] | null; isComing?: boolean }

const broken = (code: number) => ({ code: isAccepted({ code }) ? -1 : code, rows: null })

/** Every sentence of a transcript. Null as soon as nobody waits for it any more. */
export async function readSentences(
  { id, share }: TranscriptTarget,
  language: string,
  isCurrent: () => boolean,
  /** Given what has been read while there is more. */
  showFirst: (sentences: TranscriptSentence[]) => void = () => {},
): Promise<ReadList<TranscriptSentence> | null> {
  const found = new Map<string, TranscriptSentence>()
  for (let offset = 0; ; offset += pageSize) {
    const { code, data } = await fetchDetailTranscriptPage(id, share, offset, pageSize, language)
    if (!isCurrent()) return null
    const answer = code === 200 ? readTranscriptPage(data) : null
    if (!answer) return broken(code)
    const page = answer.transcripts.sentences
    if (!page.length && !isMade(answer)) return { ...broken(code), isComing: true }
    const before = found.size
    for (const sentence of page) {
      const key = sentenceKey(sentence)
      if (!found.has(key)) found.set(key, sentence)
    }
    if (page.length < pageSize) return { code, rows: [...found.values()] }
    // It gives the same sentences for every place.
    if (found.size === before) return broken(code)
    if (offset === 0) showFirst([...found.values()])
  }
}

const placeFields = ['sentenceid', 'channelid', 'begintime', 'endtime', 'speakerid'] as const

/** Whether somebody says it at the same time, in whatever words. */
export const isSamePlace = (one: TranscriptSentence, other: TranscriptSentence | undefined) =>
  placeFields.every((field) => one[field] === other?.[field])

/** Words have other times only where the sentence does. */
export const isSameSentence = (one: TranscriptSentence, other: TranscriptSentence | undefined) =>
  isSamePlace(one, other) &&
  one.text === other?.text &&
  one.translation_text === other.translation_text &&
  isSameValue(one.translations, other.translations)

/** Whether both read the same. */
export function isSameTranscript(
  one: readonly TranscriptSentence[],
  other: readonly TranscriptSentence[],
): boolean {
  return one.length === other.length && one.every((row, at) => isSameSentence(row, other[at]))
}

/** Until then, for instance while speakers are told apart, the service gives an empty one. */
const isMade = ({ transcript_status: status }: TranscriptPage) => !status || status === 'success'

/** Reads one sentence as it is by then, also when the transcript is no longer shown. */
export function sentenceReader(
  { state, hold, reload }: Pick<TranscriptCore, 'state' | 'hold' | 'reload'>,
  { id }: TranscriptTarget,
  sentence: TranscriptSentence,
) {
  const { language } = state
  const isHeld = hold()
  const key = sentenceKey(sentence)
  const place = state.sentences.findIndex((one) => sentenceKey(one) === key)
  const offset = place - (place % pageSize)
  return async () => {
    const answer = await fetchDetailTranscriptPage(id, false, offset, pageSize, language)
    const page = answer.code === 200 ? parseTranscriptSentences(answer.data) : null
    const now = page?.find((one) => sentenceKey(one) === key)
    // The transcript is another one by now.
    if (page && !now && isHeld()) reload()
    return { now, answer: page ? notWritten : notSent(answer) }
  }
}

/** Every row of a list that comes in pages. Null as soon as nobody waits for it any more. */
export async function readRows<Row extends { id: string }>(
  fetchPage: (page: number) => Promise<ApiResponse>,
  listName: string,
  parse: (data: unknown) => Row[],
  isCurrent: () => boolean,
): Promise<ReadList<Row> | null> {
  const found = new Map<string, Row>()
  const seen = new Set<string>()
  for (let page = 1; ; page++) {
    const answer = await fetchPage(page)
    if (!isCurrent()) return null
    if (!isAccepted(answer)) return broken(answer.code)
    const { rowCount, ids, limit, total } = summariseListPage(answer.data, listName, pageSize)
    const before = seen.size
    for (const id of ids) seen.add(id)
    for (const row of parse(answer.data)) if (!found.has(row.id)) found.set(row.id, row)
    const isLast = rowCount < limit || (total !== null && page * limit >= total)
    if (rowCount > 0 && (!isLast || page > 1) && seen.size === before) return broken(answer.code)
    if (isLast) return { code: answer.code, rows: [...found.values()] }
  }
}
