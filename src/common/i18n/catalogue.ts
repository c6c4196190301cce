import { locales, type Locale, type Text } from '@/texts'

/** Texts that belong together, by their keys. */
export interface Section {
  readonly [key: string]: Text | Section
}

export type Placeholder<T extends string> = T extends `${string}{${infer Name}}${infer Rest}`
  ? NameIn<Name> | Placeholder<Rest>
  : never

/** What `{count|file|files}` stands for depends on the count. */
type NameIn<T extends string> = T extends `${infer Name}|${string}` ? Name : T

/** Compiles only when all four languages of a text name the same placeholders. */
type SamePlaceholders<T extends Section> = {
  readonly [K in keyof T]: T[K] extends Text
    ? [Placeholder<T[K][number]>] extends [
        Placeholder<T[K][0]> & Placeholder<T[K][1]> & Placeholder<T[K][2]> & Placeholder<T[K][3]>,
      ]
      ? T[K]
      : 'the languages name different placeholders'
    : T[K] extends Section
      ? SamePlaceholders<T[K]>
      : never
}

export function section<const T extends Section>(texts: T & SamePlaceholders<T>): T {
  return texts
}

/** One language of a section: the same keys with plain texts. */
export type InLocale<T extends Section> = {
  readonly [K in keyof T]: T[K] extends Section ? InLocale<T[K]> : string
}

export function inLocale<const T extends Section>(texts: T, locale: Locale): InLocale<T> {
  const entries = Object.entries(texts).map(([key, text]) => [
    key,
    isText(text) ? text[locales.indexOf(locale)] : inLocale(text, locale),
  ])
  return Object.fromEntries(entries)
}

/** A section in one language, to be searched for keys that are only known at run time. */
export interface Catalogue {
  readonly [key: string]: string | Catalogue
}

function isText(text: Text | Section): text is Text {
  return Array.isArray(text)
}
