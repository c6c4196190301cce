/*
 * Runs the notice about lost team access on small pages that each draw the notice for their route,
 * except one that has none. The team services are spied on and answered per test, while the
 * session and the current notice are the real shared stores. Each test starts outside any team,
 * with an active member and a restarted home page. enterTeam raises the session revision, which
 * makes the page on top look the member up, and that answer or a later refusal decides whether a
 * notice appears.
 */
import { beforeAll, beforeEach, expect, test, vi } from 'vitest'
import { page } from 'vitest/browser'
import { h } from 'vue'
import { setAppLocale } from '@/common/i18n'
import { authorizeTeamAction, reportTeamAccessError } from '@/common/team/teamAccess'
import {
  fetchCurrentTeam,
  fetchTeams,
  selectPersonalContext,
  switchTeam,
} from '@/common/team/teamApi'
import { reopenTeam } from '@/common/team/teamEntry'
import { captureWorkspaceContext, WorkspaceAccessError } from '@/common/team/workspaceContext'
import { closePages, openPage, openPages, restartAt } from '@/platform/pages/pages'
import { writeStorage } from '@/platform/storage'
import { accessNotice, showAccessNotice } from '@/store/accessNotice'
import { userInfo } from '@/store/userInfo'
import {
  effectiveAuthToken,
  noteRefusal,
  resetTeamSession,
  teamSession,
  workspaceBoot,
} from '@/store/workspaceSession'
import { pageOf, startPages } from '@/testing/pages'
import WorkspaceAccessNotice from './workspace-access-notice.vue'

vi.mock('@/common/team/teamApi', { spy: true })

const home = '/pages/index/index'
const hostOf = (route: string) => () => h(WorkspaceAccessNotice, { page: route })

beforeAll(() =>
  startPages([
    pageOf(home, hostOf('pages/index/index'), { isEntry: true }),
    pageOf('/pages/detail/index', hostOf('pages/detail/index')),
    pageOf('/pages/team/profile', hostOf('pages/team/profile')),
    pageOf('/pages/qa/qa', () => 'no notices here'),
  ]),
)

beforeEach(async () => {
  setAppLocale('en-US')
  resetTeamSession()
  // The service fails here in each test, so the return to the personal space has to work without
  // it.
  vi.mocked(selectPersonalContext).mockResolvedValue({ code: -1, message: '', data: null })
  answerMember('active')
  await restartAt(home)
  // A notice of the test before may still be on its way out, and its buttons would be found in
  // place of the new ones.
  await vi.waitUntil(() => !document.querySelector('.workspace-access-notice'))
})

function answerMember(status: string) {
  const data = { current_member: { role: 'member', status } }
  // mockReset also forgets earlier calls, so a test that asks whether the lookup ran counts from
  // here.
  vi.mocked(fetchCurrentTeam).mockReset().mockResolvedValue({ code: 200, message: '', data })
}

function enterTeam() {
  writeStorage('token', 'login')
  userInfo.user_id = 'u1'
  Object.assign(workspaceBoot, { account: 'u1', token: 'login', status: 'ready' })
  // The revision is what the page watches. It changes in the same step as the team and its token,
  // so whoever reacts finds them complete.
  const revision = teamSession.revision + 1
  Object.assign(teamSession, { teamId: 't1', token: 'space', ownerToken: 'login', revision })
}

const confirmed = vi.fn<() => Promise<void>>(async () => {})

function post(title: string, blocking = false, isValid = () => true) {
  // The function is shared by the tests, so its count starts at zero with each notice.
  confirmed.mockClear()
  const content = { title, message: 'A message', confirmText: 'Do it', cancelText: 'Cancel' }
  return showAccessNotice({ ...content, blocking }, isValid, confirmed)
}

const title = (name: string) => page.getByRole('heading', { name })
const button = (name: string) => page.getByRole('button', { name })

test('a disabled member can only go to the personal space, which needs no network', async () => {
  answerMember('disabled')
  enterTeam()
  await expect.element(title('Team account disabled')).toBeVisible()
  expect(button('Cancel').query()).toBeNull()
  const id = openPages()[0]?.id

  await button('Return to personal space').click()
  // A new id shows that the page was opened anew and not merely freed of its notice.
  await vi.waitFor(() => expect(openPages()[0]?.id).not.toBe(id))
  expect([teamSession.teamId, effectiveAuthToken(), accessNotice.current]).toEqual([
    '',
    'login',
    undefined,
  ])
})

test('who is disabled while they look at the team hears so at the next refusal', async () => {
  enterTeam()
  await vi.waitFor(() => expect(fetchCurrentTeam).toHaveBeenCalled())
  answerMember('disabled')
  // The token is the one enterTeam gave this space. The refusal doesn't say why; it sets off
  // another lookup, and that one finds the member disabled.
  noteRefusal(403, 'Bearer space')
  await expect.element(title('Team account disabled')).toBeVisible()
})

