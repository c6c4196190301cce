import { ref, type App } from 'vue'
import { logFor } from '@/platform/log'
import { declareLanguage, storedLocale, storeLocale } from '@/platform/systemTexts'
import { defaultLocale, fillIn, localeFor, type Locale, type TextValues } from '@/texts'
import type { Catalogue } from './catalogue'
import { messageCatalogues, type LookupRest, type MessageKey } from './messages'

const { warn } = logFor('common/i18n')

const catalogues = messageCatalogues()

const current = ref(storedLocale() ?? defaultLocale)
declareLanguage()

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
    storeLocale(locale)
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

function lookUp(key: string, values?: TextValues, locale: Locale | '' = '') {
  try {
    const text =
      textAt(catalogues[locale || current.value], key) ?? textAt(catalogues[current.value], key)
    return fillIn(text ?? '', values)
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
