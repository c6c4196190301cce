/*
 * Joins the sections into one tree, turns it into a catalogue for each locale, and derives from
 * the same tree the types that check a lookup. index.ts builds the catalogues once and walks them
 * by dotted key, while the compiler uses the types to reject unknown keys and missing values. A
 * new section therefore needs an import and an entry in `sections`, whose name becomes the first
 * part of its keys.
 */
import { locales, type Locale, type Text, type TextValue } from '@/texts'
import { about } from './about'
import { app } from './app'
import { cancel } from './cancel'
import { inLocale, type Catalogue, type Placeholder } from './catalogue'
import { components } from './components'
import { detail } from './detail'
import { editPage } from './editPage'
import { exportTexts } from './exportTexts'
import { feedback } from './feedback'
import { filter } from './filter'
import { home } from './home'
import { indexTexts } from './indexTexts'
import { invitation } from './invitation'
import { keywords } from './keywords'
import { language } from './language'
import { limit } from './limit'
import { login } from './login'
import { mask } from './mask'
import { menu } from './menu'
import { notice } from './notice'
import { offlineRecordingDebug } from './offlineRecordingDebug'
import { onboarding } from './onboarding'
import { pages } from './pages'
import { profile } from './profile'
import { publicTexts } from './publicTexts'
import { qa } from './qa'
import { recording } from './recording'
import { recordingConfig } from './recordingConfig'
import { search } from './search'
import { setting } from './setting'
import { settingIntegration } from './settingIntegration'
import { store } from './store'
import { tutorial } from './tutorial'
import { utils } from './utils'
import { widget } from './widget'

/** Every section by the first name of its keys. */
const sections = {
  app,
  onboarding,
  index: indexTexts,
  home,
  utils,
  public: publicTexts,
  login,
  language,
  setting,
  settingIntegration,
  recordingConfig,
  cancel,
  profile,
  notice,
  about,
  offlineRecordingDebug,
  feedback,
  qa,
  tutorial,
  widget,
  invitation,
  filter,
  menu,
  mask,
  export: exportTexts,
  editPage,
  search,
  pages,
  components,
  store,
  limit,
  keywords,
  detail,
  recording,
}

/** What the lookup reads, built once when the app loads. */
export function messageCatalogues(): Record<Locale, Catalogue> {
  // Makes pairs of a locale and the whole tree in that language, which the next step turns into a
  // record. The pairs are inferred as plain arrays, so the compiler does not check the result
  // against the declared return type.
  const catalogues = locales.map((locale) => [locale, inLocale(sections, locale)])
  return Object.fromEntries(catalogues)
}

/**
 * Joins names until it meets a text: `detail` with `summary` with `retry` gives
 * "detail.summary.retry". Groups yield no key of their own.
 */
type PathsOf<T> = {
  [K in keyof T & string]: T[K] extends Text ? K : `${K}.${PathsOf<T[K]>}`
}[keyof T & string]

/**
 * Walks back down a path by cutting at the first dot, so a name within a section must not contain
 * one.
 */
type TextAt<T, Path> = Path extends `${infer Head}.${infer Rest}`
  ? Head extends keyof T
    ? TextAt<T[Head], Rest>
    : never
  : Path extends keyof T
    ? T[Path]
    : never

/** The dotted path of a text, such as "app.confirmText". */
export type MessageKey = PathsOf<typeof sections>

/**
 * Collects the placeholders from all wordings of a text: `export.unreadable` asks for `{ names:
 * TextValue }`, and a text without any gives an empty object.
 */
type ValuesOf<Key> =
  TextAt<typeof sections, Key> extends infer T extends Text
    ? { [Name in Placeholder<T[number]>]: TextValue }
    : never

/**
 * True for a single key, false for a union: `T` is taken member by member while `Whole` stays
 * complete, so with "a" | "b" the whole never fits one member.
 */
type IsOne<T, Whole = T> = T extends unknown ? ([Whole] extends [T] ? true : false) : never

/**
 * What follows the key in a lookup: the values are required when the text has placeholders. A key
 * that is only known at run time takes any.
 */
export type LookupRest<Key extends MessageKey> =
  IsOne<Key> extends true
    ? keyof ValuesOf<Key> extends never
      ? [values?: Record<string, never>, locale?: Locale | '']
      : [values: ValuesOf<Key>, locale?: Locale | '']
    : [values?: Record<string, TextValue>, locale?: Locale | '']
