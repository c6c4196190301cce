/*
 * Checks that a change of locale retitles the cards, removes or restores the template card, and
 * keeps the selected index inside the list.
 */
import { expect, test } from 'vitest'
import { setAppLocale } from '@/common/i18n'
import { activeCardIndex, detailCards, refreshCardsForLocale } from './detailStore'

test('the cards follow the language, and the selected one stays selected', () => {
  const titles = () => detailCards.value.map(({ title }) => title)
  const showIn = (locale: 'zh-CN' | 'en-US') => {
    setAppLocale(locale)
    refreshCardsForLocale()
  }
  showIn('zh-CN')
  expect(titles()).toEqual(['AI总结', '思维导图', '纪要模板'])
  activeCardIndex.value = 2
  showIn('en-US')
  expect(titles()).toEqual(['Summary', 'Mindmap'])
  // Index 2 was the removed card, so the selection falls to the last one left.
  expect(activeCardIndex.value).toBe(1)
  showIn('zh-CN')
  expect(titles()).toEqual(['AI总结', '思维导图', '纪要模板'])
})
