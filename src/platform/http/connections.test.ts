import { expect, test, vi } from 'vitest'
import { addressAnswering, echoAddress } from '@/testing/oddAnswers'
import { writeFile } from '../files/files'
import { download } from './download'
import { openEventStream } from './eventStream'
import { request } from './request'
import { upload } from './upload'

const endless = addressAnswering({
  header: { 'Content-Type': 'text/event-stream' },
  parts: ['data: 1\n\n'],
  end: 'never',
})

const started: string[] = []
const noteStart = (name: string) => () => started.includes(name) || started.push(name)

/** The answer ends it and gives its result. */
function startTransfer(name: string) {
  const ending = new AbortController()
  const call = { url: endless, path: `/user/${name}`, signal: ending.signal }
  const result = download({ ...call, onProgress: noteStart(name) })
  return () => {
    ending.abort()
    return result
  }
}

function startStream(name: string) {
  return openEventStream({ url: endless, onEvent: noteStart(name), onError() {}, onClose() {} })
}

async function answeredCalls() {
  const calls = Array.from({ length: 50 }, () => request({ url: echoAddress(), method: 'GET' }))
  return (await Promise.all(calls)).filter(({ answered }) => answered).length
}

test('transfers and streams wait in line, so that an API call always finds a free connection', async () => {
  const ends = ['0', '1', '2', '3', '4', '5'].map(startTransfer)
  await vi.waitFor(() => expect(started.toSorted()).toEqual(['0', '1', '2', '3']))
  const endStream = startStream('stream')
  await vi.waitFor(() => expect(started.at(-1)).toBe('stream'))
  const endNextStream = startStream('next stream')
  expect(await answeredCalls()).toBe(50)
  expect(started).toHaveLength(5)

  const aborted = { errCode: -2, errMsg: 'request:fail abort' }
  expect(await ends[4]?.()).toMatchObject(aborted)
  expect(await ends[0]?.()).toMatchObject(aborted)
  await vi.waitFor(() => expect(started.at(-1)).toBe('next stream'))
  endStream()
  expect(await answeredCalls()).toBe(50)
  expect(started).toHaveLength(6)
  endNextStream()
  await vi.waitFor(() => expect(started.at(-1)).toBe('5'))
  await Promise.all(ends.map((end) => end()))
})

test('recordings that are sent leave a connection to small files', async () => {
  await writeFile('/user/recording', new Uint8Array(6 * 1024 * 1024))
  await writeFile('/user/picture', 'small')
  const ending = new AbortController()
  const { signal } = ending
  const begun: string[] = []
  const send = (path: string) =>
    upload({
      path,
      signal,
      form: () => {
        begun.push(path)
        return new Promise((resolve) => signal.addEventListener('abort', () => resolve(undefined)))
      },
    })
  const recording = '/user/recording'
  const uploads = [recording, recording, recording, recording, '/user/picture'].map(send)
  await vi.waitFor(() => expect(begun).toContain('/user/picture'))
  expect(begun).toEqual([recording, recording, recording, '/user/picture'])
  ending.abort()
  await Promise.all(uploads)
})
