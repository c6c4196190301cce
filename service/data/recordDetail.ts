import { textIn } from '../../src/texts.ts'
import { dateText } from '../dates.ts'
import type { Visit } from '../hosts.ts'
import { conversationNamed } from '../speech/conversations.ts'
import { wordsOf } from '../speech/transcript.ts'
import { cardContent, cardsOf, cardStatus, type Card } from './cards.ts'
import { chaptersOf } from './chapters.ts'
import { progressOf } from './progress.ts'
import { recordStatus, soundAddress } from './recordAnswers.ts'
import { bookmarkOf, numberOf, type AudioRecord } from './records.ts'
import { transcriptOf } from './transcripts.ts'

/** All that a page about one record needs but for its sentences. */
export async function recordDetail(visit: Visit, record: AudioRecord, account: string) {
  const isDone = progressOf(record).status === 'success'
  const { world } = visit
  const chapters = isDone ? chaptersOf(record, await transcriptOf(world, record)) : []
  const cards = await Promise.all(
    cardsOf(world, record).map((card) => cardItem(visit, record, card)),
  )
  return {
    ...recordStatus(visit, record),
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
    translation_language: record.translation,
    is_collect: bookmarkOf(visit.world, record.id, account).collectedAt > 0,
    enable_speaker: 'on',
    speaker_status: isDone ? 'success' : 'pending',
    chapters,
    summary: { content: cards.find(({ kind }) => kind === 'summary')?.content ?? '' },
    cards,
    conversation_id: 0,
    retry: 0,
  }
}

export async function cardItem(visit: Visit, record: AudioRecord, card: Card) {
  const { id, kind, title } = card
  const content = await cardContent(visit.world, record, card)
  return { public_id: id, kind, title, content, status: cardStatus(card) }
}

const mostSentences = 100

/** A page of what was said. */
export async function transcriptPage(
  { world }: Visit,
  record: AudioRecord,
  { offset = '', limit = '' }: Record<string, string | undefined>,
) {
  const { transcript: status } = progressOf(record)
  const all = status === 'success' ? await transcriptOf(world, record) : []
  const start = Math.max(0, Math.floor(Number(offset)) || 0)
  const length = Math.min(Math.floor(Number(limit)) || mostSentences, mostSentences)
  const sentences = all.slice(start, start + length)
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
        sentenceid: start + index,
        channel_id: 0,
        speakerid: sentence.speaker,
        begintime: sentence.begin,
        endtime: sentence.end,
        text: sentence.text,
        words: (sentence.words ?? wordsOf(sentence, record.language)).map(
          ({ begin, end, text, punctuation }) => ({
            begintime: begin,
            endtime: end,
            text,
            punctuation,
          }),
        ),
        translations: {},
        translation_text: sentence.translation,
      })),
    },
  }
}

/** A voice has no name until somebody gives it one; in the sample speech, somebody did. */
export function speakerNames({ speech, conversation, language }: AudioRecord) {
  const speakers = (speech && conversationNamed(conversation)?.speakers) || []
  return {
    speaker_total: speakers.length,
    speaker_name_map: speakers.map((name, index) => ({
      speaker_id: index,
      name: textIn(language, name),
      avatar: '',
    })),
  }
}
