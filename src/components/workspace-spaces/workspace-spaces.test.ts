import { expect, onTestFinished, test, vi } from 'vitest'
import { page } from 'vitest/browser'
import { setAppLocale } from '@/common/i18n'
import type { ApiResponse } from '@/common/request'
import { fetchTeams, switchTeam } from '@/common/team/teamApi'
import { teamSpaces } from '@/common/team/teamSpaces'
import { resolveWorkspaceTheme } from '@/common/workspaceTheme'
import { userInfo } from '@/store/userInfo'
import { resetUser } from '@/store/userStore'
import { teamSession, workspaceBoot, writeLoginToken } from '@/store/workspaceSession'
import { drawDriven } from '@/testing/draw'
import WorkspaceSpaces from './workspace-spaces.vue'

vi.mock('@/common/team/teamApi')

test('a tap on the personal space calls back who is on the way to a team', async () => {
  onTestFinished(resetUser)
  setAppLocale('en-US')
  const answer = (data: unknown): ApiResponse => ({ code: 200, message: '', data })
  const team = { public_id: 'a', name: 'Owls' }
  vi.mocked(fetchTeams).mockResolvedValue(answer([team]))
  let arrive: (late: ApiResponse) => void = () => {}
  vi.mocked(switchTeam).mockReturnValue(new Promise((resolve) => (arrive = resolve)))

  writeLoginToken('login')
  Object.assign(userInfo, { isLogin: true, user_id: 'u1' })
  Object.assign(workspaceBoot, { account: 'u1', token: 'login', status: 'ready' })
  const personal = { key: 'u1', type: 'personal', name: 'Ada', avatar: '' }
  const spaces = drawDriven(WorkspaceSpaces, { personal, theme: resolveWorkspaceTheme('personal') })
  spaces.open()
  await page.getByRole('button', { name: 'Owls' }).click()
  expect(teamSpaces.busy).toBe(true)
  await page.getByRole('button', { name: 'Ada' }).click()
  expect(teamSpaces.busy).toBe(false)

  arrive(answer({ team_token: 'late', token_type: 'team', team }))
  await vi.waitUntil(() => page.getByRole('button', { name: 'Owls' }).query() === null)
  expect(teamSession.teamId).toBe('')
})
