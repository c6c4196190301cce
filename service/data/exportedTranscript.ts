import type { Block } from '../documents/block.ts'
import type { Subtitle } from '../documents/subtitles.ts'
import { clockText } from '../speech/clockText.ts'
import { translationLanguages } from '../speech/languages.ts'
import type { Sentence } from '../speech/transcript.ts'
import { turnsOf } from '../speech/turns.ts'
import type { World } from '../world.ts'
import type { ExportContent } from './exportContent.ts'
import type { AudioRecord } from './records.ts'
import { speakerNamer } from './speakers.ts'
import { transcriptOf } from './transcripts.ts'
import { translationOf } from './translations.ts'

type Choice = Extract<ExportContent, { kind: 'transcript' }>

/** What was said in a recording, for reading. */
export async function transcriptBlocks(
  world: World,
  record: AudioRecord,
  choice: Choice,
): Promise<Block[]> {
  const { hasSpeakers, hasTimes, translation } = choice
  const nameOf = speakerNamer(world, record)
  const sentences = await transcriptOf(world, record)
  const turns = turnsOf(sentences, nameOf, translator(record, translation))
  const language = translationLanguages.find(({ code }) => code === translation)?.language
  return turns.flatMap((turn): Block[] => {
    const label = [hasSpeakers && turn.speaker, hasTimes && clockText(turn.begin)]
    const text = label.filter(Boolean).join('  ')
    return [
      ...(text ? [{ kind: 'label', text } as const] : []),
      { kind: 'text', text: turn.text },
      ...(turn.translation ? [{ kind: 'aside', text: turn.translation, language } as const] : []),
    ]
  })
}

/** The same for a player, sentence by sentence. */
export async function transcriptSubtitles(
  world: World,
  record: AudioRecord,
  { hasSpeakers, translation }: Choice,
): Promise<Subtitle[]> {
  const nameOf = speakerNamer(world, record)
  const translate = translator(record, translation)
  return (await transcriptOf(world, record)).map((sentence) => {
    const { begin, end, speaker, text } = sentence
    const spoken = hasSpeakers ? `${nameOf(speaker)}: ${text}` : text
    return { begin, end, lines: [spoken, translate(sentence)] }
  })
}

function translator(record: AudioRecord, translation: string) {
  return (sentence: Sentence) => (translation ? translationOf(record, sentence, translation) : '')
}