test('who looks at a team that has ended hears so when it gives them no other token', async () => {
  userInfo.isLogin = true
  enterTeam()
  await vi.waitFor(() => expect(fetchCurrentTeam).toHaveBeenCalled())
  // The token is refused, the switch finds no such team and the list is empty: together they show
  // that the membership is gone.
  vi.mocked(fetchCurrentTeam).mockResolvedValue({ code: 401, message: '', data: null })
  vi.mocked(switchTeam).mockResolvedValue({ code: 404, message: '', data: null })
  vi.mocked(fetchTeams).mockResolvedValue({ code: 200, message: '', data: { list: [] } })
  expect(await reopenTeam()).toBe(false)
  await expect.element(title('You’re no longer in this team')).toBeVisible()
})

test('whoever is no longer in a team hears so and finds the way out of it', async () => {
  vi.mocked(fetchCurrentTeam).mockResolvedValue({ code: 403, message: '', data: null })
  // The list can't be loaded, so the 403 alone doesn't prove that the member is out. They are only
  // told that their role doesn't allow it, and no notice is posted.
  vi.mocked(fetchTeams).mockResolvedValue({ code: -1, message: '', data: null })
  userInfo.isLogin = true
  enterTeam()
  expect(await authorizeTeamAction('recording')).toBe(false)
  await expect.element(page.getByText('Your role does not allow you')).toBeVisible()
  expect(accessNotice.current).toBeUndefined()

  // Now the list loads and holds t2 but not t1, the team the user is in, which settles it.
  const list = [{ public_id: 't2', status: 'active' }]
  vi.mocked(fetchTeams).mockResolvedValue({ code: 200, message: '', data: { list } })
  expect(await authorizeTeamAction('recording')).toBe(false)
  await expect.element(title('You’re no longer in this team')).toBeVisible()
  await button('Return to personal space').click()
  await vi.waitFor(() => expect(teamSession.teamId).toBe(''))
})

test('where a page has no room for notices, a short message says it', async () => {
  await openPage('/pages/qa/qa')
  // False tells the caller that nobody will see the notice here.
  expect(post('Unseen')).toBe(false)
  enterTeam()
  reportTeamAccessError(new WorkspaceAccessError('disabled', '', captureWorkspaceContext()))
  await expect.element(page.getByText('Your team account is disabled.')).toBeVisible()

  answerMember('disabled')
  await openPage('/pages/team/profile')
  // answerMember has cleared the earlier calls, so this speaks of the profile page alone, which
  // opens without a lookup.
  expect(fetchCurrentTeam).not.toHaveBeenCalled()
})

test('a notice stands until one comes that blocks', async () => {
  // True doesn't mean that the new notice is shown: the second post is accepted as well, yet the
  // first one stays.
  expect([post('First'), post('Second'), accessNotice.current?.title]).toEqual([
    true,
    true,
    'First',
  ])
  await expect.element(title('First')).toBeVisible()
  // A blocking notice takes the place of First, which doesn't block, but Fourth can't push out
  // Third, which does.
  expect([post('Third', true), post('Fourth', true)]).toEqual([true, true])
  await expect.element(title('Third')).toBeVisible()

  // It waits for its page.
  await openPage('/pages/detail/index')
  await expect.element(title('Third')).not.toBeInTheDocument()
  await closePages()
  await expect.element(title('Third')).toBeVisible()
  expect(accessNotice.current?.title).toBe('Third')
})

test('a notice acts once, and not behind another page', async () => {
  post('Cancelled')
  await button('Cancel').click()
  await vi.waitFor(() => expect(accessNotice.current).toBeUndefined())
  expect(confirmed).not.toHaveBeenCalled()

  post('Confirmed')
  // The second click must not run the action again.
  await button('Do it').dblClick()
  await vi.waitFor(() => expect(confirmed).toHaveBeenCalledOnce())
  expect(accessNotice.current).toBeUndefined()

  post('Covered')
  await button('Do it').click()
  // The press alone isn't enough: another page covers the notice before its action has run, and
  // both are dropped.
  await openPage('/pages/qa/qa')
  await vi.waitFor(() => expect(accessNotice.current).toBeUndefined())
  expect(confirmed).not.toHaveBeenCalled()
})

test('a notice of one space is gone in the next', async () => {
  enterTeam()
  const { revision } = teamSession
  // The notice is valid only under the revision it was posted in. Resetting the session ends that,
  // even for one that blocks.
  post('Of this team', true, () => teamSession.revision === revision)
  await expect.element(title('Of this team')).toBeVisible()
  resetTeamSession()
  await vi.waitFor(() => expect(accessNotice.current).toBeUndefined())
  await expect.element(title('Of this team')).not.toBeInTheDocument()
})

test('of two pages of one route only the top one shows the notice', async () => {
  await openPage('/pages/detail/index')
  // The query makes a second page of the same route, so the route alone can't tell which of the
  // two may show the notice.
  await openPage('/pages/detail/index?second')
  post('Once')
  await expect.element(title('Once')).toBeVisible()
  expect(document.querySelectorAll('.workspace-access-notice')).toHaveLength(1)
  await closePages()
  // The notice goes with the page it was posted on and doesn't pass to the one below, which can
  // still take a new one.
  await vi.waitFor(() => expect(accessNotice.current).toBeUndefined())
  expect(post('On the one below')).toBe(true)
})
