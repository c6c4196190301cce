import { expect, onTestFinished, test, vi } from 'vitest'
import { page } from 'vitest/browser'
import { setAppLocale } from '@/common/i18n'
import type { ApiResponse } from '@/common/request'
import { pickImages } from '@/common/pictures/pickImage'
import { fetchTeams, switchTeam } from '@/common/team/teamApi'
import { teamSpaces } from '@/common/team/teamSpaces'
import { resolveWorkspaceTheme } from '@/common/workspaceTheme'
import { userDataDir, writeFile } from '@/platform/files/files'
import { userInfo } from '@/store/userInfo'
import { resetUser } from '@/store/userStore'
import { teamSession, workspaceBoot, writeLoginToken } from '@/store/workspaceSession'
import { drawDriven } from '@/testing/draw'
import WorkspaceSpaces from './workspace-spaces.vue'

vi.mock('@/common/team/teamApi')
vi.mock('@/common/pictures/pickImage')

function drawSpaces() {
  onTestFinished(resetUser)
  setAppLocale('en-US')
  writeLoginToken('login')
  Object.assign(userInfo, { isLogin: true, user_id: 'u1' })
  Object.assign(workspaceBoot, { account: 'u1', token: 'login', status: 'ready' })
  const personal = { key: 'u1', type: 'personal', name: 'Ada', avatar: '' }
  return drawDriven(WorkspaceSpaces, { personal, theme: resolveWorkspaceTheme('personal') })
}

const answer = (data: unknown): ApiResponse => ({ code: 200, message: '', data })

test('what was begun for a new team outlasts its sheet, until it is cancelled', async () => {
  vi.mocked(fetchTeams).mockResolvedValue(answer([]))
  const path = `${userDataDir}/owl.png`
  await writeFile(path, 'a picture')
  vi.mocked(pickImages).mockResolvedValue([path])
  const spaces = drawSpaces()
  const begin = async () => {
    spaces.open()
    await page.getByRole('button', { name: 'Create team' }).first().click()
  }
  const name = page.getByRole('textbox')
  const picture = page.getByText('Team avatar', { exact: true })
  await begin()
  await name.fill('Owls')
  await page.getByRole('button', { name: 'Set team avatar' }).click()
  await expect.element(picture).toBeInTheDocument()
  spaces.close()
  await expect.element(name).not.toBeInTheDocument()
  await begin()
  await expect.element(name).toHaveValue('Owls')
  await expect.element(picture).toBeInTheDocument()
  await page.getByRole('button', { name: 'Cancel' }).click()
  await page.getByRole('button', { name: 'Create team' }).first().click()
  await expect.element(name).toHaveValue('')
  await expect.element(picture).not.toBeInTheDocument()
})

test('a tap on the personal space calls back who is on the way to a team', async () => {
  const team = { public_id: 'a', name: 'Owls' }
  vi.mocked(fetchTeams).mockResolvedValue(answer([team]))
  let arrive: (late: ApiResponse) => void = () => {}
  vi.mocked(switchTeam).mockReturnValue(new Promise((resolve) => (arrive = resolve)))

  const spaces = drawSpaces()
  spaces.open()
  await page.getByRole('button', { name: 'Owls' }).click()
  expect(teamSpaces.busy).toBe(true)
  await page.getByRole('button', { name: 'Ada' }).click()
  expect(teamSpaces.busy).toBe(false)

  arrive(answer({ team_token: 'late', token_type: 'team', team }))
  await vi.waitUntil(() => page.getByRole('button', { name: 'Owls' }).query() === null)
  expect(teamSession.teamId).toBe('')
})
