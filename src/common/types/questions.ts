import { jsonField, listOf, recordOf, trimmedString } from '../json'

/** A question that the service suggests for the AI assistant. */
export interface PresetQuestion {
  question: string
  /** A short label in a record's detail, elsewhere the longer text that is sent; "" for none. */
  description: string
}

/** Those that are offered. */
export function readPresetQuestions(value: unknown): PresetQuestion[] {
  const questions = listOf((entry) => {
    const preset = readQuestion(entry)
    return preset.question ? preset : null
  })
  return questions(jsonField(value, 'questions')).slice(0, 3)
}

const readQuestion = recordOf<PresetQuestion>({
  question: trimmedString,
  description: trimmedString,
})
