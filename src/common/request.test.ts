/*
 * Sends real requests through the API client to a test server that either echoes what arrived or
 * answers oddly as told. The first tests look at the outgoing side: host, token and headers. The
 * later ones look at the envelope that comes back, whatever the server did. Storage and the team
 * session are cleared before each test, so a token or locale exists only where a test writes it.
 */
import { beforeEach, expect, inject, test, vi } from 'vitest'
import { device } from '@/platform/device'
import { removeStorage, storageKeys, writeStorage } from '@/platform/storage'
import { resetTeamSession, teamSession, writeLoginToken } from '@/store/workspaceSession'
import { addressAnswering, arrivedIn, type OddAnswer } from '@/testing/oddAnswers'
import { hostFor } from './hosts'
import { apiRequest, normalizeNullLists, type ApiRequestOptions } from './request'

// The role becomes the first part of the path, which lets a test read off the chosen host. The two
// slashes at the end must be stripped by the client, or they would show up in the arrived address.
vi.mock(import('./hosts'), async (original) => ({
  ...(await original()),
  hostFor: vi.fn<typeof hostFor>((role) => `${inject('oddServer')}/${role}//`),
}))

vi.mock(import('@/config/settings'), async (original) => ({
  ...(await original()),
  exportServiceToken: 'export service',
}))

beforeEach(() => {
  for (const key of storageKeys()) removeStorage(key)
  resetTeamSession()
})

async function arrivalOf(url: string, options: Partial<ApiRequestOptions> = {}) {
  return arrivedIn(await apiRequest({ url, method: 'GET', ...options }))
}

test('every path goes to its host with the token that belongs there', async () => {
  writeLoginToken('login')
  // The space's token counts only while ownerToken equals the stored login, which is why both are
  // "login" here.
  Object.assign(teamSession, { teamId: 't1', token: 'space', ownerToken: 'login' })
  // The first segment after "api/" picks the token, so "team" and "teams" differ. Only the exact
  // path "convert" goes to the export host; "convert/more" is an ordinary API path.
  const cases = {
    'api/audio-list?page=1': ['/api/api/audio-list?page=1', 'Bearer space'],
    '//api/team/members': ['/api/api/team/members', 'Bearer space'],
    'agent/tasks': ['/api/agent/tasks', 'Bearer space'],
    'api/teams/7/switch': ['/api/api/teams/7/switch', 'Bearer login'],
    'api/userinfo': ['/api/api/userinfo', 'Bearer login'],
    convert: ['/export/convert', 'Bearer export service'],
    'convert/more': ['/api/convert/more', 'Bearer login'],
  }
  for (const [path, expected] of Object.entries(cases)) {
    const { url, header } = await arrivalOf(path)
    expect([url, header.authorization]).toEqual(expected)
  }
  // With another owner the space's token no longer fits. Paths of the space then go out without
  // any token rather than with the login's, while the user's own paths keep working.
  teamSession.ownerToken = 'the login before'
  expect((await arrivalOf('api/folders')).header.authorization).toBe('')
  expect((await arrivalOf('api/userinfo')).header.authorization).toBe('Bearer login')
})

test('tells the service about the phone, unless the caller knows better', async () => {
  // Each of the two characters outside printable ASCII turns into "?", and the space and digits
  // stay: "?? 14".
  device.deviceModel = '小米 14'
  const { header } = await arrivalOf('api/version/latest')
  expect(header).toMatchObject({
    'content-type': 'application/json;charset=UTF-8;',
    accept: 'application/json, text/plain, */*',
    locale: 'en-US',
    authorization: '',
    platform: 'android',
    uvid: expect.stringMatching(/^uvid\w+$/),
    version: expect.stringMatching(/^\d/),
    devicemodel: '?? 14',
    devicebrand: expect.anything(),
  })
  writeStorage('uVueI18nLocale', 'ja-JP')
  expect((await arrivalOf('api/todos')).header.locale).toBe('ja-JP')
  // The caller's token is taken out of its "Bearer " prefix and put back on sending, so it arrives
  // unchanged.
  const own = { locale: 'zh-TW', Authorization: 'Bearer own' }
  const replaced = { locale: 'zh-TW', authorization: 'Bearer own' }
  expect((await arrivalOf('api/todos', { header: own })).header).toMatchObject(replaced)
})

/**
 * An HTTP status other than 200 overrides the code in the body: 201 stays 201 even with a 200
 * inside, and 403 wins over 1. Under status 200 the body's own code counts, or -1 if it has none.
 */
const answers: [string, OddAnswer, code: number, message: string, data: unknown][] = [
  [
    'success',
    { parts: ['{"code":200,"message":"ok","data":{"list":null,"total":0}}'] },
    200,
    'ok',
    { list: [], total: 0 },
  ],
  [
    'a refusal in a good answer',
    { parts: ['{"code":409,"message":"taken","data":null}'] },
    409,
    'taken',
    null,
  ],
  ['an envelope without code and message', { parts: ['{"data":1}'] }, -1, '未知错误', 1],
  ['a list in place of an envelope', { parts: ['[]'] }, -1, '响应数据格式错误', null],
  ['nothing', {}, -1, '响应数据格式错误', null],
  [
    'created, which is not success',
    { status: 201, parts: ['{"code":200,"message":"ok"}'] },
    201,
    'ok',
    null,
  ],
  [
    'a refusal',
    { status: 403, parts: ['{"code":1,"message":"no","data":{"list":null}}'] },
    403,
    'no',
    { list: [] },
  ],
  ['a refusal without a message', { status: 500, parts: ['{}'] }, 500, '服务器错误', null],
  ['a page of a proxy', { status: 502, parts: ['<h1>Bad gateway</h1>'] }, 502, '服务器错误', null],
  ['silence', { status: 0 }, -5, 'request:fail timeout', null],
]

test.each(answers)('reads %s', async (_, answer, code, message, data) => {
  // Only the query, which tells the server how to answer, is kept; the host comes from the mock
  // above.
  const url = `api/any${new URL(addressAnswering(answer)).search}`
  // Silence would otherwise last for the client's default of 30 seconds.
  const timeout = answer.status === 0 ? 300 : undefined
  expect(await apiRequest({ url, method: 'GET', timeout })).toEqual({ code, message, data })
})

test('empties null lists at any depth, in a copy', () => {
  const page = { list: [{ list: null, note: null }], pagination: null }
  expect(normalizeNullLists(page)).toEqual({ list: [{ list: [], note: null }], pagination: null })
  expect(page.list[0]?.list).toBeNull()
  // JSON can't hold a BigInt, so the copy fails and the value itself comes back.
  expect([normalizeNullLists(undefined), normalizeNullLists(1n)]).toEqual([null, 1n])
})

test('talks to the local service unless a build names another one', async () => {
  const { hostFor: realHostFor } = await vi.importActual<typeof import('./hosts')>('./hosts')
  // Applies to the next call only; afterwards the mocked host is back. With no login stored there
  // is no token to renew, so the 401 is passed on as it is.
  vi.mocked(hostFor).mockImplementationOnce(realHostFor)
  const answer = await apiRequest({ url: 'api/userinfo', method: 'GET' })
  expect(answer).toEqual({ code: 401, message: expect.stringMatching(/./), data: null })
})
