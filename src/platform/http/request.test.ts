/*
 * Checks `request` against addresses that answer in a set way. One echoes what arrived, which
 * `arrivalOf` hands back for comparison; the others send a chosen status, headers and body, or
 * break off. A failure is an answer too: `request` resolves either way, so no test expects a
 * rejection.
 */
import { expect, test } from 'vitest'
import { addressAnswering, arrivedIn, echoAddress } from '@/testing/oddAnswers'
import { request, type HttpAnswer, type HttpRequest } from './request'

async function arrivalOf(wanted: Partial<HttpRequest>) {
  const answer = await request({ url: echoAddress(), method: 'GET', ...wanted })
  return arrivedIn((answer as HttpAnswer).data)
}

test('sends what the caller gives', async () => {
  // `null` and `undefined` are left out, while the empty string stays as `empty=`. Half of a
  // surrogate pair has no UTF-8 form, so it arrives as U+FFFD, `%EF%BF%BD`. The query already in
  // the address must survive the appending.
  const query = {
    page: 1,
    is_collect: true,
    note: 'a&b=ü',
    halfCharacter: '🎙'[0],
    none: null,
    missing: undefined,
    empty: '',
  }
  expect(await arrivalOf({ url: echoAddress('?v=%2B+1'), data: query })).toMatchObject({
    url: '/echo?v=%2B+1&page=1&is_collect=true&note=a%26b%3D%C3%BC&halfCharacter=%EF%BF%BD&empty=',
    body: '',
  })
  // A `null` inside an object is JSON and stays; a `data` that is itself `null` sends no body, as
  // the DELETE below shows.
  const header = { 'Content-Type': 'application/json;charset=UTF-8;', Authorization: '' }
  expect(
    await arrivalOf({ method: 'PATCH', data: { title: '会议', note: null }, header }),
  ).toMatchObject({
    method: 'PATCH',
    header: { 'content-type': 'application/json;charset=UTF-8;', authorization: '' },
    body: '{"title":"会议","note":null}',
  })
  expect(await arrivalOf({ method: 'POST', data: 'plain words' })).toMatchObject({
    body: 'plain words',
  })
  expect(await arrivalOf({ method: 'DELETE', data: null })).toMatchObject({
    method: 'DELETE',
    body: '',
  })
})

test('reads any status, body and header', async () => {
  const url = addressAnswering({
    status: 429,
    header: { 'Retry-After': '2.5' },
    parts: ['slow', ' down'],
  })
  const answer = (await request({ url, method: 'GET' })) as HttpAnswer
  expect(answer).toMatchObject({ answered: true, statusCode: 429, data: 'slow down' })
  expect([answer.header('retry-AFTER'), answer.header('x-none')]).toEqual(['2.5', ''])
})

test('leaves a body unread that nobody wants', async () => {
  const url = addressAnswering({
    status: 206,
    header: { 'Content-Range': 'bytes 0-0/9' },
    end: 'never',
  })
  // This body never ends: reading it would run into the limit of 30000 ms and give no answer
  // instead of 206.
  const answer = (await request({ url, method: 'GET', headersOnly: true })) as HttpAnswer
  expect([answer.statusCode, answer.header('content-range')]).toEqual([206, 'bytes 0-0/9'])
})

test.each([
  ['nobody listens', 'http://127.0.0.1:1/', -1, 'request:fail'],
  ['the address is none', '', -1, 'request:fail'],
  [
    'the connection breaks',
    addressAnswering({ parts: ['{"code":'], end: 'cut' }),
    -1,
    'request:fail',
  ],
  ['the answer goes on and on', addressAnswering({ end: 'flood' }), -1, 'too long'],
  [
    'another host is to have what was sent',
    addressAnswering({ status: 307, header: { Location: echoAddress() } }),
    -1,
    'request:fail',
  ],
  ['the headers never come', addressAnswering({ status: 0 }), -5, 'timeout'],
  ['the body never ends', addressAnswering({ parts: ['{}'], end: 'never' }), -5, 'timeout'],
])('is below 0 when %s', async (_, url, errCode, words) => {
  // Rows that wait for the limit get a short one; the others must fail by themselves within the
  // default. The method is POST because a GET that breaks is sent once more.
  const timeout = errCode === -5 ? 300 : undefined
  const answer = await request({ url, method: 'POST', timeout })
  expect(answer).toMatchObject({ answered: false, errCode, errMsg: expect.stringContaining(words) })
})
