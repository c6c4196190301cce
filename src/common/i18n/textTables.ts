import { defaultLocale, isLocale, type Locale } from '@/texts'
import { inLocale, type InLocale, type Section } from './catalogue'

/**
 * A section as one table for each language. Always the same object for the same language, so that screens
 * see a change only when there is one.
 */
export function textTables<const T extends Section>(texts: T): (language: string) => InLocale<T> {
  const tables = new Map<Locale, InLocale<T>>()
  return (language) => {
    const locale = isLocale(language) ? language : defaultLocale
    const table = tables.get(locale) ?? inLocale(texts, locale)
    tables.set(locale, table)
    return table
  }
}
