/*
 * Drives sendInSpace with answers the tests control, to pin down when it sends, what it returns
 * and what the user is told. The session is shared state, so beforeEach puts a signed-in user with
 * a connection back into their personal space, and the tests move them from there, sometimes in
 * the middle of a write. Counting the calls of `send` shows whether a write went out, waited or
 * was joined to another. null comes back where the caller has nothing left to do, such as after a
 * change of space.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import { isConnected } from '@/platform/plugins/ts-networkInfo'
import { userInfo } from '@/store/userInfo'
import {
  resetTeamSession,
  teamSession,
  workspaceBoot,
  writeLoginToken,
} from '@/store/workspaceSession'
import { setAppLocale } from '../i18n'
import type { ApiResponse } from '../request'
import { showAppToast } from '../toast'
import { sendInSpace } from './spaceWork'
import { fetchCurrentTeam } from './teamApi'

// With `spy` the real functions stay in place and are only watched; beforeEach replaces the ones
// that need a fixed answer.
vi.mock('./teamApi', { spy: true })
vi.mock('../toast', { spy: true })
vi.mock('@/platform/plugins/ts-networkInfo', { spy: true })

const answer = (code: number, data: unknown = null): ApiResponse => ({ code, message: '', data })
/**
 * Stands for a request whose outcome nobody knows.
 */
const lost = answer(-1)

beforeEach(() => {
  vi.mocked(showAppToast).mockReset()
  vi.mocked(isConnected).mockReturnValue(true)
  vi.mocked(fetchCurrentTeam).mockResolvedValue(
    answer(200, { current_member: { role: 'member', status: 'active' } }),
  )
  setAppLocale('en-US')
  writeLoginToken('login')
  Object.assign(userInfo, { isLogin: true, user_id: 'u1' })
  Object.assign(workspaceBoot, { account: 'u1', token: 'login', status: 'ready' })
  resetTeamSession()
})

const enterTeam = (teamId: string) =>
  Object.assign(teamSession, { teamId, token: `of ${teamId}`, ownerToken: 'login' })

/** Answers that come when the test says so, in the order in which they were asked for. */
function delayed() {
  const waiting: ((answer: ApiResponse) => void)[] = []
  const send = vi.fn<() => Promise<ApiResponse>>(
    () => new Promise((resolve) => waiting.push(resolve)),
  )
  // Answers the request that has waited longest; when none waits, nothing happens.
  return { send, answerNext: (given = answer(200)) => waiting.shift()?.(given) }
}

test('nothing is sent to another space, nor told there', async () => {
  enterTeam('t1')
  const { send, answerNext } = delayed()
  const first = sendInSpace('edit', send)
  // Runs before the first write has got as far as sending, so that one must be dropped.
  enterTeam('t2')
  expect(await first).toBeNull()
  expect(send).not.toHaveBeenCalled()

  const second = sendInSpace('edit', send)
  // This time the request is already out when the user leaves, so only its refusal has to be kept
  // quiet.
  await vi.waitFor(() => expect(send).toHaveBeenCalledOnce())
  resetTeamSession()
  answerNext(answer(403))
  expect(await second).toBeNull()
  expect(showAppToast).not.toHaveBeenCalled()
})

test('a refusal is explained once, for a role before anything is sent', async () => {
  enterTeam('t1')
  const send = vi.fn<() => Promise<ApiResponse>>().mockResolvedValue(answer(403))
  // A plain member may not change settings, which is known without asking the service.
  expect(await sendInSpace('settings', send)).toBeNull()
  expect(send).not.toHaveBeenCalled()
  expect(await sendInSpace('edit', send)).toBeNull()
  expect(showAppToast).toHaveBeenCalledTimes(2)

  resetTeamSession()
  // In the personal space the refusal goes back to the caller as it came.
  expect(await sendInSpace('edit', send)).toEqual(answer(403))
  vi.mocked(isConnected).mockReturnValue(false)
  expect(await sendInSpace('edit', send)).toBeNull()
  expect(showAppToast).toHaveBeenLastCalledWith(
    expect.objectContaining({ title: 'Connect to the network and try again' }),
  )
  // Only the two edits went out: one in the team, one in the personal space.
  expect(send).toHaveBeenCalledTimes(2)
})

