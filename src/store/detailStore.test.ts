import { expect, test } from 'vitest'
import { setAppLocale } from '@/common/i18n'
import {
  activeCardIndex,
  detailCards,
  parseSpeakerSummary,
  refreshCardsForLocale,
  writeSpeakerSummary,
} from './detailStore'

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
  expect(activeCardIndex.value).toBe(1)
  showIn('zh-CN')
  expect(titles()).toEqual(['AI总结', '思维导图', '纪要模板'])
})

test('a speaker summary keeps what this app doesn’t know', () => {
  const original = JSON.stringify({
    version: 2,
    summary: [{ speaker: 0, content: 'short', mood: 'glad' }],
    content: [{ speaker: 0, content: 'long' }, 'odd'],
  })
  const parsed = parseSpeakerSummary(original)
  expect(parsed).toMatchObject({ content: [{ content: 'long' }, { speaker: 0, content: '' }] })
  if (!parsed?.summary[0]) throw new Error('nothing was read')
  expect(JSON.parse(writeSpeakerSummary(original, parsed) ?? '')).toEqual(JSON.parse(original))

  parsed.summary[0].content = 'shorter'
  expect(JSON.parse(writeSpeakerSummary(original, parsed) ?? '')).toEqual({
    ...JSON.parse(original),
    summary: [{ speaker: 0, content: 'shorter', mood: 'glad' }],
  })
  expect(parseSpeakerSummary('## Lena')).toBeNull()
  expect(writeSpeakerSummary('## Lena', parsed)).toBeNull()
})
