/*
 * Runs `download` and `upload` against a test server and checks both the answer and what is left
 * among the files. Many tests share `path`, so the file is written or deleted first where its
 * earlier content matters, and each transfer is awaited before the next one begins. Failures are
 * expected as answers with an `errCode` below 0, not as rejections.
 */
import { expect, test, vi } from 'vitest'
import { addressAnswering, arrivedIn, echoAddress } from '@/testing/oddAnswers'
import { deleteFile, fileSize, filesIn, readFile, userDataDir, writeFile } from '../files/files'
import { sleep } from '../sleep'
import { download } from './download'
import type { TransferProgress } from './transfers'
import { upload, type Uploaded } from './upload'

const path = `${userDataDir}/media/talk.m4a`

test('downloads a file, and tells how far it is', async () => {
  const progress: TransferProgress[] = []
  const onProgress = (now: TransferProgress) => progress.push(now)
  const header = { 'Content-Length': '18' }
  const parts = ['first ', 'second ', 'third']
  const answer = await download({
    url: addressAnswering({ status: 206, header, parts }),
    path,
    onProgress,
  })
  expect(answer).toEqual({ answered: true, statusCode: 206, path })
  expect(await (await readFile(path)).text()).toBe('first second third')
  // The parts have 6 + 7 + 5 bytes, which make the 18 that the header promises.
  expect(progress.at(-1)).toEqual({ percent: 100, bytes: 18, totalBytes: 18 })

  const ending = new AbortController()
  const url = addressAnswering({ header, parts: ['first '], end: 'never' })
  const halted = download({ url, path, signal: ending.signal, onProgress })
  // 6 of 18 bytes are 33.3 percent, rounded down. Waiting for them makes the abort hit a transfer
  // that is under way.
  await vi.waitFor(() => expect(progress.at(-1)).toEqual({ percent: 33, bytes: 6, totalBytes: 18 }))
  ending.abort()
  // Resolves although it was aborted. Going on earlier could let it meet the next test at the same
  // `path`.
  await halted
})

test('asks for the part that the caller wants', async () => {
  await download({ url: echoAddress(), path, header: { Range: 'bytes=10-19' } })
  const arrived = arrivedIn(JSON.parse(await (await readFile(path)).text()))
  expect(arrived.header).toMatchObject({ range: 'bytes=10-19' })
})

test('keeps the page of a refusal out of the files', async () => {
  const url = addressAnswering({ status: 404, parts: ['<h1>Gone</h1>'] })
  const refused = await download({ url, path: `${userDataDir}/refused` })
  expect(refused).toEqual({ answered: true, statusCode: 404, path: '' })
  // -1 stands for no file at all; an empty one would have the size 0.
  expect(fileSize(`${userDataDir}/refused`)).toBe(-1)
})

/**
 * Ten bytes are promised and five sent: that must not pass for a whole file of five bytes.
 */
const tooShort = { header: { 'Content-Length': '10', Connection: 'close' }, parts: ['12345'] }

test.each([
  ['cut', addressAnswering({ parts: ['12345'], end: 'cut' }), -1],
  ['shorter than promised', addressAnswering(tooShort), -1],
  ['too slow', addressAnswering({ parts: ['12345'], end: 'never' }), -5],
])('a download that is %s fails and leaves the file that was there', async (_, url, errCode) => {
  const timeout = errCode === -5 ? 300 : undefined
  await writeFile(path, 'old')
  // The list would also show a leftover under another name, which the content of `path` alone
  // can't.
  const files = filesIn(userDataDir)
  expect(await download({ url, path, timeout })).toMatchObject({ answered: false, errCode })
  expect(await (await readFile(path)).text()).toBe('old')
  expect(filesIn(userDataDir)).toEqual(files)
})

test('a download takes as long as it needs while something arrives', async () => {
  // Five parts 500 ms apart take about 2000 ms or more together, yet each comes well within the
  // limit, which counts from the last one.
  const url = addressAnswering({ parts: ['1', '2', '3', '4', '5'], every: 500 })
  expect(await download({ url, path, timeout: 2000 })).toMatchObject({ statusCode: 200 })
})

test('a download that is aborted at any moment leaves no file', async () => {
  // Waits from 0 to 29 ms let the abort fall into different steps of the download.
  for (let moment = 0; moment < 30; moment++) {
    deleteFile(path)
    const ending = new AbortController()
    const url = addressAnswering({ parts: ['12345'], every: 0 })
    let isOver = false
    const answer = download({ url, path, signal: ending.signal }).finally(() => (isOver = true))
    await sleep(moment)
    // Settled right before the abort, with nothing awaited between: a download that has resolved
    // keeps its 5 bytes, one that hasn't must leave nothing.
    const size = isOver ? 5 : -1
    ending.abort()
    await answer
    expect(fileSize(path), `aborted after ${moment} ms`).toBe(size)
  }
})

test('posts a form: its texts in order, then the file', async () => {
  await writeFile(path, 'the sound')
  const progress: TransferProgress[] = []
  const answer = await upload({
    form: async () => ({
      url: echoAddress(),
      fields: { key: 'app/ü.m4a', policy: 'e30=', 'x-tos-date': '2026' },
    }),
    path,
    header: { Authorization: 'Bearer t' },
    onProgress: (now) => progress.push(now),
  })
  const { header, body } = arrivedIn((answer as Uploaded).data)
  expect(header).toMatchObject({ authorization: 'Bearer t' })
  // Takes from each part its name, its file name if there is one, and all between the blank line
  // and the next boundary. `[^]` also matches line breaks.
  const parts = [
    ...body.matchAll(/name="([^"]+)"(?:; filename="([^"]+)")?[^]*?\r\n\r\n([^]*?)\r\n--/g),
  ]
  expect(parts.map(([, ...part]) => part)).toEqual([
    ['key', undefined, 'app/ü.m4a'],
    ['policy', undefined, 'e30='],
    ['x-tos-date', undefined, '2026'],
    ['file', 'talk.m4a', 'the sound'],
  ])
  // Progress counts bytes, not characters: `ü` is one character but two bytes.
  const totalBytes = new TextEncoder().encode(body).length
  expect(progress.at(-1)).toEqual({ percent: 100, bytes: totalBytes, totalBytes })
})

test('tells why an upload got no answer, and what a refusal said', async () => {
  const formFor = (url: string) => async () => ({ url })
  const refusal = formFor(addressAnswering({ status: 403, parts: ['{"Message":"expired"}'] }))
  expect(await upload({ form: refusal, path })).toMatchObject({
    statusCode: 403,
    data: { Message: 'expired' },
  })
  // Its headers never come, so the limit ends the first upload. The one with the missing file
  // fails sooner, when the file is read, before anything is posted.
  const silent = formFor(addressAnswering({ status: 0 }))
  const late = { answered: false, errCode: -5, errMsg: 'request:fail timeout' }
  expect(await upload({ form: silent, path, timeout: 200 })).toEqual(late)
  const missing = { answered: false, errCode: -1, errMsg: expect.stringContaining('no such file') }
  expect(await upload({ form: silent, path: '/user/none' })).toEqual(missing)
  expect(await upload({ form: formFor('http://127.0.0.1:1'), path })).toMatchObject({ errCode: -1 })
})
