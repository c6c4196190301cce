/*
 * Checks that a speaker summary can be read, edited and written back without losing fields or
 * entries that the reader has no place for.
 */
import { expect, test } from 'vitest'
import { parseSpeakerSummary, writeSpeakerSummary } from './speakerSummary'

test('a speaker summary keeps what this app doesn’t know', () => {
  const original = JSON.stringify({
    version: 2,
    summary: [{ speaker: 0, content: 'short', mood: 'glad' }],
    content: [{ speaker: 0, content: 'long' }, 'odd'],
  })
  const parsed = parseSpeakerSummary(original)
  // The bare string 'odd' is read as an empty item, not dropped, so positions still match the
  // original.
  expect(parsed).toMatchObject({ content: [{ content: 'long' }, { speaker: 0, content: '' }] })
  if (!parsed?.summary[0]) throw new Error('nothing was read')
  expect(JSON.parse(writeSpeakerSummary(original, parsed) ?? '')).toEqual(JSON.parse(original))

  // Only the edited entry is rebuilt, and its mood has to survive that.
  parsed.summary[0].content = 'shorter'
  expect(JSON.parse(writeSpeakerSummary(original, parsed) ?? '')).toEqual({
    ...JSON.parse(original),
    summary: [{ speaker: 0, content: 'shorter', mood: 'glad' }],
  })
  expect(parseSpeakerSummary('## Lena')).toBeNull()
  expect(writeSpeakerSummary('## Lena', parsed)).toBeNull()
})
