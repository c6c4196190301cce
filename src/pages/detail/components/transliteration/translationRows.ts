import { foldWidth } from '@/texts'

export interface TranslationLanguage {
  readonly code: string
  readonly label: string
}

interface OfferedLanguages {
  options: readonly TranslationLanguage[]
  translated: readonly string[]
  processing: readonly string[]
}

/** The languages that match the filter by name or code: first those that the record is translated into. */
export function translationRows(
  { options, translated, processing }: OfferedLanguages,
  filter: string,
): TranslationLanguage[] {
  const wanted = folded(filter.trim())
  const all = new Map(options.map((option) => [option.code, option]))
  // What was translated once can be read, also when it is no longer offered.
  for (const code of [...translated, ...processing]) {
    if (!all.has(code)) all.set(code, { code, label: code })
  }
  const rank = ({ code }: TranslationLanguage) => {
    const index = translated.indexOf(code)
    return index < 0 ? translated.length : index
  }
  return [...all.values()]
    .filter(({ code, label }) => folded(`${label}\n${code}`).includes(wanted))
    .toSorted((one, other) => rank(one) - rank(other))
}

const folded = (text: string) => foldWidth(text).toLowerCase()
