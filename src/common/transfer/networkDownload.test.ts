/*
 * Checks how media is split into byte ranges, put together again and given up. The downloads run
 * against addresses that answer in set ways, and results are judged by the files on the disk.
 * Comparing folder listings from before and after shows that a failed or cancelled download leaves
 * no file.
 */
import { expect, test, vi } from 'vitest'
import { fileDigest, filesIn, readFile, userDataDir } from '@/platform/files/files'
import { download } from '@/platform/http/download'
import { addressAnswering, filmAddress } from '@/testing/oddAnswers'
import { cancelNetworkDownload, downloadNetworkMedia, mediaFolder } from './networkDownload'
import { partsOf } from './rangedDownload'

const quarter = 2 ** 18

// 1 MiB would need one part but gets four, one for each connection; 100 MiB would need 50 but
// stops at 16. With one byte more than 1 MiB the part size rounds up to 262,145, and the last part
// holds only 262,142.
test.each([
  [4 * quarter, 4, quarter],
  [10 * 2 ** 20, 5, 2 * 2 ** 20],
  [100 * 2 ** 20, 16, 6.25 * 2 ** 20],
  [4 * quarter + 1, 4, quarter + 1],
])('%i bytes come in %i parts', (size, count, partSize) => {
  const parts = partsOf(size)
  expect(parts).toHaveLength(count)
  expect(parts[0]).toEqual({ start: 0, size: partSize })
  // A gap or an overlap turns the sum into -1, which no later start matches, so it can't reach the
  // size again.
  expect(parts.reduce((end, part) => (part.start === end ? end + part.size : -1), 0)).toBe(size)
})

test('a long file comes in parts and is the same as in one', async () => {
  const size = 21_000_001
  const fetched = vi.spyOn(window, 'fetch')
  const percents: number[] = []
  const path = await downloadNetworkMedia(1, filmAddress(size, 'talk.M4A'), (percent) =>
    percents.push(percent),
  )
  expect(path).toMatch(/\/_files\/media\/network_1_\d+\.m4a$/)
  // One request asks for the length, then each of the 11 parts takes its own: 12 in all.
  expect(fetched.mock.calls.length).toBe(1 + partsOf(size).length)
  fetched.mockRestore()

  const whole = `${userDataDir}/whole`
  await download({ url: filmAddress(size), path: whole })
  expect(await fileDigest(path)).toBe(await fileDigest(whole))
  expect(percents.at(-1)).toBe(100)
  expect(percents.slice(0, -1).every((percent) => percent >= 1 && percent <= 99)).toBe(true)
})

// The second host names 5,000,000 bytes, above the 1 MiB from which parts are tried, so the ranges
// have to fail before the single connection takes over.
test.each([
  ['sends no parts', addressAnswering({ parts: ['sound'] })],
  ['sends other parts than it promised', addressAnswering(promising(5_000_000))],
])('a host that %s is asked for the whole file', async (_, url) => {
  const path = await downloadNetworkMedia(2, url, () => {})
  expect(await (await readFile(path)).text()).toBe('sound')
  expect(path).toMatch(/\.mp4$/)
})

function promising(size: number) {
  return { status: 206, header: { 'Content-Range': `bytes 0-0/${size}` }, parts: ['sound'] }
}

test.each([
  ['a refusal', addressAnswering({ status: 403, parts: ['<h1>No</h1>'] }), 'status 403'],
  ['another success', addressAnswering({ status: 203, parts: ['?'] }), 'status 203'],
  ['nothing', addressAnswering({}), 'status 200'],
  ['a cut connection', addressAnswering({ parts: ['so'], end: 'cut' }), 'request:fail'],
])('%s is no media', async (_, url, message) => {
  const files = filesIn(userDataDir)
  await expect(downloadNetworkMedia(3, url, () => {})).rejects.toThrow(message)
  expect(filesIn(userDataDir)).toEqual(files)
})

test('a cancelled download ends at once and leaves nothing', async () => {
  const files = filesIn(mediaFolder)
  const url = filmAddress(400 * 2 ** 20)
  const begun = vi.fn<(percent: number) => void>()
  const running = downloadNetworkMedia(4, url, begun)
  // A rejection during the wait below would otherwise count as unhandled.
  running.catch(() => {})
  await vi.waitFor(() => expect(begun).toHaveBeenCalled())
  cancelNetworkDownload(4)
  await expect(running).rejects.toThrow('network download cancelled')
  expect(filesIn(mediaFolder)).toEqual(files)
})
