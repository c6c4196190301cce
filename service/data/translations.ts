import { translationLanguages, wordsIn } from '../speech/languages.ts'
import type { Sentence } from '../speech/transcript.ts'
import { table, type World } from '../world.ts'
import { taskStatusOf, type Task } from './progress.ts'
import { onRecordEnd, type AudioRecord } from './records.ts'
import { removeTranslationEdits } from './transcriptEdits.ts'
import { troubleIn } from './troubles.ts'

/** A recording in another language, made when somebody asked for it. */
interface Translation extends Task {
  /** Made of the two that follow. */
  id: string
  record: string
  /** The app's code. */
  language: string
}

const translations = table<Translation>('translations')

/** With that which was made during the recording. */
export function translationsOf(world: World, { id, translation }: AudioRecord) {
  const ordered = translations(world)
    .all()
    .filter(({ record, language }) => record === id && language !== translation)
    .toSorted((one, other) => one.startedAt - other.startedAt)
    .map((one) => ({ language: one.language, status: taskStatusOf(one) }))
  const whileRecording = { language: translation, status: 'success' as const }
  return translation ? [whileRecording, ...ordered] : ordered
}

export function translatedLanguages(world: World, record: AudioRecord) {
  return translationsOf(world, record)
    .filter(({ status }) => status === 'success')
    .map(({ language }) => language)
}

/** False for a language that the service doesn't know. */
export function orderTranslation(world: World, record: AudioRecord, language: string) {
  if (translationLanguages.every(({ code }) => code !== language)) return false
  const known = translationsOf(world, record).find((one) => one.language === language)
  if (known && known.status !== 'failed') return true
  translations(world).put({
    id: `${record.id}/${language}`,
    record: record.id,
    language,
    startedAt: Date.now(),
    isFailure: troubleIn(world).kind === 'fail',
  })
  return true
}

/** A sentence in one of the languages into which its recording was translated. */
export function translationOf(record: AudioRecord, sentence: Sentence, code: string) {
  const corrected = sentence.corrections?.[code]
  if (corrected !== undefined) return corrected
  if (code === record.translation && sentence.translation) return sentence.translation
  const language = translationLanguages.find((known) => known.code === code)?.language
  return sentence.known && language ? wordsIn(language, sentence.known) : ''
}

export function removeTranslations(world: World, record: string) {
  translations(world).removeWhere((one) => one.record === record)
  removeTranslationEdits(world, record)
}

onRecordEnd((world, ended) => translations(world).removeWhere(({ record }) => ended.has(record)))
