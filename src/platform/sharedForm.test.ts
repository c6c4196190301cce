import { expect, onTestFinished, test, vi } from 'vitest'
import { readFile } from './files/files'
import { clearLastSharedFiles, getLastSharedFiles, receiveSharedFiles } from './sharedFiles'

/** The service worker's own function, which the page can run as well. */
const serviceWorker = await (await fetch('/sw.js')).text()
const takeSharedFiles: (event: { request: object }) => Promise<Response> = new Function(
  'addEventListener',
  `${serviceWorker}; return takeSharedFiles`,
)(() => {})

type End = 'whole' | 'breaks off' | 'hangs'

/** As the browser would send it, in chunks of this size. Only a whole one has its last bytes. */
async function share(form: FormData, chunkSize = 1000, end: End = 'whole') {
  const encoded = new Response(form)
  const bytes = new Uint8Array(await encoded.arrayBuffer())
  const length = end === 'whole' ? bytes.length : bytes.length - 10
  let at = 0
  const body = new ReadableStream<Uint8Array>({
    pull(controller) {
      if (at < length) controller.enqueue(bytes.slice(at, Math.min(length, at + chunkSize)))
      else if (end === 'hangs') vi.advanceTimersByTime(300_000)
      else controller.close()
      at += chunkSize
    },
  })
  const answer = await takeSharedFiles({ request: { headers: encoded.headers, body } })
  return answer.headers.get('location')
}

/** The names and contents of what has come, which then counts as imported. */
async function receive() {
  await receiveSharedFiles()
  const files: { filePath: string }[] = JSON.parse(getLastSharedFiles())
  const paths = files.map(({ filePath }) => filePath)
  const contents = await Promise.all(paths.map(async (path) => (await readFile(path)).text()))
  clearLastSharedFiles(paths)
  return paths.map((path, index) => [path.replace(/.*\//, ''), contents[index]])
}

test.each([1, 10, 100_000])('files of a form that comes in chunks of %i arrive', async (size) => {
  const files = [
    ['talk.mp3', '\r\n--\r\n------WebKitFormBoundary\r\n\r\n--'],
    ['empty.mp3', ''],
    ['会议 "10:30" 100%.m4a', '\r\n\r'],
  ] as const
  const form = new FormData()
  form.append('title', 'filename="none.mp3"')
  for (const [name, content] of files) form.append('files', new File([content], name))
  form.append('text', '')

  expect(await share(form, size)).toMatch(/\/#shared=\d+$/)
  expect(await receive()).toEqual(files)
})

test.for(['breaks off', 'hangs'] as const)(
  'of a form that %s, only the names arrive',
  async (end) => {
    vi.useFakeTimers({ toFake: ['setTimeout'] })
    onTestFinished(() => void vi.useRealTimers())
    const form = new FormData()
    for (const name of ['a.mp3', 'b.mp3']) form.append('files', new File(['sound'], name))
    expect(await share(form, 50, end)).toMatch(/\/#shared=\d+$/)
    expect(await receive()).toEqual([
      ['a.mp3', ''],
      ['b.mp3', ''],
    ])
  },
)

test('a full disk is told as such and keeps nothing', async () => {
  const write = vi.spyOn(FileSystemWritableFileStream.prototype, 'write')
  onTestFinished(() => write.mockRestore())
  write.mockResolvedValueOnce().mockRejectedValue(new DOMException('', 'QuotaExceededError'))
  const form = new FormData()
  for (const name of ['a.mp3', 'b.mp3']) form.append('files', new File(['sound'], name))
  expect(await share(form)).toMatch(/\/#disk-full$/)
  expect(await receive()).toEqual([])
})
