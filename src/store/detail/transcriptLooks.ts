import { fetchDetailTranscriptPage } from '@/common/detail/detailApi'
import { parseTranscriptSentences } from '@/common/detail/transcriptSentences'
import { latestRun } from '@/common/latestRun'
import { watchWrites } from '@/common/runningWrites'
import type { TranscriptSentence } from '@/common/types/transcripts'
import { isSamePlace, isSameSentence, pageSize } from './transcriptReading'
import type { TranscriptCore } from './transcriptState'

/**
 * Others correct a transcript while its reader is elsewhere. After that, each page of it is read again
 * once somebody looks there: all at once would be many for a glance at another app.
 */
export function createTranscriptLooks(core: TranscriptCore, sentencesChanged: () => void) {
  const { state } = core
  const looks = latestRun()
  let isLooking = false

  function stop() {
    looks.cancel()
    isLooking = false
  }

  function doubt() {
    stop()
    const count = Math.ceil(state.sentences.length / pageSize)
    state.doubtful = new Set(Array.from({ length: count }, (_, page) => page * pageSize))
  }

  function trust() {
    stop()
    state.doubtful = new Set()
  }

  /** One page at a time: the views look again whenever `doubtful` has changed. */
  async function look(first: TranscriptSentence, last: TranscriptSentence) {
    const target = core.target()
    const [from, to] = [state.sentences.indexOf(first), state.sentences.indexOf(last)]
    const place = [...state.doubtful].find((start) => start + pageSize > from && start <= to)
    if (!target || place === undefined || isLooking) return
    isLooking = true
    const isCurrent = looks.start()
    const writes = watchWrites('transcript')
    const { id, share } = target
    const answer = await fetchDetailTranscriptPage(id, share, place, pageSize, state.language)
    if (writes.overlapped()) await writes.ended()
    if (!isCurrent()) return
    isLooking = false
    if (writes.overlapped()) state.doubtful = new Set(state.doubtful)
    else show(place, answer.code === 200 ? parseTranscriptSentences(answer.data) : null)
  }

  /** Where more than the wording has changed, the other pages no longer go with this one. */
  function show(place: number, page: readonly TranscriptSentence[] | null) {
    const known = state.sentences.slice(place, place + pageSize)
    if (page?.length !== known.length || !page.every((one, at) => isSamePlace(one, known[at]))) {
      trust()
      core.reload()
      return
    }
    if (!page.every((one, at) => isSameSentence(one, known[at]))) {
      state.sentences = state.sentences.toSpliced(place, pageSize, ...page)
      sentencesChanged()
    }
    state.doubtful = new Set([...state.doubtful].filter((other) => other !== place))
  }

  return { doubt, trust, look, stop }
}
