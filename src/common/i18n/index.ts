import { ref, watchEffect, type App } from 'vue'
import { logFor } from '@/platform/log'
import { readStorage, writeStorage } from '@/platform/storage'
import { setPhoneLanguage } from '@/platform/systemTexts'
import { isLocale, type Catalogue, type Locale } from './catalogue'
import { messageCatalogues, type LookupRest, type MessageKey, type MessageValue } from './messages'

const { warn } = logFor('common/i18n')

const storageKey = 'uVueI18nLocale'
const catalogues = messageCatalogues()

const current = ref(storedLocale() ?? 'zh-TW')
watchEffect(() => setPhoneLanguage(current.value))

/** A stored text that names no catalogue counts as no choice: it would leave every screen empty. */
export function storedLocale(): Locale | undefined {
  const stored = readStorage(storageKey)
  return isLocale(stored) ? stored : undefined
}

/** The current locale; computations that read it follow its changes. */
export function currentLocale(): Locale {
  return current.value
}

/** The text of the key in the given locale, else in the current one, with its placeholders filled. */
export function translate<Key extends MessageKey>(key: Key, ...rest: LookupRest<Key>): string {
  const [values, locale] = rest
  return lookUp(key, values, locale)
}

export function setAppLocale(locale: Locale) {
  try {
    current.value = locale
    writeStorage(storageKey, locale)
  } catch (failure) {
    warn('设置语言失败:', failure)
  }
}

/** The first start speaks the system's language; a choice made once is never replaced. */
export function chooseFirstLocale(systemLanguage: string) {
  if (!systemLanguage || storedLocale()) return
  setAppLocale(localeFor(systemLanguage))
}

/** Gives templates the lookup as `$t`. */
export const i18n = {
  install(app: App) {
    app.config.globalProperties.$t = translate
  },
}

declare module 'vue' {
  interface ComponentCustomProperties {
    $t: typeof translate
  }
}

function lookUp(key: string, values: Record<string, MessageValue> = {}, locale: Locale | '' = '') {
  try {
    const text =
      textAt(catalogues[locale || current.value], key) ?? textAt(catalogues[current.value], key)
    return (text ?? '').replace(/\{(\w+)\}/g, (_, name: string) =>
      String((Object.hasOwn(values, name) ? values[name] : null) ?? ''),
    )
  } catch (failure) {
    warn('国际化翻译失败:', failure)
    return key
  }
}

function textAt(catalogue: Catalogue | undefined, path: string): string | undefined {
  let found: Catalogue | string | undefined = catalogue
  for (const name of path.split('.')) {
    if (typeof found !== 'object' || !Object.hasOwn(found, name)) return undefined
    found = found[name]
  }
  return typeof found === 'string' ? found : undefined
}

function localeFor(language: string): Locale {
  if (language.includes('ja')) return 'ja-JP'
  if (['zh-Hans', 'zh-CN'].some((tag) => language.includes(tag))) return 'zh-CN'
  if (['zh-Hant', 'zh-HK', 'zh-MO', 'zh-TW'].some((tag) => language.includes(tag))) return 'zh-TW'
  return 'en-US'
}
