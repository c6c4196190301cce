/*
 * Asks for the public lists in four languages without signing in. The two Chinese ones get the
 * Chinese and English pair first, the others English, and each gets an example of its own.
 */
import { afterAll, beforeAll, expect, test } from 'vitest'
import { startServiceAndPhone, type ServiceAndPhone } from '../testing/phone.ts'
import { phoneAt } from '../testing/phoneAt.ts'

let service: ServiceAndPhone
beforeAll(async () => {
  service = await startServiceAndPhone()
})
afterAll(() => service.stop())

test.each([
  ['zh-CN', 'zh,en', 'example-zh-CN'],
  ['zh-TW', 'zh,en', 'example-zh-TW'],
  ['en-US', 'en', 'example-en-US'],
  ['ja-JP', 'en', 'example-ja-JP'],
])('who comes in %s finds their language first, and an example in it', async (locale, code, id) => {
  // In the mainland region Chinese comes first whatever the language, so the rows need the
  // international one.
  const phone = phoneAt(service.address, () => '', 'international')
  const ask = (path: string) => phone.call('GET', path, undefined, { locale })
  expect(Object.values((await ask('api/audio/languages')).data)[0]).toMatchObject({ code })
  const { list } = (await ask('api/example-audio-list')).data
  expect(list).toEqual([expect.objectContaining({ share_id: id })])
})
