/*
 * Sends pasted links to a running service and checks the platform it finds, the media it points to
 * and the refusals. The person signs in once for all tests.
 */
import { afterAll, beforeAll, expect, test } from 'vitest'
import { startServiceAndPhone, type ServiceAndPhone } from '../testing/phone.ts'

let service: ServiceAndPhone
beforeAll(async () => {
  service = await startServiceAndPhone()
  await service.phone.signIn()
})
afterAll(() => service.stop())

const resolve = (share_url: string) =>
  service.phone.call('POST', 'api/network-download/resolve', { share_url })

// Several rows have a whole sentence around the link. In the last, a full-width comma follows at
// once and must not become part of it.
test.each([
  ['youtube', 'https://www.youtube.com/watch?v=voxiny-sample'],
  ['tiktok', 'Look at this! https://www.tiktok.com/@me/video/voxiny-sample?lang=en'],
  ['instagram', 'https://www.instagram.com/reel/voxiny-sample/'],
  ['douyin', '复制打开抖音，看看这个视频 https://v.douyin.com/voxiny-sample/ 更多精彩'],
  ['xiaohongshu', 'http://xhslink.com/voxiny-sample，复制本条信息'],
])('a sample link to %s leads to media that can be read in parts', async (platform, link) => {
  const { data } = await resolve(link)
  expect(data).toMatchObject({ platform, network_task_id: expect.any(Number) })
  // One of the two lists is empty, depending on the platform, so joining them leaves the single
  // address.
  const [media = ''] = [data.audio_urls, data.video_urls].flat().map(String)
  // Asks for the first byte only. The answer must name the whole size, here at least five digits,
  // so 10,000 bytes or more.
  const part = await fetch(media, {
    headers: { Range: 'bytes=0-0' },
  })
  expect(part.status).toBe(206)
  expect(part.headers.get('content-range')).toMatch(/^bytes 0-0\/\d{5,}$/)
})

test('what can’t be resolved is refused, with the code that was asked for', async () => {
  const codes = async (...links: string[]) =>
    Promise.all(links.map(async (link) => (await resolve(link)).code))
  expect(await codes('', 'hello', 'https://example.com/voxiny-sample')).toEqual([400, 400, 400])
  // The platform's name has to end the host, not just occur in it.
  expect(await codes('https://youtube.com.example.com/voxiny-sample')).toEqual([400])
  // A known platform without a sample in the link gets 502, not 400.
  expect(await codes('https://youtu.be/abc')).toEqual([502])
  const wanted = [400, 401, 403, 422, 500, 502]
  expect(await codes(...wanted.map((code) => `https://youtu.be/voxiny-${code}`))).toEqual(wanted)
})
