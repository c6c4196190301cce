import { expect, test, vi } from 'vitest'
import { addressAnswering } from '@/testing/oddAnswers'
import { sleep } from '../sleep'
import { eventReader, type StreamEvent } from './eventReader'
import { openEventStream } from './eventStream'

const text =
  ': hello\r\nevent: answer\r\nid: 7\r\ndata: 会议\r\ndata:  two\r\n\r\n' +
  'data\rretry: 10\r\revent: no data\n\nid: 8\ndata: {"a":1}\n\ndata: last words\r\n\r\ndata: cut off'

const events: StreamEvent[] = [
  { type: 'answer', data: '会议\n two', lastEventId: '7' },
  { type: 'message', data: '', lastEventId: '' },
  { type: 'message', data: '{"a":1}', lastEventId: '8' },
  { type: 'message', data: 'last words', lastEventId: '' },
]

test('reads the same events wherever the text is cut', () => {
  for (let size = 1; size <= text.length; size++) {
    const read: StreamEvent[] = []
    const take = eventReader((event) => read.push(event))
    for (let at = 0; at < text.length; at += size) take(text.slice(at, at + size))
    expect(read, `in pieces of ${size}`).toEqual(events)
  }
})

/** Everything that was called, in order, with what it got. */
function follow(url: string) {
  const calls: unknown[] = []
  openEventStream({
    url,
    onOpen: () => calls.push('open'),
    onEvent: (event) => calls.push(event),
    onError: ({ errCode }) => calls.push(errCode),
    onClose: () => calls.push('close'),
  })
  return { calls, soFar: calls.length }
}

const header = { 'Content-Type': 'text/event-stream; charset=utf-8' }

test('follows a stream byte by byte, through a mark at its start and split characters', async () => {
  const bytes = [...new TextEncoder().encode(`\uFEFF${text}`)].map((byte) => [byte])
  const { calls } = follow(addressAnswering({ header, parts: bytes, every: 1 }))
  await vi.waitFor(() => expect(calls).toEqual(['open', ...events, 'close']))
})

test.each([
  ['is refused', addressAnswering({ status: 401, header, parts: ['data: no\n\n'] }), [401]],
  ['is something else', addressAnswering({ parts: ['{"code":401}'] }), [-1]],
  ['breaks', addressAnswering({ header, end: 'cut' }), ['open', -1]],
  ['has no address', '', [-1]],
])('tells once, and not before it returns, when a stream %s', async (_, url, expected) => {
  const { calls, soFar } = follow(url)
  expect(soFar).toBe(0)
  await vi.waitFor(() => expect(calls).toEqual(expected))
})

test('says nothing any more once it was ended, and survives a listener that throws', async () => {
  const parts = ['data: 1\n\ndata: 2\n\ndata: 3\n\n']
  const reported = vi.spyOn(globalThis, 'reportError').mockReturnValue()
  const heard: string[] = []
  const end = openEventStream({
    url: addressAnswering({ header, parts }),
    onEvent({ data }) {
      heard.push(data)
      if (data === '1') throw new Error('a fault of the listener')
      if (data === '2') end()
    },
    onError: () => heard.push('error'),
    onClose: () => heard.push('close'),
  })
  await vi.waitFor(() => expect(heard).toEqual(['1', '2']))
  await sleep(50)
  expect(heard).toEqual(['1', '2'])
  expect(reported).toHaveBeenCalledOnce()
})
