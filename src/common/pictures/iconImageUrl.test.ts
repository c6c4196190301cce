/*
 * Fetches every icon and expects a PNG or JPEG; the name in the text tells which one failed.
 */
import { expect, test } from 'vitest'
import { iconImageUrl, iconNames } from './iconImageUrl'

test('every icon is there', async () => {
  const types = iconNames.map(async (name) => {
    const answer = await fetch(iconImageUrl(name))
    return `${name} ${answer.headers.get('Content-Type')}`
  })
  for (const type of await Promise.all(types)) expect(type).toMatch(/ image\/(png|jpeg)$/)
})
