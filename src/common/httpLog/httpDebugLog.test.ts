/*
 * Follows requests through the debug log, both by way of apiRequest and by calling begin and
 * finish directly. The log belongs to one combination of login, space and backend, and is emptied
 * as soon as a call notices another. Each test therefore starts from the same login, no team and a
 * developer account.
 */
import { beforeEach, expect, inject, test, vi } from 'vitest'
import { userInfo } from '@/store/userInfo'
import { teamSession, writeLoginToken } from '@/store/workspaceSession'
import { hostFor } from '../hosts'
import {
  beginHttpLogEntry,
  clearHttpDebugLog,
  finishHttpLogEntry,
  formatHttpLogEntry,
  httpDebugLog,
  isHttpDebugLogEnabled,
} from './httpDebugLog'
import { apiRequest } from '../request'

// Spying keeps the real functions but lets each test choose what hostFor returns.
vi.mock('../hosts', { spy: true })

beforeEach(() => {
  vi.mocked(hostFor).mockReturnValue(inject('oddServer'))
  writeLoginToken('the-login')
  teamSession.teamId = ''
  userInfo.user_type = 'dev'
  clearHttpDebugLog()
})

function newest() {
  const [entry] = httpDebugLog.value
  return entry ? formatHttpLogEntry(entry) : ''
}

test('a developer reads what was asked and answered, but no secret', async () => {
  // The same address is sent twice, encoded in the query and plain in the body, so redaction has
  // to work inside nested values while leaving "page=4" readable.
  const picture = 'https://example.com/a.jpg?signature=secret3&page=4'
  const asked = apiRequest({
    url: `echo?page=2&sms_code=secret1&next=${encodeURIComponent(picture)}`,
    method: 'POST',
    data: { title: 'Meeting', code: 'secret4', picture, list: [{ 'X-Auth-Token': 'secret2' }] },
  })
  // The entry exists before the request is awaited, with its response still pending.
  expect(newest()).toMatch(/^API: http.*\/echo\?page=2&.*\n\nMethod: POST\n\nParams:\n\{/)
  expect(newest()).toMatch(/\n\nResponse:\n\[Pending\]$/)

  await asked
  // The server sends back everything that it got, the headers too.
  expect(newest()).toContain('\n\nResponse (HTTP 200):\n{\n  "code": 200,')
  expect(newest()).toContain('a.jpg?signature=[REDACTED]&page=4')
  // Three pieces mean that the title occurs twice: once in the parameters and once in the echoed
  // response.
  expect(newest().split('Meeting')).toHaveLength(3)
  expect(newest()).not.toMatch(/secret\d|the-login/)
})

test('a request without an answer says why, and a late result changes nothing', async () => {
  const id = beginHttpLogEntry('https://example.com/api/voice', 'POST')
  finishHttpLogEntry(id, { error: { reason: 'cancelled' } })
  // The entry already has a response, so this status and data are ignored.
  finishHttpLogEntry(id, { statusCode: 200, data: 'late' })
  expect(httpDebugLog.value).toMatchObject([{ failed: true, statusCode: null }])
  expect(newest()).toMatch(/Response:\n\{\n {2}"reason": "cancelled"\n\}$/)
})

test('the newest two hundred requests stay, fewer when they are long', () => {
  for (let at = 0; at < 201; at++) beginHttpLogEntry(`https://example.com/${at}`, 'GET')
  expect(httpDebugLog.value).toHaveLength(200)
  // Entries 0 to 200 were made and the newest come first, so number 0 is the one dropped.
  expect(httpDebugLog.value.at(-1)?.api).toBe('https://example.com/1')

  const long = 'long '.repeat(4000)
  for (let at = 0; at < 100; at++) {
    finishHttpLogEntry(beginHttpLogEntry(long, 'PUT', long), { data: long })
  }
  // Here the size limit of 5,242,880 bytes bites before the count does. At two bytes per
  // character, sixty entries would fit only if each stayed below about 87,381 bytes.
  expect(httpDebugLog.value.length).toBeLessThan(60)
  expect(newest()).toMatch(/\n\[Truncated\]$/)
})

test('another login, space or backend starts an empty log, and only developers have one', () => {
  for (const change of [
    () => writeLoginToken('another login'),
    () => void (teamSession.teamId = 't1'),
    () => vi.mocked(hostFor).mockReturnValue('https://example.com'),
  ]) {
    expect(beginHttpLogEntry('https://example.com/api/todos', 'GET')).toBeTypeOf('number')
    change()
    // This call is what notices the change and empties the log, so it has to come before the look
    // at the entries.
    expect(isHttpDebugLogEnabled()).toBe(true)
    expect(httpDebugLog.value).toEqual([])
  }
  const id = beginHttpLogEntry('https://example.com/api/todos', 'GET')
  userInfo.user_type = 'normal'
  // The account is no longer a developer's, so finishing completes nothing and clears the log
  // instead.
  finishHttpLogEntry(id, { statusCode: 200 })
  expect(beginHttpLogEntry('https://example.com/api/todos', 'GET')).toBeNull()
  expect(httpDebugLog.value).toEqual([])
})
