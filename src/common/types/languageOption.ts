import { coerceString, listOf, optional, recordOf } from '../json'

/** A language that the service recognises. */
export interface LanguageOption {
  /** For the user to read. */
  label: string
  /** What a recording is sent with and stores as its `lang`. */
  code: string
  /** A hint below the label. */
  tips?: string
}

const readLanguageOption = recordOf<LanguageOption>({
  label: coerceString,
  code: coerceString,
  tips: optional(coerceString),
})

export const readLanguageOptions = listOf((value) => {
  const language = readLanguageOption(value)
  return language.code ? language : null
})
