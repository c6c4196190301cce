/*
 * Runs the settings controller through renaming, picture, ID change, transfer and dissolving, and
 * compares its results with the page state and the team session. One controller and one reactive
 * state serve every test, while `beforeEach` enters a team of its own for each and resets the
 * state. A request goes from `submit` to the service and back through `updated` into `model`. Lost
 * answers are staged with `loseAnswer` just before the call that should meet them, and the
 * controller then has to find out what became of the change.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import { reactive } from 'vue'
import { fetchCurrentTeam, requestTeamId } from '@/common/team/teamApi'
import { selectSpace, loadTeams, teamSpaces } from '@/common/team/teamSpaces'
import { uploadTeamPicture } from '@/common/team/teamPictures'
import { userDataDir, writeFile } from '@/platform/files/files'
import { readStorage, writeStorage } from '@/platform/storage'
import { userInfo } from '@/store/userInfo'
import { localListKey, teamSession } from '@/store/workspaceSession'
import { loseAnswer } from '@/testing/loseAnswer'
import { enterOwnTeam } from '@/testing/ownTeam'
import { createTeamSettingsController, freshTeamSettings } from './settingsController'
import { parseTeamSettings, type TeamSettingsModel } from './teamSettings'

const state = reactive(freshTeamSettings())
const changed = vi.fn<() => void>()
let isRecording = false
/**
 * Runs between the end of the upload and the request that names the picture's key, so a test can
 * change the space at that moment.
 */
let whenUploaded = async () => {}
let model: TeamSettingsModel | undefined
const { submit, receivers, checkDissolve, reset } = createTeamSettingsController(state, {
  online: () => true,
  recording: () => isRecording,
  async uploadAvatar(path) {
    const key = await uploadTeamPicture(path, 'team-avatar')
    await whenUploaded()
    return key
  },
  updated: (team) => (model = team),
  changed,
})

let number = 0
beforeEach(async () => {
  await enterOwnTeam(`Settings ${++number}`)
  reset()
  changed.mockClear()
  isRecording = false
})

/**
 * 9 characters and 13 digits make 22, which fits the 3 to 32 letters, digits, "_" or "-" that
 * `checkTyped` accepts.
 */
const newId = () => `settings-${Date.now()}`
/** The service answers, but the look at the account's teams that follows fails, too. */
function loseAll(method: string, path: string) {
  loseAnswer(method, path)
  loseAnswer('GET', 'api/teams')
}

test('a new name shows everywhere at once, also when the answer is lost', async () => {
  expect(await submit({ action: 'name', value: ' Studio ' })).toBe('saved')
  expect(teamSession).toMatchObject({ teamName: 'Studio', role: 'owner' })
  // Only the answer to the change is lost. The team can still be read, and finding "Workshop"
  // there settles it as saved without a second attempt by the user.
  loseAnswer('PATCH', 'api/team')
  expect(await submit({ action: 'name', value: 'Workshop' })).toBe('saved')
  expect(model).toMatchObject({ name: 'Workshop', isOwner: true })
  expect(changed).toHaveBeenCalledTimes(2)

  // Recording is checked before anything is sent, so "Later" never reaches the service.
  isRecording = true
  expect(await submit({ action: 'name', value: 'Later' })).toBeNull()
  expect(state.error).toBe('recording')
})

test('a picture is for the team where it was chosen, wherever its owner is once it is uploaded', async () => {
  const { teamId } = teamSession
  await enterOwnTeam('Next door')
  const { teamId: other } = teamSession
  await selectSpace(teamId)
  // `sendSettings` takes the token before it uploads, so the picture still goes to the first team
  // although the session is in the other one by then.
  whenUploaded = () => selectSpace(other)
  const path = `${userDataDir}/team.png`
  await writeFile(path, new Uint8Array([1, 2, 3]))
  expect(await submit({ action: 'avatar', path })).toBeNull()
  // `beforeEach` doesn't put this back, and a later upload would change the space again.
  whenUploaded = async () => {}
  // Reads the token at each call, so it tells about whichever team is current then.
  const avatarNow = async () =>
    parseTeamSettings((await fetchCurrentTeam(teamSession.token)).data).avatar
  expect(await avatarNow()).not.toContain('.png')
  await selectSpace(teamId)
  expect(await avatarNow()).toContain('.png')
})

