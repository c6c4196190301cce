/*
 * Asks a running service for the website's pages and the app's pictures, and tells pages apart by
 * their titles. The addresses cover both regions, with and without a language in the path, so the
 * titles show where the language came from.
 */
import { expect, test } from 'vitest'
import { startServiceAndPhone } from '../testing/phone.ts'

test('the pages and pictures that the app names are there, in the language of their address', async () => {
  const { address, phone, stop } = await startServiceAndPhone()
  const titleOf = async (path: string, language = '') => {
    const headers = { 'Accept-Language': language }
    const answer = await fetch(`${address}/hosts/${path}`, { headers })
    return /<title>(.*)<\/title>/.exec(await answer.text())?.[1]
  }

  // Without a language in the path, the Accept-Language header can change the page; with an empty
  // one, the mainland's page is in simplified Chinese and the international one in traditional
  // Chinese.
  expect(await titleOf('mainland/website/about/service/')).toBe('服务协议')
  expect(await titleOf('mainland/website/about/service/', 'zh-TW,zh;q=0.9')).toBe('服務條款')
  expect(await titleOf('international/website/cn/about/service/')).toBe('服务协议')
  expect(await titleOf('international/website/about/privacy/')).toBe('隱私權政策')
  expect(await titleOf('mainland/test-website/ja/tutorial/')).toBe('Voxiny の使い方')
  expect(await titleOf('mainland/website/tutorial/')).toBe('认识闻笺')
  // These addresses lack their last "/" and still have to find the page.
  expect(await titleOf('international/website/en')).toBe('Voxiny')
  expect(await titleOf('international/website/en/download-app')).toBe('Get Voxiny')
  expect(await titleOf('international/website/ja/pricing')).toBe('料金')
  expect(await titleOf('mainland/website/en/network-link-guide?type=app')).toBe(
    'How to import a link',
  )

  const typeOf = async (path: string) =>
    (await fetch(`${phone.hosts}/images/${path}`)).headers.get('content-type')
  expect(await typeOf('floating/widget_preview_import_ja.png')).toBe('image/png')
  expect(await typeOf('floating/android/4.jpg')).toBe('image/jpeg')
  expect(await typeOf('image/app-icon/google.png')).toBe('image/png')
  // Matches a part only, as a charset may follow the type.
  expect(await typeOf('config/config.json')).toMatch('application/json')
  expect((await fetch(`${phone.hosts}/images/people/nobody.png`)).status).toBe(404)
  await stop()
})
