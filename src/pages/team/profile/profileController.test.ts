/*
 * Runs the profile controller against a team that is entered once, with real uploads and a mock
 * that counts the changes taken over. Each test begins with a fresh state and a loaded model,
 * because a save without a model gives up at once. Names and pictures saved by one test are still
 * there in the next.
 */
import { beforeAll, beforeEach, expect, onTestFinished, test, vi } from 'vitest'
import { reactive } from 'vue'
import { selectSpace } from '@/common/team/teamSpaces'
import { uploadTeamPicture } from '@/common/team/teamPictures'
import { userDataDir, writeFile } from '@/platform/files/files'
import { loseAnswer } from '@/testing/loseAnswer'
import { enterOwnTeam } from '@/testing/ownTeam'
import { createTeamProfileController, freshTeamProfile } from './profileController'
import { parseTeamProfile } from './teamProfile'

const state = reactive(freshTeamProfile())
const changed = vi.fn<() => void>()
const { load, save, reset } = createTeamProfileController(state, {
  allowed: () => true,
  online: () => true,
  fallback: () => ({ name: 'Account', avatar: '' }),
  imageBase: () => 'https://images.test/',
  upload: (path) => uploadTeamPicture(path, 'team-member-avatar'),
  changed,
})
const rename = (value: string) => save({ kind: 'name', value })

beforeAll(() => enterOwnTeam('Profiles'))
beforeEach(async () => {
  reset()
  await load()
  // Cleared last, so that a test counts only its own changes.
  changed.mockClear()
})

test('a name is saved once, also when the answer is lost or the page closes', async () => {
  loseAnswer('PUT', 'members/me/profile')
  // The name is trimmed before it is sent, and the lookup after the lost answer compares with the
  // trimmed one, "Lena".
  expect(await rename('  Lena ')).toBe(true)
  expect(state).toMatchObject({ model: { name: 'Lena', role: 'owner' }, saving: false })

  const late = rename('Lena Lin')
  // Makes the save outdated, so it resolves with false, and also clears the saving flag, which
  // would keep the load below from running.
  reset()
  expect(await late).toBe(false)
  // One for each name: the callback is not held back by the closed page.
  expect(changed).toHaveBeenCalledTimes(2)
  await load()
  expect(state.model?.name).toBe('Lena Lin')
})

test('a picture is shown as soon as it is saved, and a wrong one says why', async () => {
  await writeFile(`${userDataDir}/me.png`, new Uint8Array([1, 2, 3]))
  loseAnswer('PUT', 'members/me/profile')
  expect(await save({ kind: 'avatar', path: `${userDataDir}/me.png` })).toBe(true)
  expect(state.model?.avatar).toMatch(/^https?:.*\.png/)
  await writeFile(`${userDataDir}/me.txt`, new Uint8Array([1]))
  // The upload refuses the file, and the kind of that failure is mapped to the error that the page
  // shows.
  expect(await save({ kind: 'avatar', path: `${userDataDir}/me.txt` })).toBe(false)
  expect(state.saveError).toBe('avatarFormat')
  // One more than the 50 allowed, so it is refused before any request.
  expect(await rename('x'.repeat(51))).toBe(false)
  expect(state.saveError).toBe('invalidName')
})

test('a picture that the user gives up on its way is not saved, and nothing is said to have failed', async () => {
  const path = `${userDataDir}/other.png`
  await writeFile(path, new Uint8Array([1, 2, 3]))
  const before = state.model?.avatar
  // The sign of the upload before may still be fading.
  const cancel = () =>
    [...document.querySelectorAll<HTMLElement>('.system-note button')].at(-1)?.click()
  // Presses the button of the newest sign as soon as something is added to the body.
  const signs = new MutationObserver(cancel)
  signs.observe(document.body, { childList: true })
  // Registered here so that it also stops when an expectation fails.
  onTestFinished(() => signs.disconnect())

  expect(await save({ kind: 'avatar', path })).toBe(false)
  expect(state).toMatchObject({ saving: false, saveError: '' })
  // A save that ends without a result or an error starts a load itself but does not wait for it.
  await load()
  expect(state.model?.avatar).toBe(before)
  expect(changed).not.toHaveBeenCalled()
})

test('nothing is sent from another space', async () => {
  const late = rename('Too late')
  // The team is not entered again afterwards, so tests that need it belong above. The last one
  // only uses the parser, and the load before it cannot reject.
  await selectSpace('')
  expect(await late).toBe(false)
  expect(changed).not.toHaveBeenCalled()
})

test('members without a name in the team have that of their account, and only the active get in', () => {
  const read = (member: object) =>
    parseTeamProfile(
      { current_member: { user_id: 'u1', role: 'guest', ...member } },
      { name: 'Account', avatar: 'a.png' },
      'https://images.test/',
    )
  // No status is taken as active, a missing team name becomes a dash, and the path is joined to
  // the base without a double slash.
  expect(read({ avatar: '/b.png' })).toEqual({
    publicId: 'u1',
    name: 'Account',
    avatar: 'https://images.test/b.png',
    teamName: '—',
    role: 'guest',
  })
  // An inactive status and an unknown role are refused as forbidden, whereas an empty id means
  // that the answer is unusable.
  expect(() => read({ status: 'disabled' })).toThrow('forbidden')
  expect(() => read({ role: 'king' })).toThrow('forbidden')
  expect(() => read({ user_id: '' })).toThrow('failed')
})
