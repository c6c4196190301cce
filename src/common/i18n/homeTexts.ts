import { defaultLocale, isLocale } from '@/texts'
import { inLocale, section, type InLocale } from './catalogue'

/** Words of the home page, which other screens borrow. */
const texts = section({
  personal: ['个人空间', '個人空間', 'Personal space', '個人スペース'],
})

export type HomeTexts = InLocale<typeof texts>

export function selectHomeTexts(locale: string): HomeTexts {
  return inLocale(texts, isLocale(locale) ? locale : defaultLocale)
}
