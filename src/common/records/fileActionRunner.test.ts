/*
 * Exercises the runner with its real helpers down to `apiRequest`, which is stubbed together with
 * `uploadLocalRecordById`: a test sees either what would go to the service or what would be done
 * to a local record. The host's callbacks read `state` at each call, so a test may change it
 * before or after it creates a runner. `beforeEach` makes the user signed in, online and outside a
 * team, and lets both stubs succeed.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import { isForeignRecord, successorOf, uploadLocalRecordById } from '@/store/listStore'
import { userInfo } from '@/store/userInfo'
import {
  resetTeamSession,
  teamSession,
  workspaceBoot,
  writeLoginToken,
} from '@/store/workspaceSession'
import { apiRequest, type ApiResponse } from '../request'
import { authorizeTeamAction, explainTeamDenial } from '../team/teamAccess'
import { confirmForeignRecord } from './confirmForeignRecord'
import { createFileActionRunner, type FileActionHost } from './fileActionRunner'
import type { HomeListItem } from './homeListItem'
import type { FileActionRequest } from './recordActionApi'

// `spy` keeps the real functions and only watches them, until a test gives one another result.
vi.mock('../request', { spy: true })
vi.mock('../team/teamAccess', { spy: true })
vi.mock('@/store/listStore', { spy: true })
// Mocked without a result it answers undefined, which counts as a no: a test that needs a yes must
// say so.
vi.mock('./confirmForeignRecord')

type Item = Pick<HomeListItem, 'id' | 'kind' | 'taskStatus' | 'taskPhase'> & Partial<HomeListItem>

const cloud: Item = { id: 'aud_1', kind: 'online', taskStatus: 'success', taskPhase: '' }
const local: Item = { ...cloud, id: 'local:7', kind: 'local', localId: 7, taskStatus: 'waiting' }
const done: ApiResponse = { code: 200, message: '', data: null }

const state = { loggedIn: true, online: true, team: false, identity: 'lena' }
const login = vi.fn<() => void>()
const notify = vi.fn<(message: string) => void>()
const changed = vi.fn<FileActionHost<Item>['changed']>()

const createRunner = () =>
  createFileActionRunner<Item>({
    identity: () => state.identity,
    team: () => state.team,
    loggedIn: () => state.loggedIn,
    online: () => state.online,
    // Only the end of a key is kept: `menu.checkNetworkText` is told as `checkNetworkText`.
    text: (key) => key.split('.').at(-1) ?? '',
    notify,
    login,
    changed,
  })

beforeEach(() => {
  // Forgets the calls but keeps the results that a test has set; those of the two stubs are set
  // anew below.
  vi.clearAllMocks()
  Object.assign(state, { loggedIn: true, online: true, team: false, identity: 'lena' })
  vi.mocked(apiRequest).mockResolvedValue(done)
  vi.mocked(uploadLocalRecordById).mockResolvedValue(undefined)
})

const blocked = 'cannotDeleteWhileProcessing'
const offline = 'checkNetworkText'

// The last column is "done", "login", the notice that is shown, or nothing where the runner
// refuses silently. Work in progress blocks deleting a cloud record but not collecting it; a local
// record may be deleted while it uploads, but not while it is recorded. Deleting and renaming a
// local record need neither sign-in nor network, whereas fetching a link's media needs the network
// alone.
test.each<
  [what: string, Item, FileActionRequest['action'], Partial<typeof state>, outcome: string]
>([
  ['a record', cloud, 'delete', {}, 'done'],
  ['a record, signed out', cloud, 'delete', { loggedIn: false }, 'login'],
  ['a record, offline', cloud, 'rename', { online: false }, offline],
  ['a record at work', { ...cloud, taskStatus: 'pending' }, 'delete', {}, blocked],
  ['a record at work', { ...cloud, taskStatus: 'pending' }, 'collect', {}, 'done'],
  ['a record, offline', cloud, 'read', { online: false }, ''],
  ['a share', { ...cloud, kind: 'shared' }, 'delete', {}, ''],
  ['an example', { ...cloud, kind: 'example' }, 'collect', {}, ''],
  ['a local record', local, 'delete', { loggedIn: false, online: false }, 'done'],
  ['a local record', local, 'rename', { loggedIn: false, online: false }, 'done'],
  ['a local record, signed out', local, 'sync', { loggedIn: false }, 'login'],
  [
    'a link without its media',
    { ...local, needsDownload: true },
    'retry',
    { loggedIn: false },
    'done',
  ],
  ['a link, offline', { ...local, needsDownload: true }, 'retry', { online: false }, offline],
  ['an upload', { ...local, taskStatus: 'upload' }, 'delete', {}, 'done'],
  ['an upload', { ...local, taskStatus: 'upload' }, 'rename', {}, blocked],
  ['what is being recorded', { ...local, taskStatus: 'recording' }, 'delete', {}, blocked],
  ['a local record', local, 'collect', {}, ''],
])('%s: %o, %s, %o: "%s"', async (_, item, action, circumstances, outcome) => {
  Object.assign(state, circumstances)
  const isDone = await createRunner().run(item, { action })
  const told = login.mock.calls.length ? 'login' : (notify.mock.calls[0]?.[0] ?? '')
  expect(isDone ? 'done' : told).toBe(outcome)
  expect(changed).toHaveBeenCalledTimes(outcome === 'done' ? 1 : 0)
})

test('two quick taps send one request, and the service’s refusal is shown', async () => {
  vi.mocked(apiRequest).mockResolvedValue({ code: 400, message: 'Not now', data: null })
  const { run } = createRunner()
  const request = { action: 'collect', collect: true } as const
  // The first call marks its tap as running before it awaits anything, so the second ends at once.
  // The mark goes when the answer is in, which lets the later call through.
  expect(await Promise.all([run(cloud, request), run(cloud, request)])).toEqual([false, false])
  expect(apiRequest).toHaveBeenCalledOnce()
  expect(notify.mock.calls).toEqual([['Not now']])
  vi.mocked(apiRequest).mockResolvedValue(done)
  expect(await run(cloud, request)).toBe(true)
})

test('who leaves the page right after a tap has sent it, and hears when it fails', async () => {
  vi.mocked(apiRequest).mockResolvedValue({ code: 400, message: 'No', data: null })
  const { run, invalidate } = createRunner()
  const renaming = run(cloud, { action: 'rename', title: 'New' })
  // From here `run` returns false whatever the answer is, but it checks that only after the
  // failure has been told.
  invalidate()
  expect(await renaming).toBe(false)
  expect(notify.mock.calls).toEqual([['No']])

  notify.mockClear()
  let answer: (response: ApiResponse) => void = () => {}
  vi.mocked(apiRequest).mockReturnValueOnce(new Promise((resolve) => (answer = resolve)))
  // The same tap as above: it goes through because `invalidate` has cleared the marks of what was
  // running.
  const other = run(cloud, { action: 'rename', title: 'New' })
  // The request must be under way before the user changes.
  await vi.waitFor(() => expect(apiRequest).toHaveBeenCalledTimes(2))
  // The runner shows each answer it gets that isn't 200, so the silence below means that
  // `changeRecord` gives none once the account is another.
  userInfo.user_id = 'david'
  invalidate()
  answer({ code: 400, message: 'No', data: null })
  expect(await other).toBe(false)
  expect(notify).not.toHaveBeenCalled()
})

test('in a team, a deleted record goes to its bin, and a refusal is explained', async () => {
  writeLoginToken('login')
  userInfo.user_id = 'u1'
  Object.assign(workspaceBoot, { account: 'u1', token: 'login', status: 'ready' })
  resetTeamSession()
  Object.assign(teamSession, { teamId: 't1', token: 'space', ownerToken: 'login' })
  vi.mocked(authorizeTeamAction).mockResolvedValue(true)
  vi.mocked(explainTeamDenial).mockResolvedValue(true)
  state.team = true
  const { run } = createRunner()

  expect(await run(cloud, { action: 'delete' })).toBe(true)
  // In a team the request carries the token of the space, not that of the login.
  expect(vi.mocked(apiRequest).mock.lastCall?.[0]).toMatchObject({
    url: 'api/team/audio/aud_1',
    method: 'DELETE',
    header: { Authorization: 'Bearer space' },
  })
  vi.mocked(apiRequest).mockResolvedValue({ code: 403, message: 'Forbidden', data: null })
  expect(await run(cloud, { action: 'folder', folderId: 'fld_1', remove: true })).toBe(false)
  // Once the denial has been explained, the service's own message isn't shown as well.
  expect(explainTeamDenial).toHaveBeenCalledExactlyOnceWith('removeFromFolder')
  expect(notify).not.toHaveBeenCalled()

  vi.mocked(authorizeTeamAction).mockClear()
  // `apiRequest` still answers 403 here: a local record goes to `uploadLocalRecordById` and needs
  // neither the service nor the team's permission.
  expect(await run(local, { action: 'delete' })).toBe(true)
  expect(authorizeTeamAction).not.toHaveBeenCalled()
})

test('folders come page by page; those without an id are no choice', async () => {
  const list = [
    { public_id: 'fld_1', name: 'Notes', created_at: '2026-03-05 09:07:00', file_count: 2.5 },
    { public_id: ' ', name: 'Lost' },
  ]
  vi.mocked(apiRequest).mockResolvedValue({ ...done, data: { list, pagination: { total: 21 } } })
  const { folders } = createRunner()
  // The entry with a blank id is dropped while the total stays 21, and a file count of 2.5 becomes
  // 2.
  const choice = { id: 'fld_1', name: 'Notes', dateLabel: '3月5日', fileCount: 2 }
  expect(await folders(1)).toEqual({ folders: [choice], hasMore: true, total: 21 })
  expect((await folders(2)).hasMore).toBe(false)
  // An answer without a list is a failure, not an empty choice.
  vi.mocked(apiRequest).mockResolvedValue({ ...done, data: {} })
  await expect(folders(1)).rejects.toThrow('Invalid folder response')
})

test('before a recording of somebody else is deleted or submitted, the user is asked', async () => {
  vi.mocked(isForeignRecord).mockReturnValue(true)
  for (const action of ['delete', 'sync'] as const) {
    const [no, yes] = [false, true].map((isMeant) => async () => {
      vi.mocked(confirmForeignRecord).mockResolvedValueOnce(isMeant)
      return createRunner().run(local, { action })
    })
    expect(await no?.()).toBe(false)
    expect(uploadLocalRecordById).not.toHaveBeenCalled()
    expect(await yes?.()).toBe(true)
    expect(uploadLocalRecordById).toHaveBeenCalledOnce()
    vi.mocked(uploadLocalRecordById).mockClear()
  }
  expect(await createRunner().run(local, { action: 'rename', title: 'Talk' })).toBe(true)
  // Two actions with two attempts each make four questions; renaming adds none.
  expect(confirmForeignRecord).toHaveBeenCalledTimes(4)
  // `vi.clearAllMocks` would leave the `true` in place for the tests that follow.
  vi.mocked(isForeignRecord).mockReset()
})

test('what is done to a recording that the service has by now is done there', async () => {
  // With a successor, `run` takes the path of a cloud record, under the id `aud_7` instead of
  // `local:7`.
  vi.mocked(successorOf).mockReturnValueOnce('aud_7')
  expect(await createRunner().run(local, { action: 'rename', title: 'Talk' })).toBe(true)
  expect(uploadLocalRecordById).not.toHaveBeenCalled()
  expect(vi.mocked(apiRequest).mock.lastCall?.[0]).toMatchObject({
    url: 'api/audio-update/aud_7',
    data: { title: 'Talk' },
  })
})
