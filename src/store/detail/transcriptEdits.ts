/*
 * Corrects sentences, replaces text in one or all of them, and deletes pictures. Each edit goes
 * through `core.write` with up to three parts: sending, `find`, which reads whether the service
 * has the result, and `taken`, which shows it. The text edits read the service's present sentences
 * before they send, so that nobody else's correction is overwritten unnoticed. State changes only
 * while the transcript is still held, though the write itself may outlast the view.
 */
import { replaceLiteral, replaceNext } from '@/common/detail/literalText'
import { parseAttachments } from '@/common/detail/recordDetail'
import {
  deleteAttachment as sendAttachmentDeletion,
  fetchAttachments,
  saveSentences,
  type SentenceEdit,
} from '@/common/detail/transcriptApi'
import { sentenceKey, type SentencePlace } from '@/common/detail/transcriptSentences'
import { notSent, notWritten, written } from '@/common/lookup'
import type { ApiResponse } from '@/common/request'
import { asDeletion } from '@/common/team/spaceWork'
import type { TranscriptSentence } from '@/common/types/transcripts'
import { noteLeftPictures } from '../cloudRecords/recordChanges'
import { isAccepted, success } from './answers'
import { sameSpace } from './detailWrites'
import {
  pageSize,
  readRows,
  readSentences,
  sentenceReader,
  type ReadList,
} from './transcriptReading'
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

  // Without a channel, the first sentence with that id is taken.
  const find = ({ channelid, sentenceid }: Partial<SentencePlace>) =>
    state.sentences.find(
      (one) =>
        one.sentenceid === sentenceid && (channelid === undefined || one.channelid === channelid),
    )

  function showAll(sentences: readonly TranscriptSentence[]) {
    state.sentences = sentences
    sentencesChanged()
  }

  // Swaps in the changed sentences by key. The others keep their place, and a changed one that
  // isn't in the list is ignored.
  function show(changed: readonly TranscriptSentence[]) {
    const byKey = new Map(changed.map((sentence) => [sentenceKey(sentence), sentence]))
    showAll(state.sentences.map((one) => byKey.get(sentenceKey(one)) ?? one))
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
    // Without a language the translation is left out, and later comparisons look at the text
    // alone. With one, a null translation becomes "".
    const wanted: Wording = {
      text,
      ...(code && { language: code, translation: translation ?? '' }),
    }
    const isOurs = sameSpace(host.identity)
    const isHeld = core.hold()
    // Made before the write starts: the reader fixes the sentence's page and the shown language as
    // they are now.
    const read = sentenceReader(core, target, sentence)
    const shownLanguage = state.language
    // Holds the record's id as well, so that `sent` never matches a sentence of another
    // transcript.
    const place = `${target.id}:${sentenceKey(sentence)}`
    let saved = sentence

    async function send() {
      // The wording that may be overwritten without asking.
      let known = wordingOf(begun ?? saved, wanted)
      // Once more after the user was asked: others write on while they think.
      for (;;) {
        const { now, answer } = await read()
        // Without `now` the page couldn't be read or no longer has the sentence. Nothing has been
        // sent then, and `answer` says so.
        if (!now || !isOurs()) return answer
        saved = now
        if (reads(now, wanted)) return success
        // The user began with "a" and sent "b", but no answer came; now they save "c". The service
        // has "b", which isn't known but was sent from here, so "c" goes out without a question.
        const isOwn = sent?.place === place && reads(now, sent.wording)
        if (isOwn || reads(now, known)) {
          // Noted before the request, as it must be there even if the answer gets lost.
          sent = { place, wording: wanted }
          return saveSentences(target.id, now.channelid, [editOf(now, wanted)])
        }
        if (isHeld()) show([now])
        const theirs = wordingOf(now, wanted)
        // Only the parts that differ from what the user knows are put before them.
        const shown = [
          ...(theirs.text === known.text ? [] : [theirs.text]),
          ...(theirs.translation === known.translation ? [] : [theirs.translation]),
        ]
        // A host that can't ask counts as a no: their wording stays.
        const isSure = await host.confirmOverwrite?.(shown.join('\n'))
        if (!isSure || !isOurs()) return null
        // The next round asks again only if the sentence has changed once more.
        known = theirs
      }
    }

    return core.write(target, 'edit', send, {
      async find() {
        const { now } = await read()
        if (!now) return null
        return reads(now, wanted) ? written() : notWritten
      },
      // Built on `saved`, the version read last, so that what others changed in its other fields
      // isn't undone on the screen.
      taken: () => isHeld() && show([reworded(saved, wanted, shownLanguage)]),
    })
  }

  /** In the sentence that begins then and holds the text; `place` tells which one and from where on. */
  async function replaceCurrent(
    target: TranscriptTarget,
    search: string,
    replacement: string,
    begintime: number,
    place?: SentencePlace & { from: number },
  ): Promise<boolean> {
    const from = place?.from ?? 0
    // Gives the text itself when nothing is found, so a different result means that there was
    // something to replace.
    const next = (text: string) => replaceNext(text, search, replacement, from)?.text ?? text
    const sentence = state.sentences.find(
      (one) =>
        one.begintime === begintime &&
        (!place || sentenceKey(one) === sentenceKey(place)) &&
        next(one.text) !== one.text,
    )
    if (!sentence) return false
    // With "a b a" and `from` 2, this is "a ". If the sentence reads "xa b a" by then, it no
    // longer starts so and is left alone.
    const skipped = sentence.text.slice(0, from)
    // Somebody else may have changed what stands before it: then nobody knows where it is.
    const replaced = (text: string) => (text.startsWith(skipped) ? next(text) : text)
    const read = sentenceReader(core, target, sentence)
    return replaceIn(target, replaced, show, async () => {
      const { now, answer } = await read()
      // One sentence in the form of a list, so that `replaceIn` can serve both ways of replacing.
      // Null rows stop it before it sends.
      return { ...answer, rows: now ? [now] : null }
    })
  }

  async function replaceAll(
    target: TranscriptTarget,
    search: string,
    replacement: string,
  ): Promise<boolean> {
    const replaced = (text: string) => replaceLiteral(text, search, replacement, true)
    const isThere = state.sentences.some(({ text }) => replaced(text) !== text)
    // Until the whole transcript is loaded, nothing is replaced.
    if (!state.loaded || !isThere) return false
    const { language } = state
    const isOurs = sameSpace(host.identity)
    return replaceIn(target, replaced, showAll, async () => {
      const answer = await readSentences(target, language, isOurs)
      // `answer` is null once the space is another one. It then spreads to nothing, and null rows
      // remain.
      return { ...notWritten, rows: null, ...answer }
    })
  }

  /**
   * The texts that the user sees tell which sentences were saved although the answer got lost, so that
   * another try doesn't replace them twice. The channels are saved one after the other, and shown together.
   */
  async function replaceIn(
    target: TranscriptTarget,
    replaced: (text: string) => string,
    showThem: (sentences: readonly TranscriptSentence[]) => void,
    read: () => Promise<ApiResponse & ReadList<TranscriptSentence>>,
  ): Promise<boolean> {
    const isOurs = sameSpace(host.identity)
    const isHeld = core.hold()
    const { language } = state
    // The texts at the start, against which each later reading is compared.
    const shown = new Map(state.sentences.map((one) => [sentenceKey(one), one.text]))
    // Replacing "a" by "aa": the user sees "a" and the service has "aa", so an earlier try
    // arrived. Without this test the sentence would become "aaaa".
    const isReplaced = (sentence: TranscriptSentence) => {
      const before = shown.get(sentenceKey(sentence)) ?? sentence.text
      return before !== sentence.text && replaced(before) === sentence.text
    }
    const replacedIn = (sentence: TranscriptSentence) => {
      const text = isReplaced(sentence) ? sentence.text : replaced(sentence.text)
      // An unchanged sentence must stay the same object: `send` finds the changed ones by
      // identity.
      return text === sentence.text ? sentence : reworded(sentence, { text }, language)
    }
    let wanted: TranscriptSentence[] = []

    async function send() {
      const { rows, ...look } = await read()
      if (!rows || !isOurs()) return notSent(look)
      wanted = rows.map(replacedIn)
      const changed = wanted.filter((sentence, index) => sentence !== rows[index])
      // A request covers one channel. If one fails, the channels before it stay saved, and another
      // try knows them by `isReplaced`.
      for (const channel of new Set(changed.map(({ channelid }) => channelid))) {
        const own = changed.filter(({ channelid }) => channelid === channel)
        const edits = own.map((sentence) => editOf(sentence, { text: sentence.text }))
        const answer = await saveSentences(target.id, channel, edits)
        if (!isAccepted(answer) || !isOurs()) return answer
      }
      // Nothing left to send is a success if an earlier try did the work. Otherwise the service's
      // texts no longer hold what was searched, and the transcript is loaded again.
      if (changed.length || rows.some(isReplaced)) return success
      if (isHeld()) core.reload()
      return null
    }

    return core.write(target, 'edit', send, {
      async find() {
        const { rows } = await read()
        if (!rows) return null
        const texts = new Map(rows.map((one) => [sentenceKey(one), one.text]))
        const isAll = wanted.every((one) => texts.get(sentenceKey(one)) === one.text)
        return isAll ? written() : notWritten
      },
      taken: () => isHeld() && showThem(wanted),
    })
  }

  async function deleteAttachment(target: TranscriptTarget, id: string): Promise<boolean> {
    if (state.attachments.every((picture) => picture.id !== id)) return false
    const isHeld = core.hold()
    const isOurs = sameSpace(host.identity)
    const fetchPage = (page: number) => fetchAttachments(target.id, page, pageSize)
    return core.write(target, 'edit', () => asDeletion(sendAttachmentDeletion(id)), {
      name: `transcript:${target.id}:picture:${id}`,
      async find() {
        const answer = await readRows(fetchPage, 'attachments', parseAttachments, isOurs)
        // Null: the list couldn't be read to its end, so nobody can say whether the picture is
        // gone.
        if (!answer?.rows) return null
        return answer.rows.some((picture) => picture.id === id) ? notWritten : written()
      },
      taken() {
        // Noted even if the transcript is no longer shown; only the change to `state` needs the
        // hold.
        noteLeftPictures(target.id, (picture) => picture !== id)
        if (isHeld()) state.attachments = state.attachments.filter((picture) => picture.id !== id)
      },
    })
  }

  return { saveSentence, replaceCurrent, replaceAll, deleteAttachment }
}

/** What the sentence says where the other wording says something. */
function wordingOf(sentence: TranscriptSentence, { language }: Wording): Wording {
  const { text, translations, translation_text } = sentence
  if (!language) return { text }
  // Where the language has no entry of its own, the translation on display stands in for it.
  return { text, language, translation: translations[language] ?? translation_text }
}

/**
 * Without a language both translations are undefined, so only the texts decide.
 */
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
  // A correction of the translation alone keeps the times of the words.
  const words = text === sentence.text ? sentence.words : []
  if (!language) return { ...sentence, text, words }
  // If "de" is corrected while "fr" is shown, only the entry for "de" changes. A sentence that
  // shows no translation doesn't begin to.
  const isShown = language === shownLanguage && sentence.translation_text !== ''
  return {
    ...sentence,
    text,
    words,
    translations: { ...sentence.translations, [language]: translation },
    ...(isShown && { translation_text: translation }),
  }
}
