/*
 * Checks the page that joins a team from a link: leaving it early, being refused and getting no
 * answer. The whole team API is mocked, with preview and switch succeeding by default, so each
 * test only decides how joinTeam answers. The pages are started once and both tests use them, the
 * second opening the join page anew after the first has gone back home.
 */
import { beforeAll, beforeEach, expect, test, vi } from 'vitest'
import { page } from 'vitest/browser'
import { setAppLocale } from '@/common/i18n'
import type { ApiResponse } from '@/common/request'
import { joinTeam, previewTeamJoin, switchTeam } from '@/common/team/teamApi'
import { pendingTeamJoin } from '@/common/team/teamJoin'
import { outdate } from '@/common/whenOutdated'
import { isTopPage, openPage } from '@/platform/pages/pages'
import { pressBack } from '@/platform/pages/pressBack'
import { sleep } from '@/platform/sleep'
import { userInfo } from '@/store/userInfo'
import { teamSession, writeLoginToken } from '@/store/workspaceSession'
import { pageOf, startPages } from '@/testing/pages'
import Join from './join.vue'

vi.mock('@/common/team/teamApi')

const answer = (data: unknown, code = 200, message = ''): ApiResponse => ({ code, message, data })
const team = { public_id: 't1', name: 'Harbour', role: 'member' }
/**
 * What switching to the team answers.
 */
const pass = answer({ team_token: 'pass', token_type: 'team', team })

beforeAll(async () => {
  setAppLocale('en-US')
  writeLoginToken('login')
  Object.assign(userInfo, { isLogin: true, user_id: 'u1' })
  await startPages([
    pageOf('/pages/index/index', () => 'home', { isEntry: true }),
    pageOf('/pages/team/join', Join),
  ])
})

beforeEach(() => {
  vi.mocked(previewTeamJoin).mockResolvedValue(answer({ public_id: 't1', team_name: 'Harbour' }))
  vi.mocked(switchTeam).mockResolvedValue(pass)
})

test('who goes back while they join is not taken to the team by a late answer', async () => {
  // Holds the resolve function of the pending join, so the test can answer after the page has been
  // left.
  let arrive: (late: ApiResponse) => void = () => {}
  vi.mocked(joinTeam).mockReturnValue(new Promise((resolve) => (arrive = resolve)))
  await openPage('/pages/team/join?token=a')
  await expect.element(page.getByText('Joining...')).toBeVisible()
  pressBack()
  // The answer may come only once the home page is on top, or the test would not cover a late one.
  await expect.poll(() => isTopPage('pages/index/index')).toBe(true)
  arrive(answer({ join_result: 'joined', team }))
  // All that follows an answer at once has happened by then.
  await sleep(0)
  // Joining alone does not enter the team: the switch is a second request, and it must not be sent
  // for a page that is gone.
  expect(switchTeam).not.toHaveBeenCalled()
  expect([pendingTeamJoin.token, teamSession.teamId]).toEqual(['', ''])
})

test('a refusal says why, and what got no answer goes on when the service is back', async () => {
  const why = 'You are disabled in this team'
  vi.mocked(joinTeam).mockResolvedValue(answer(null, 403, why))
  await openPage('/pages/team/join?token=b')
  await expect.element(page.getByRole('alert')).toHaveTextContent(why)
  // The first test has used this mock too, so the count is compared with its own earlier value and
  // not with a fixed number.
  const asked = vi.mocked(joinTeam).mock.calls.length
  // A refusal is final: the signal that the service is back must not ask again after a 403.
  outdate('service')
  expect(joinTeam).toHaveBeenCalledTimes(asked)

  // Code -1 stands for no answer here, unlike the 403 above, which came with a reason.
  vi.mocked(joinTeam).mockResolvedValue(answer(null, -1))
  await page.getByRole('button', { name: 'Retry' }).click()
  await expect.element(page.getByText('Failed to join team')).toBeVisible()
  vi.mocked(joinTeam).mockResolvedValue(answer({ join_result: 'joined', team }))
  // Nobody presses Retry this time: the signal alone makes the page join, switch to the team and
  // go to the home page.
  outdate('service')
  await expect.poll(() => teamSession.teamId).toBe('t1')
  await expect.poll(() => isTopPage('pages/index/index')).toBe(true)
})
