/*
 * Tests rights and ownership in a team against a running service: what each role may call,
 * changing the team's ID, giving the team away and dissolving it. Every test starts a service on
 * an empty temporary folder and signs in sample people. Most checks read the answers' codes; the
 * last test also looks at the saved rows and uploaded files, because deleting goes on after the
 * answer.
 */
import { mkdtemp, readFile, rm } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { afterEach, beforeEach, expect, test } from 'vitest'
import { people } from '../samples/people.ts'
import { signInPerson, signInToSampleTeam, type Person } from '../testing/person.ts'
import { startServiceAndPhone, type ServiceAndPhone } from '../testing/phone.ts'
import { savedRows } from '../testing/savedRows.ts'
import { uploadedFiles } from '../testing/uploadedFiles.ts'

let dataFolder: string
let service: ServiceAndPhone
beforeEach(async () => {
  dataFolder = await mkdtemp(join(tmpdir(), 'voxiny-owner-'))
  service = await startServiceAndPhone({ dataFolder })
})
afterEach(async () => {
  // The service has to stop before its folder is removed.
  await service.stop()
  await rm(dataFolder, { recursive: true })
})

const enter = (person: { phone: string }) => signInToSampleTeam(service, person)

async function upload({ phone }: Person, key: string) {
  // Uploads as the app does, first asking for a signed form for the key and then posting the file
  // with it.
  await phone.post(await phone.signedForm(key), new Blob(['#!AMR and more']))
  return key
}

test('each role may do what it is for, whatever its app sends', async () => {
  // Each of these asks for something that can't be: whoever has the right hears of that.
  const calls: [right: string, method: string, path: string, data?: object][] = [
    ['member', 'POST', '/trash/audio/aud_0/restore'],
    ['member', 'PUT', '/members/me/profile', { display_name: ' ' }],
    ['admin', 'DELETE', '/trash/audio/aud_0'],
    ['admin', 'PUT', '/members/0/status', { status: 'disabled' }],
    ['admin', 'POST', '/members/0/remove', { receiver_user_id: people.lena.id }],
    ['admin', 'PUT', '/members/0/role', { role: 'admin' }],
    ['admin', 'PATCH', '', { name: ' ' }],
    ['admin', 'PUT', '/organization-id', { new_organization_id: 'a b' }],
    ['owner', 'POST', '/ownership-transfer', { target_user_id: people.david.id }],
    ['owner', 'POST', '/dissolve', { confirm_organization_id: '' }],
  ]
  const expectRights = async ({ team }: Person, ...rights: string[]) => {
    for (const [right, method, path, data] of calls) {
      const { code } = await team(method, `api/team${path}`, data)
      // Since each request asks for the impossible, somebody with the right gets 400 or 404 and
      // somebody without it gets 403. Nothing changes either way, so the same list can run for one
      // person after another.
      const expected = rights.includes(right) ? [400, 404] : [403]
      expect(expected, `${method} ${path}`).toContain(code)
    }
  }
  const admin = await enter(people.david)
  const member = await enter(people.anna)
  await expectRights(await enter(people.lena), 'member', 'admin', 'owner')
  await expectRights(admin, 'member', 'admin')
  await expectRights(member, 'member')
  await expectRights(await enter(people.yuki), 'member')
  // Disabling takes away even the rights of a plain member: every call is now a 403. Removing her
  // afterwards must leave it so.
  await admin.team('PUT', `api/team/members/${member.id}/status`, { status: 'disabled' })
  await expectRights(member)
  await admin.team('POST', `api/team/members/${member.id}/remove`, { receiver_user_id: admin.id })
  await expectRights(member)
})

test('a team changes its ID once, to one that no other team has or had', async () => {
  const owner = await enter(people.lena)
  const [oldId = ''] = await owner.teams()
  const other = await signInPerson(service, '13812345678')
  // A second team, so that there is an ID in use by somebody else.
  const { data } = await other.personal('POST', 'api/teams', { name: 'Other' })
  const { public_id: takenId } = data.team as { public_id: string }
  await other.enter(takenId)

  const change = async ({ team }: Person, new_organization_id: string) =>
    (await team('PUT', 'api/team/organization-id', { new_organization_id })).code
  // Too short, with spaces, one character too long, and long enough but with a letter outside a to
  // z.
  for (const id of ['ab', 'a b c', 'x'.repeat(33), 'é'.repeat(5)]) {
    expect(await change(owner, id)).toBe(400)
  }
  // Capitals don't make a taken ID a different one.
  expect(await change(owner, takenId.toUpperCase())).toBe(409)
  expect(await change(owner, 'Market_2026')).toBe(200)
  // The answer got lost, and the app asks again.
  expect(await change(owner, 'Market_2026')).toBe(200)
  // The one change is used up, although this ID would be free.
  expect(await change(owner, 'Market_2027')).toBe(409)
  // The old ID stays reserved after the team has left it, so nobody else can pick it up.
  expect(await change(other, oldId)).toBe(409)

  expect(await owner.team('GET', 'api/team')).toMatchObject({
    data: { team: { public_id: 'Market_2026', organization_id_changeable: false } },
  })
  // Being reserved doesn't make the old ID lead to the team.
  expect(await owner.enter(oldId)).toMatchObject({ code: 404 })
  expect(await owner.enter('Market_2026')).toMatchObject({ code: 200 })
})

