/*
 * Follows a user through the space sheet: choosing a team, giving up a long wait, going back to
 * the personal space and creating a team. The team services are mocked, and their answers come at
 * once or are held until the test lets them arrive, so a late answer can be set against what the
 * user did meanwhile. drawSpaces logs the user in and returns the sheet to open and close, and
 * beginWait puts the timers on a clock that the test moves by hand.
 */
import { expect, onTestFinished, test, vi } from 'vitest'
import { page } from 'vitest/browser'
import { setAppLocale } from '@/common/i18n'
import type { ApiResponse } from '@/common/request'
import { pickImages } from '@/common/pictures/pickImage'
import { fetchTeams, requestNewTeam, switchTeam } from '@/common/team/teamApi'
import { teamSpaces } from '@/common/team/teamSpaces'
import { resolveWorkspaceTheme } from '@/common/workspaceTheme'
import { userDataDir, writeFile } from '@/platform/files/files'
import { userInfo } from '@/store/userInfo'
import { resetUser } from '@/store/userStore'
import { teamSession, workspaceBoot, writeLoginToken } from '@/store/workspaceSession'
import { drawDriven } from '@/testing/draw'
import WorkspaceSpaces from './workspace-spaces.vue'

// With neither a factory nor spy, the functions of these modules return undefined until a test
// gives them an answer.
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
  // The sheet has to be gone first, or the next check would read the old text box and not a
  // restored one.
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

  // The answer is a good one and would lead into the team, but it comes after the user has turned
  // back, so teamId must stay empty.
  arrive(answer({ team_token: 'late', token_type: 'team', team }))
  await vi.waitUntil(() => page.getByRole('button', { name: 'Owls' }).query() === null)
  expect(teamSession.teamId).toBe('')
})

/** The service doesn't answer this request before the test says so. */
function hold(request: typeof switchTeam | typeof requestNewTeam) {
  let arrive: (late: ApiResponse) => void = () => {}
  vi.mocked<(...given: never) => Promise<ApiResponse>>(request).mockImplementationOnce(
    () => new Promise((resolve) => (arrive = resolve)),
  )
  // arrive gets its resolver only when the request is made. Returning arrive itself would hand out
  // the empty function it starts with, so it is looked up at the time of the call.
  return (late: ApiResponse) => arrive(late)
}

/** Runs what begins a wait. Answers the clock. */
async function beginWait(tap: () => Promise<void>) {
  // Comes before the tap, because a timer started on the real clock would not move with the fake
  // one. Only these two functions are faked; promises and animation frames run on as usual.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })
  onTestFinished(() => void vi.useRealTimers())
  await tap()
  // The async form lets promises settle between the timers it fires.
  return (ms: number) => vi.advanceTimersByTimeAsync(ms)
}

const sheet = () => page.getByRole('heading', { name: 'Select space' })
const team = (id: string, name: string) => ({ public_id: id, name, role: 'owner' })
const entryTo = (id: string, name: string) =>
  answer({ team_token: id, token_type: 'team', team: team(id, name) })

test('who closes the sheet while a team is silent stays where they are, and can go elsewhere', async () => {
  vi.mocked(fetchTeams).mockResolvedValue(answer([team('a', 'Owls'), team('b', 'Larks')]))
  const arrive = hold(switchTeam)
  const spaces = drawSpaces()
  spaces.open()
  const pass = await beginWait(() => page.getByRole('button', { name: 'Owls' }).click())
  spaces.close()
  // The sheet was told to close right after the tap, yet at 7000 ms it still stands. After 1000
  // more, 8000 in all, the same call closes it.
  await pass(7000)
  await expect.element(sheet()).toBeVisible()
  await pass(1000)
  spaces.close()
  await pass(1000)
  vi.useRealTimers()
  await expect.element(sheet()).not.toBeInTheDocument()
  expect(teamSpaces.busy).toBe(false)
  // The answer comes when the user has given up. The check after the sheet is opened again shows
  // that it led nowhere.
  arrive(entryTo('a', 'Owls'))

  // Nobody waits for the list to load anew either.
  vi.mocked(fetchTeams).mockReturnValue(new Promise(() => {}))
  vi.mocked(switchTeam).mockResolvedValue(entryTo('b', 'Larks'))
  spaces.open()
  expect(teamSession.teamId).toBe('')
  // The new list never comes, so this button belongs to the list loaded before.
  await page.getByRole('button', { name: 'Larks' }).click()
  await vi.waitFor(() => expect(teamSession.teamId).toBe('b'))
})

test('who chooses another team after a long wait is held for that one as for the first', async () => {
  vi.mocked(fetchTeams).mockResolvedValue(answer([team('a', 'Owls'), team('b', 'Larks')]))
  // Earlier tests have called switchTeam too, and the calls are counted below.
  vi.mocked(switchTeam).mockClear()
  // The held answers are used in the order of the requests: the first is for Owls and never
  // arrives, the second is for Larks.
  const [, arrive] = [hold(switchTeam), hold(switchTeam)]
  const spaces = drawSpaces()
  spaces.open()
  const pass = await beginWait(() => page.getByRole('button', { name: 'Owls' }).click())
  await pass(8000)
  const larks = page.getByRole('button', { name: 'Larks' })
  await larks.click()
  // The first press asks for Larks and starts a new wait. This one falls into that wait and must
  // send nothing, so there are two calls in all: one for Owls, one for Larks.
  await larks.click()
  expect(switchTeam).toHaveBeenCalledTimes(2)
  vi.useRealTimers()
  arrive(entryTo('b', 'Larks'))
  await vi.waitFor(() => expect(teamSession.teamId).toBe('b'))
})

test('a team that nobody waits for any more is made once, and then in the list', async () => {
  vi.mocked(fetchTeams).mockResolvedValue(answer([]))
  vi.mocked(switchTeam).mockClear()
  const arrive = hold(requestNewTeam)
  const spaces = drawSpaces()
  spaces.open()
  await page.getByRole('button', { name: 'Create team' }).click()
  await page.getByRole('textbox').fill('Owls')
  const pass = await beginWait(() => page.getByRole('button', { name: 'Create team' }).click())
  await pass(8000)
  // After 8000 ms the form can be closed although the service hasn't answered yet.
  await page.getByRole('button', { name: 'Close' }).first().click()
  await pass(1000)
  vi.useRealTimers()
  await expect.element(page.getByRole('textbox')).not.toBeInTheDocument()

  spaces.open()
  await page.getByRole('button', { name: 'Create team' }).click()
  // force presses the button without waiting for it to be ready, as it may not be while the team
  // is being made. The press must not send a second request.
  await page.getByRole('button', { name: 'Creating…' }).click({ force: true })
  // Set before the answer arrives, so that a list loaded after it already holds the new team.
  vi.mocked(fetchTeams).mockResolvedValue(answer([team('a', 'Owls')]))
  arrive(answer({ team: team('a', 'Owls') }))
  await expect.element(page.getByText('Team created successfully')).toBeVisible()
  await expect.element(page.getByRole('button', { name: 'Owls' })).toBeVisible()
  // One request in spite of two presses, and no switch: the user had left the form, so the new
  // team only joins the list.
  expect([requestNewTeam, switchTeam].map((sent) => vi.mocked(sent).mock.calls.length)).toEqual([
    1, 0,
  ])
  await page.getByRole('button', { name: 'Create team' }).click()
  // The name typed for the finished team must not come back as a draft for the next.
  await expect.element(page.getByRole('textbox')).toHaveValue('')
})