test('writes to one thing keep their order, others do not wait, and a new one is made once', async () => {
  const { send, answerNext } = delayed()
  const ticks = ['todo:1', 'todo:1', 'todo:2'].map((name) => sendInSpace('todo', send, { name }))
  await vi.waitFor(() => expect(send).toHaveBeenCalledTimes(2))
  answerNext()
  await vi.waitFor(() => expect(send).toHaveBeenCalledTimes(3))
  answerNext()
  answerNext()
  await Promise.all(ticks)

  const isNew = { name: 'folder:new:Plans', isNew: true }
  const presses = [
    sendInSpace('createFolder', send, isNew),
    sendInSpace('createFolder', send, isNew),
  ]
  await vi.waitFor(() => expect(send).toHaveBeenCalledTimes(4))
  answerNext(answer(200, 'made'))
  expect(await Promise.all(presses)).toEqual([answer(200, 'made'), answer(200, 'made')])
  // Three ticks and one folder: the second press shared the request and the answer of the first.
  expect(send).toHaveBeenCalledTimes(4)
})

test('a write is sent although the one before it to the same thing was given up', async () => {
  const fail = () => Promise.reject(new Error('the picture is too large'))
  const picture = sendInSpace('settings', fail, { name: 'team:settings' })
  const name = sendInSpace('settings', async () => answer(200), { name: 'team:settings' })
  await expect(picture).rejects.toThrow('too large')
  expect(await name).toEqual(answer(200))
})

// `looks` are the answers of `find` in turn, `sent` counts all requests, and `results` has one
// entry for each press. In "never arrived" the first press sends, gets no answer and finds nothing
// (400); the second looks again, still finds nothing and only then sends anew, which makes two
// requests and two looks.
test.each<[string, (ApiResponse | null)[], sent: number, results: ApiResponse[]]>([
  ['arrived', [answer(200, 'found')], 1, [answer(200, 'found')]],
  ['never arrived', [answer(400), answer(400)], 2, [answer(400), answer(200)]],
  ['arrived late', [answer(400), answer(200, 'found')], 1, [answer(400), answer(200, 'found')]],
  [
    "can't be found out, then arrived",
    [null, answer(200, 'found')],
    1,
    [lost, answer(200, 'found')],
  ],
  ["can't be found out, then never arrived", [null, answer(400)], 2, [lost, answer(200)]],
  ["can't be found out at all", [null, null], 1, [lost, lost]],
])('what was made without an answer: %s', async (name, looks, sent, results) => {
  const send = vi.fn<() => Promise<ApiResponse>>()
  send.mockResolvedValueOnce(lost).mockResolvedValue(answer(200))
  const find = vi.fn<() => Promise<ApiResponse | null>>()
  for (const look of looks) find.mockResolvedValueOnce(look)
  for (const result of results) {
    // The case is part of the name, so that no case meets a write which another has left open.
    const write = { name: `folder:new:${name}`, isNew: true, find }
    expect(await sendInSpace('createFolder', send, write)).toEqual(result)
  }
  expect([send, find].map(({ mock }) => mock.calls.length)).toEqual([sent, looks.length])
})

test('a change without an answer is looked up, and sent anew when the user asks again', async () => {
  const send = vi.fn<() => Promise<ApiResponse>>().mockResolvedValue(lost)
  const find = vi.fn<() => Promise<ApiResponse | null>>().mockResolvedValue(null)
  await sendInSpace('rename', send, { name: 'record:1', find })
  send.mockResolvedValue(answer(200))
  expect(await sendInSpace('rename', send, { name: 'record:1', find })).toEqual(answer(200))
  // Without `isNew` the second try does not look first: it simply sends again, so the one look
  // belongs to the first.
  expect(find).toHaveBeenCalledOnce()
})

test('what goes with a write follows it, also when the user has gone to another space', async () => {
  const { send, answerNext } = delayed()
  const taken = vi.fn<(data: unknown) => void>()
  const find = vi.fn<() => Promise<ApiResponse | null>>()
  const write = { taken, find }
  // Three different names, so no write waits for another.
  const moves = [1, 2, 3].map((id) => sendInSpace('todo', send, { ...write, name: `todo:${id}` }))
  await vi.waitFor(() => expect(send).toHaveBeenCalledTimes(3))
  enterTeam('t3')
  for (const given of [answer(200, 'saved'), answer(403), lost]) answerNext(given)
  expect(await Promise.all(moves)).toEqual([null, null, null])
  // Only the saved write passes its data on; the refused one and the one without an answer do not.
  expect(taken.mock.calls).toEqual([['saved']])
  expect(find).not.toHaveBeenCalled()
})

test('a user who changes their mind while they are asked has sent nothing', async () => {
  const find = vi.fn<() => Promise<ApiResponse | null>>()
  // A `send` that gives null has sent nothing, so there is nothing to look up either.
  expect(await sendInSpace('todo', async () => null, { name: 'todo:8', find })).toBeNull()
  expect(find).not.toHaveBeenCalled()
})