test('a new ID is taken over once, whatever becomes of the answer', async () => {
  const before = teamSession.teamId
  expect(await submit({ action: 'id', value: 'a b' })).toBeNull()
  expect(state.error).toBe('invalidId')
  const id = newId()
  loseAll('PUT', 'api/team/organization-id')
  expect(await submit({ action: 'id', value: id })).toBeNull()
  expect(state.error).toBe('unclear')
  // The same request again is looked up instead of sent: the old ID is missing from the account's
  // teams and the new one is there, so the change counts as done.
  expect(await submit({ action: 'id', value: id })).toBe('saved')
  expect(teamSession.teamId).toBe(id)
  expect(model).toMatchObject({ publicId: id, canEditId: false })
  // The ID can be changed no more, so even the way back to the old one is refused before a
  // request.
  expect(await submit({ action: 'id', value: before })).toBeNull()
  expect(state.error).toBe('idLocked')
})

test('an ID that is taken says so', async () => {
  const taken = teamSession.teamId
  await enterOwnTeam('Another')
  expect(await submit({ action: 'id', value: taken })).toBeNull()
  // A refusal with no error of its own becomes `changeFailed`, and the service's words are kept
  // beside it.
  expect(state).toMatchObject({ error: 'changeFailed', words: expect.stringMatching(/ID/) })
})

test('whoever gives the team away runs it on as an admin', async () => {
  await receivers()
  const [receiver] = state.receivers
  expect(state.receivers).toHaveLength(3)
  const transfer = (confirmation: string, targetId = receiver?.publicId ?? '') =>
    submit({ action: 'transfer', targetId, confirmation })
  expect(await transfer('other')).toBeNull()
  expect(state.error).toBe('invalidConfirmation')
  // The confirmation is right this time, because it is checked before the receiver.
  expect(await transfer(teamSession.teamId, 'nobody')).toBeNull()
  expect(state.error).toBe('noReceiver')
  loseAll('POST', 'api/team/ownership-transfer')
  expect(await transfer(` ${teamSession.teamId} `)).toBeNull()
  expect(state.error).toBe('unclear')
  // The text must equal that of the unclear attempt, blanks included: the controller compares
  // whole requests to recognise the repeated one.
  expect(await transfer(` ${teamSession.teamId} `)).toBe('saved')
  expect(teamSession.role).toBe('admin')
  expect(model).toMatchObject({ role: 'admin', isOwner: false })
  await checkDissolve()
  expect(state).toMatchObject({ dissolveEligibility: 'failed', error: 'forbidden' })
})

test('who ends the team is in their personal space, and the team is nowhere any more', async () => {
  // Another phone of the owner changes the ID that this one is about to ask for.
  const teamId = newId()
  // Goes past the controller, so the session still holds the old ID until the team is read again.
  await requestTeamId(teamSession.token, teamId)
  await checkDissolve()
  expect(state.dissolveEligibility).toBe('allowed')
  expect(model?.publicId).toBe(teamId)
  const cachedList = localListKey(userInfo.user_id, teamId)
  writeStorage(cachedList, '[]')
  loseAnswer('POST', 'api/team/dissolve')
  expect(await submit({ action: 'dissolve', confirmation: teamId })).toBe('dissolved')
  expect(teamSession.teamId).toBe('')
  // The controller starts its own load without waiting for it, so the test awaits one before it
  // looks at what is left.
  await loadTeams()
  expect(readStorage(cachedList)).toBe('')
  expect(teamSpaces.teams.some(({ id }) => id === teamId)).toBe(false)
})

test('nothing is done to a team from another space', async () => {
  const { teamId, token } = teamSession
  // Not awaited, so that the space changes while the request is under way. The failure belongs to
  // the team that was left and must not show in the state.
  const late = submit({ action: 'name', value: 'Too late' })
  await selectSpace('')
  expect(await late).toBeNull()
  expect(state.error).toBe('')
  const { data } = await fetchCurrentTeam(token)
  expect(parseTeamSettings(data)).toMatchObject({ publicId: teamId, name: `Settings ${number}` })
})
