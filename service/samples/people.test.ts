/*
 * Tests the sample people of a new data folder: that they outlast a restart, who may act as
 * somebody else, and what becomes of a team when its owner leaves. Two of the tests stop the
 * service and start a second one on the same folder, so what the second one knows comes from the
 * saved files. The folder is new for every test and removed after it.
 */
import { mkdtemp, rm } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { startServiceAndPhone } from '../testing/phone.ts'
import { people } from './people.ts'
import { uploadedFiles } from '../testing/uploadedFiles.ts'

let dataFolder: string
beforeEach(async () => void (dataFolder = await mkdtemp(join(tmpdir(), 'voxiny-samples-'))))
afterEach(() => rm(dataFolder, { recursive: true }))

test('a new data folder has its sample people once; what they change stays', async () => {
  const first = await startServiceAndPhone({ dataFolder })
  const token = await first.phone.signIn(people.lena.phone)
  expect(await first.phone.call('GET', 'api/userinfo')).toMatchObject({
    data: { user_id: people.lena.id, nickname: '林娜', has_profile: true },
  })
  await first.phone.call('PUT', 'api/user/info', { nickname: 'Lena' })
  await first.stop()

  const second = await startServiceAndPhone({ dataFolder })
  // The token of the first run is used without signing in again, so it has to survive the restart,
  // just like the nickname.
  second.phone.use(token)
  expect(await second.phone.call('GET', 'api/userinfo')).toMatchObject({
    data: { nickname: 'Lena' },
  })
  await second.stop()
})

test('only developers sign in as others, and those have no rights of a developer', async () => {
  const { phone, stop } = await startServiceAndPhone({ dataFolder })
  const impersonate = (user_id: string) =>
    phone.call('POST', 'api/admin/impersonation-token', { user_id })
  const testUsers = (data: object) => phone.call('POST', 'api/auth/token/login', data)

  const token = await phone.signIn(people.anna.phone)
  expect(await impersonate(people.lena.id)).toMatchObject({ code: 403 })
  expect(await testUsers({ token })).toMatchObject({ code: 403 })

  await phone.signIn(people.developer.phone)
  expect(await impersonate('1')).toMatchObject({ code: 404 })
  // The same body was refused while Anna was signed in. It is the developer on the phone who makes
  // the difference.
  const { data } = await testUsers({ token })
  expect(data.test_users).toContainEqual({ id: people.anna.id, note: '安娜' })
  // Developers aren't in the list, so nobody can pick one to sign in as.
  expect(data.test_users).not.toContainEqual(expect.objectContaining({ id: people.developer.id }))
  expect(await testUsers({ token, target_user_id: people.anna.id })).toMatchObject({
    data: { token: expect.any(String), target_user_id: people.anna.id },
  })

  // From here on the phone acts as Lena. She is a normal user, so she can't go on to somebody else
  // from there.
  phone.use(String((await impersonate(people.lena.id)).data.token))
  expect(await phone.call('GET', 'api/userinfo')).toMatchObject({
    data: { user_id: people.lena.id, user_type: 'normal' },
  })
  expect(await impersonate(people.anna.id)).toMatchObject({ code: 403 })
  await stop()
})

test('when a team owner’s account ends, its files go and the next in the team runs it', async () => {
  // Only Date is faked, so that the clock can jump while requests and polling run in real time.
  vi.useFakeTimers({ toFake: ['Date'] })
  const first = await startServiceAndPhone({ dataFolder })
  await first.phone.signIn(people.lena.phone)
  // One sound and one picture. Only the picture becomes the team's logo below, which is why one
  // file is left in the end.
  for (const key of ['app/original/1.m4a', 'app/avatar/team.png']) {
    await first.phone.post(await first.phone.signedForm(key), new Blob(['file']))
  }
  const [team] = (await first.phone.call('GET', 'api/teams')).data.list as { public_id: string }[]
  const entered = await first.phone.call('POST', `api/teams/${team?.public_id}/switch`)
  // The team's token goes along with this one request. The request to delete the account after it
  // is made without this header, as Lena herself.
  const authorization = { Authorization: `Bearer ${String(entered.data.team_token)}` }
  const logo_url = 'app/avatar/team.png'
  await first.phone.call('PATCH', 'api/team', { logo_url }, authorization)
  await first.phone.call('POST', 'api/user/delete-request')
  await first.stop()

  // Fifteen days pass while no service runs, so the second one has to catch up on the deletion
  // after its start.
  vi.setSystemTime(Date.now() + 15 * 24 * 60 * 60 * 1000)
  const second = await startServiceAndPhone({ dataFolder })
  // Only the picture that the team shows stays.
  const files = () => uploadedFiles(dataFolder)
  // Asks again until one file is left, as the clean-up needn't be done when the service has
  // started.
  await expect.poll(async () => (await files()).length).toBe(1)
  await second.phone.signIn(people.david.phone)
  const { data } = await second.phone.call('GET', 'api/teams')
  // David is the owner now, and the count of three active members no longer includes Lena.
  expect(data.list).toMatchObject([{ current_user_role: 'owner', active_member_count: 3 }])
  await second.stop()
  vi.useRealTimers()
})