test('an owner who gives the team away goes on as an admin', async () => {
  const owner = await enter(people.lena)
  const admin = await enter(people.david)
  const [confirm_organization_id = ''] = await owner.teams()
  const give = async (target_user_id: string, confirmation = confirm_organization_id) => {
    const order = { target_user_id, confirm_organization_id: confirmation }
    return (await owner.team('POST', 'api/team/ownership-transfer', order)).code
  }
  // The first is the owner herself, and the others can't receive the team because they aren't
  // active members of it.
  for (const nobody of [people.lena, people.leon, people.kai, people.mina]) {
    expect(await give(nobody.id)).toBe(400)
  }
  // Here capitals count: the confirmation has to match the ID exactly.
  expect(await give(people.david.id, confirm_organization_id.toUpperCase())).toBe(400)
  expect(await give(people.david.id)).toBe(200)
  // She is no longer the owner after the transfer, so the route itself refuses her.
  expect(await give(people.anna.id)).toBe(403)
  const roleOf = async ({ team }: Person) => (await team('GET', 'api/team')).data.current_member
  expect(await roleOf(owner)).toMatchObject({ role: 'admin' })
  expect(await roleOf(admin)).toMatchObject({ role: 'owner' })
})

test('a team that is dissolved leaves nothing behind, and its people keep what is theirs', async () => {
  const owner = await enter(people.lena)
  const member = await enter(people.anna)
  const [publicId = ''] = await owner.teams()
  const teamRow = (await savedRows(dataFolder)).find((row) => row.startsWith('["teams"'))
  // A saved row is a JSON array with the table's name first and the entry second. The entry's
  // internal ID is needed below to find whatever still mentions the team.
  const { id: team } = JSON.parse(String(teamRow))[1] as { id: string }

  const oss_key = await upload(member, 'app/original/1.amr')
  await member.team('POST', 'api/upload-v2', { oss_key, source: 'upload', filename: 'Standup' })
  await member.team('POST', 'api/folders', { name: 'Folder' })
  await member.team('POST', 'api/todos', { title: 'To do' })
  await upload(owner, 'app/avatar/logo.png')
  await owner.team('PATCH', 'api/team', { logo_url: 'app/avatar/logo.png' })
  // She was in the team when she chose the picture of her account.
  await upload(member, 'app/avatar/anna.png')
  await member.personal('PUT', 'api/user/info', { avatar: 'app/avatar/anna.png' })
  const files = () => uploadedFiles(dataFolder)
  // The recording, the team's logo and the picture of the account.
  expect(await files()).toHaveLength(3)

  const dissolve = async (id: string) =>
    (await owner.team('POST', 'api/team/dissolve', { confirm_organization_id: id })).code
  expect(await dissolve('other')).toBe(400)
  expect(await dissolve(publicId)).toBe(200)
  // Unlike other repeated requests, this gets a 403: the team that gave her the right is gone.
  expect(await dissolve(publicId)).toBe(403)
  expect(await member.team('GET', 'api/audio-list')).toMatchObject({ code: 403 })
  expect(await member.teams()).toEqual([])

  // Only the account's picture remains, though it was uploaded from within the team.
  await expect.poll(async () => (await files()).length).toBe(1)
  const left = async () => (await savedRows(dataFolder)).filter((row) => row.includes(team))
  // The one row that may still name the team records that its space has ended and is empty. It
  // polls because clearing up continues after the answer.
  await expect.poll(left).toEqual([expect.stringMatching(/^\["endedSpaces".*"isEmpty":true/)])
  const text = () => readFile(join(dataFolder, 'mainland/state.jsonl'), 'utf8')
  // Reads the raw text, so the title has to be gone from the file on disk as well.
  await expect.poll(text).not.toContain('Standup')
  // The member's personal list is separate from the team's and keeps its recording.
  expect((await member.personal('GET', 'api/audio-list')).data.list).toHaveLength(1)
})
