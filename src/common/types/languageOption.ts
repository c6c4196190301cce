import { coerceString, listOf, optional, recordOf, type ReadBy } from '../json'

/** A language that the service recognises. */
export type LanguageOption = ReadBy<typeof readLanguageOption>
const readLanguageOption = recordOf({
  /** For the user to read. */
  label: coerceString,
  /** What a recording is sent with and stores as its `lang`. */
  code: coerceString,
  /** A hint below the label. */
  tips: optional(coerceString),
})

export const readLanguageOptions = listOf((value) => {
  const language = readLanguageOption(value)
  return language.code ? language : null
})
