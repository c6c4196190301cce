import { fetchDetailTranscriptPage } from '@/common/detail/detailApi'
import { replaceLiteral } from '@/common/detail/literalText'
import {
  deleteAttachment as sendAttachmentDeletion,
  saveSentences,
  type SentenceEdit,
} from '@/common/detail/transcriptApi'
import {
  parseTranscriptSentences,
  sentenceKey,
  type SentencePlace,
} from '@/common/detail/transcriptSentences'
import type { ApiResponse } from '@/common/request'
import type { TranscriptSentence } from '@/common/types/transcripts'
import { isAccepted, success, unusable } from './answers'
import { pageSize, readSentences } from './transcriptReading'
import type { TranscriptCore, TranscriptTarget } from './transcriptState'

/** What a sentence is to say, with its translation if that was corrected, too. */
interface Wording {
  text: string
  language?: string
  translation?: string
}

/**
 * Corrects sentences. Their texts are read again first: somebody else may have corrected them since
 * they were loaded.
 */
export function createTranscriptEdits(core: TranscriptCore, sentencesChanged: () => void) {
  const { state, host } = core
  /** What the user sent last. It may have arrived although no answer came. */
  let sent: { place: string; wording: Wording } | undefined

  const find = ({ channelid, sentenceid }: Partial<SentencePlace>) =>
    state.sentences.find(
      (one) =>
        one.sentenceid === sentenceid && (channelid === undefined || one.channelid === channelid),
    )

  function showAll(sentences: readonly TranscriptSentence[]) {
    core.accept({ sentences })
    sentencesChanged()
  }

  function show(changed: readonly TranscriptSentence[]) {
    const byKey = new Map(changed.map((sentence) => [sentenceKey(sentence), sentence]))
    showAll(state.sentences.map((one) => byKey.get(sentenceKey(one)) ?? one))
  }

  /**
   * To read a long transcript again takes a while: what the user asked for is also done when they
   * look elsewhere meanwhile.
   */
  function sameUser() {
    const owner = host.identity()
    return () => owner === host.identity()
  }

  /** As it reads now. */
  async function readAgain({ id }: TranscriptTarget, sentence: TranscriptSentence) {
    const key = sentenceKey(sentence)
    const place = state.sentences.findIndex((one) => sentenceKey(one) === key)
    const offset = place - (place % pageSize)
    const answer = await fetchDetailTranscriptPage(id, false, offset, pageSize, state.language)
    const page = answer.code === 200 ? parseTranscriptSentences(answer.data) : null
    const now = page?.find((one) => sentenceKey(one) === key)
    // The transcript is another one by now.
    if (page && !now) core.reload()
    return { now, answer: page ? unusable : answer }
  }

  /**
   * `begun` is the sentence that the user began with: it may have been loaded anew since, with a text
   * that they haven't seen.
   */
  async function saveSentence(
    target: TranscriptTarget,
    sentenceId: number,
    text: string,
    language: string | null = null,
    translation: string | null = null,
    channelId?: number,
    begun?: TranscriptSentence,
  ): Promise<boolean> {
    const sentence = find({ sentenceid: sentenceId, channelid: channelId })
    if (!sentence) return false
    const code = language?.trim()
    const wanted: Wording = {
      text,
      ...(code && { language: code, translation: translation ?? '' }),
    }
    const isOurs = sameUser()
    return core.write(target, 'edit', async (isCurrent) => {
      const place = `${target.id}:${sentenceKey(sentence)}`
      let known = wordingOf(begun ?? sentence, wanted)
      // Once more after the user was asked: others write on while they think.
      for (;;) {
        const { now, answer } = await readAgain(target, sentence)
        if (!now || !isOurs()) return answer
        const isOwn = sent?.place === place && reads(now, sent.wording)
        if (reads(now, wanted) || isOwn || reads(now, known)) return send(now, place, isCurrent)
        if (!isCurrent()) return null
        show([now])
        const theirs = wordingOf(now, wanted)
        const shown = [
          ...(theirs.text === known.text ? [] : [theirs.text]),
          ...(theirs.translation === known.translation ? [] : [theirs.translation]),
        ]
        const isSure = await host.confirmOverwrite?.(shown.join('\n'))
        if (!isSure || !isCurrent()) return null
        known = theirs
      }
    })

    async function send(now: TranscriptSentence, place: string, isCurrent: () => boolean) {
      if (!reads(now, wanted)) {
        sent = { place, wording: wanted }
        const answer = await saveSentences(target.id, now.channelid, [editOf(now, wanted)])
        if (!isAccepted(answer)) return answer
      }
      if (isCurrent()) show([reworded(now, wanted, state.language)])
      return success
    }
  }

  /** In the sentence that begins then and holds the text. */
  async function replaceCurrent(
    target: TranscriptTarget,
    search: string,
    replacement: string,
    begintime: number,
  ): Promise<boolean> {
    const replaced = (text: string) => replaceLiteral(text, search, replacement, false)
    const sentence = state.sentences.find(
      (one) => one.begintime === begintime && replaced(one.text) !== one.text,
    )
    if (!sentence) return false
    const { isOurs, replaceIn } = startReplacing(target, replaced)
    return core.write(target, 'edit', async (isCurrent) => {
      const { now, answer } = await readAgain(target, sentence)
      if (!now || !isOurs()) return answer
      return replaceIn([now], (changed) => isCurrent() && show(changed))
    })
  }

  async function replaceAll(
    target: TranscriptTarget,
    search: string,
    replacement: string,
  ): Promise<boolean> {
    const replaced = (text: string) => replaceLiteral(text, search, replacement, true)
    const isThere = state.sentences.some(({ text }) => replaced(text) !== text)
    if (!state.loaded || !isThere) return false
    const { isOurs, replaceIn } = startReplacing(target, replaced)
    return core.write(target, 'edit', async (isCurrent) => {
      const answer = await readSentences(target, state.language, isOurs)
      if (!answer?.rows) return answer && { ...unusable, code: answer.code }
      return replaceIn(answer.rows, (sentences) => isCurrent() && showAll(sentences))
    })
  }

  /**
   * The texts that the user sees tell which sentences were saved although the answer got lost, so that
   * another try doesn't replace them twice.
   */
  function startReplacing({ id }: TranscriptTarget, replaced: (text: string) => string) {
    const isOurs = sameUser()
    const shown = new Map(state.sentences.map((one) => [sentenceKey(one), one.text]))
    const isReplaced = (sentence: TranscriptSentence) => {
      const before = shown.get(sentenceKey(sentence)) ?? sentence.text
      return before !== sentence.text && replaced(before) === sentence.text
    }

    /** The channels are saved one after the other, and shown together. */
    async function replaceIn(
      sentences: readonly TranscriptSentence[],
      showThem: (sentences: readonly TranscriptSentence[]) => void,
    ): Promise<ApiResponse | null> {
      const wanted = sentences.map((sentence) => {
        const text = isReplaced(sentence) ? sentence.text : replaced(sentence.text)
        return text === sentence.text ? sentence : reworded(sentence, { text }, state.language)
      })
      const changed = wanted.filter((sentence, index) => sentence !== sentences[index])
      for (const channel of new Set(changed.map(({ channelid }) => channelid))) {
        const own = changed.filter(({ channelid }) => channelid === channel)
        const edits = own.map((sentence) => editOf(sentence, { text: sentence.text }))
        const answer = await saveSentences(id, channel, edits)
        if (!isAccepted(answer) || !isOurs()) return answer
      }
      showThem(wanted)
      return changed.length || sentences.some(isReplaced) ? success : null
    }

    return { isOurs, replaceIn }
  }

  async function deleteAttachment(target: TranscriptTarget, id: string): Promise<boolean> {
    if (state.attachmentBusy || state.attachments.every((picture) => picture.id !== id))
      return false
    const isHere = core.visit()
    state.attachmentBusy = id
    const isDeleted = await core.write(target, 'edit', async (isCurrent) => {
      const answer = await sendAttachmentDeletion(id)
      // Deleted elsewhere, or by a request whose answer was lost, it is as gone as the user wants it.
      if ((!isAccepted(answer) && answer.code !== 404) || !isCurrent()) return answer
      core.accept({ attachments: state.attachments.filter((picture) => picture.id !== id) })
      return success
    })
    if (isHere()) state.attachmentBusy = ''
    return isDeleted
  }

  return { saveSentence, replaceCurrent, replaceAll, deleteAttachment }
}

/** What the sentence says where the other wording says something. */
function wordingOf(sentence: TranscriptSentence, { language }: Wording): Wording {
  const { text, translations, translation_text } = sentence
  if (!language) return { text }
  return { text, language, translation: translations[language] ?? translation_text }
}

function reads(sentence: TranscriptSentence, wording: Wording): boolean {
  const own = wordingOf(sentence, wording)
  return own.text === wording.text && own.translation === wording.translation
}

function editOf({ sentenceid }: TranscriptSentence, wording: Wording): SentenceEdit {
  const { text, language, translation = '' } = wording
  return {
    sentence_id: sentenceid,
    text,
    ...(language && { translations: { [language]: translation } }),
  }
}

/** Its words were heard at times that a new text doesn't have. */
function reworded(
  sentence: TranscriptSentence,
  { text, language, translation = '' }: Wording,
  shownLanguage: string,
): TranscriptSentence {
  const words = text === sentence.text ? sentence.words : []
  if (!language) return { ...sentence, text, words }
  const isShown = language === shownLanguage && sentence.translation_text !== ''
  return {
    ...sentence,
    text,
    words,
    translations: { ...sentence.translations, [language]: translation },
    ...(isShown && { translation_text: translation }),
  }
}
