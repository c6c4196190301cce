import { jsonField, listOf, recordOf, trimmedString, type ReadBy } from '../json'

/** A question that the service suggests for the AI assistant. */
export type PresetQuestion = ReadBy<typeof readQuestion>
const readQuestion = recordOf({
  question: trimmedString,
  /** A short label in a record's detail, elsewhere the longer text that is sent; "" for none. */
  description: trimmedString,
})

/** Those that are offered. */
export function readPresetQuestions(value: unknown): PresetQuestion[] {
  const questions = listOf((entry) => {
    const preset = readQuestion(entry)
    return preset.question ? preset : null
  })
  return questions(jsonField(value, 'questions')).slice(0, 3)
}
