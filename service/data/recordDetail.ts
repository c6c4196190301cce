/*
 * Answers what a page about one record asks for: its details with chapters and cards, its
 * sentences page by page, and its speakers. What can be shown depends on how far processing is,
 * which is worked out from the time on each call. The sentences need only the transcript to be
 * done, whereas chapters need everything to be done, so a page can have sentences before it has
 * chapters.
 */
import { setImmediate } from 'node:timers/promises'
import { dateText } from '../dates.ts'
import type { Visit } from '../hosts.ts'
import { wordsOf, type Word } from '../speech/transcript.ts'
import { bookmarkOf } from './bookmarks.ts'
import { cardContent, cardsOf, cardStatus, type Card } from './cards.ts'
import { chaptersOf } from './chapters.ts'
import { haveSpeakersJustFailed, progressOf } from './progress.ts'
import { recordStatus, soundAddress } from './recordAnswers.ts'
import { numberOf, type AudioRecord } from './records.ts'
import { speakerItem, speakersOf } from './speakers.ts'
import { documentAddress, recommendedTemplate } from './templateDocuments.ts'
import { transcriptOf } from './transcripts.ts'
import { translatedLanguages, translationOf } from './translations.ts'

/** All that a page about one record needs but for its sentences. */
export async function recordDetail(visit: Visit, record: AudioRecord, account: string) {
  const isDone = progressOf(record).status === 'success'
  const { world } = visit
  // The transcript is read only when chapters are due, so a detail asked for during processing
  // doesn't wait for it.
  const chapters = isDone ? chaptersOf(record, await transcriptOf(world, record)) : []
  // The cards are filled side by side but keep the order of cardsOf, and the summary below takes
  // the first of its kind. If the content of one card fails, the whole answer does.
  const cards = await Promise.all(
    cardsOf(world, record).map((card) => cardItem(visit, record, card)),
  )
  // The order of the first two spreads matters: the 'error' must come after the status to replace
  // its transcript_status. It shows from 8 until 18 seconds after the start, and the nested
  // sub_task_status keeps the real state. When it doesn't apply, `false` is spread, which adds
  // nothing.
  return {
    ...recordStatus(visit, record, account),
    ...(haveSpeakersJustFailed(record) && { transcript_status: 'error' }),
    id: numberOf(record),
    public_id: record.id,
    file_name: record.fileName,
    file_key: record.sound,
    file_public_url: soundAddress(visit, record),
    format: record.format,
    duration: record.duration,
    source: record.source,
    language: record.language,
    created_at: dateText(record.createdAt),
    updated_at: dateText(record.startedAt),
    transcript_id: record.id,
    transcript_oss_key: record.liveTranscript,
    translation_language: translatedLanguages(world, record).at(-1) ?? '',
    is_collect: bookmarkOf(visit.world, record.id, account).collectedAt > 0,
    enable_speaker: record.liveTranscript && !record.hasSpeakers ? 'off' : 'on',
    speaker_status: isDone ? 'success' : 'pending',
    chapters,
    summary: { content: cards.find(({ kind }) => kind === 'summary')?.content ?? '' },
    cards,
    summary_template: { selected_template_id: recommendedTemplate(record) },
    conversation_id: 0,
    retry: Number(record.isRetried === true),
  }
}

export async function cardItem(visit: Visit, record: AudioRecord, card: Card) {
  const { id, kind, title } = card
  // For this one kind, the content is the address of a document; for all others it is what
  // cardContent gives.
  const content =
    kind === '36' ? documentAddress(visit, card) : await cardContent(visit.world, record, card)
  return { public_id: id, kind, title, content, status: cardStatus(card) }
}

const mostSentences = 100
/** In characters. Nobody says more in one sentence: what somebody pasted there has no timed words. */
const longestSpoken = 1000

/** A page of what was said. */
export async function transcriptPage(
  { world }: Visit,
  record: AudioRecord,
  { offset = '', limit = '', translation_language: asked }: Record<string, string | undefined>,
) {
  const { transcript: status } = progressOf(record)
  const all = status === 'success' ? await transcriptOf(world, record) : []
  // Missing, negative or unreadable offsets become 0, and "2.7" becomes 2. An offset past the end
  // gives an empty page, not an error.
  const start = Math.max(0, Math.floor(Number(offset)) || 0)
  // A limit that is missing, 0 or not a number gives a full page of 100, and "250" is cut to 100
  // as well.
  const length = Math.min(Math.floor(Number(limit)) || mostSentences, mostSentences)
  const sentences = all.slice(start, start + length)
  const languages = translatedLanguages(world, record)
  // A language that the record has no translation for leaves translation_text empty;
  // `translations` holds all languages in either case.
  const shown = languages.find((language) => language === asked)
  // Filled before the answer is built, because the loop has to pause between sentences. Its
  // indexes must stay in step with `sentences`, so each sentence adds an entry, even an empty one.
  const words: Word[][] = []
  for (const sentence of sentences) {
    const isSpoken = sentence.text.length <= longestSpoken
    // Words kept with the sentence win. Otherwise they are worked out from its text, up to and
    // including 1000 characters; a longer text gets none.
    words.push(sentence.words ?? (isSpoken ? wordsOf(sentence, record.language) : []))
    // Long ones take their time: others have their turn in between.
    await setImmediate()
  }
  return {
    audio_id: numberOf(record),
    language: record.language,
    transcript_status: status,
    audio_info: {
      file_name: record.fileName,
      duration: record.duration,
      source: record.source,
      format: record.format,
    },
    transcripts: {
      channel_id: 0,
      text: sentences.map(({ text }) => text).join('\n'),
      sentences: sentences.map((sentence, index) => ({
        sentenceid: sentence.number,
        channel_id: 0,
        speakerid: sentence.speaker,
        begintime: sentence.begin,
        endtime: sentence.end,
        text: sentence.text,
        words: words[index]?.map(({ begin, end, text, punctuation }) => ({
          begintime: begin,
          endtime: end,
          text,
          punctuation,
        })),
        translations: Object.fromEntries(
          languages.map((language) => [language, translationOf(record, sentence, language)]),
        ),
        translation_text: shown ? translationOf(record, sentence, shown) : '',
      })),
    },
  }
}

export function speakerNames(visit: Visit, record: AudioRecord) {
  const speakers = speakersOf(visit.world, record)
  return {
    speaker_total: speakers.length,
    speaker_name_map: speakers.map((speaker) => speakerItem(visit, record, speaker)),
  }
}
