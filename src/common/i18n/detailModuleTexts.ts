import { isLocale, locales } from '@/texts'
import { inLocale, section, type InLocale } from './catalogue'

/** Words of the modules of a record's page, which the home page's to-dos share. */
const texts = section({
  deadline: ['截止日期', '截止日期', 'Due date', '期限'],
})

export type DetailModuleCopy = InLocale<typeof texts>

export function selectDetailModuleTexts(locale: string): DetailModuleCopy {
  const isTraditional = locale === 'zh-Hant' || locale === 'zh-HK'
  return inLocale(texts, isLocale(locale) ? locale : isTraditional ? 'zh-TW' : locales[0])
}
