/*
 * Drives the team routes as several signed-in people at once: an owner, admins, members and
 * strangers, each with requests of their own. The hooks start a service for every test and keep it
 * in `service`, from which the helpers sign people in. `personal` sends a request for the person
 * alone and `team` one within the team, so somebody has to `enter` a team before the latter works.
 * The clock is faked and stands still unless a test moves it, which makes the terms of links exact
 * to the second.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { signInPerson, type Person } from '../testing/person.ts'
import { startServiceAndPhone, type ServiceAndPhone } from '../testing/phone.ts'

const day = 24 * 60 * 60 * 1000

let service: ServiceAndPhone
beforeEach(async () => {
  // Only `Date` is faked: the real timers have to go on running, or requests to the service that
  // wait for one would hang.
  vi.useFakeTimers({ toFake: ['Date'] })
  service = await startServiceAndPhone()
})
afterEach(async () => {
  vi.useRealTimers()
  await service.stop()
})

const signIn = (number: string) => signInPerson(service, number)

/**
 * Sends the name with spaces around it, so that the first test sees it trimmed to "Design". The
 * owner enters the team here, since the other helpers ask for links and roles through
 * `owner.team`.
 */
async function createTeam(owner: Person) {
  const { data } = await owner.personal('POST', 'api/teams', { name: ' Design ' })
  const { public_id } = data.team as { public_id: string }
  await owner.enter(public_id)
  return public_id
}

/**
 * Without an order the link in force comes back, so two calls in a row give the same token. `{
 * regenerate: true }` replaces it.
 */
async function newToken(manager: Person, order?: object) {
  return String((await manager.team('POST', 'api/team/join-link', order)).data.token)
}

/**
 * Whoever joins is a plain member at first, so the owner sets the wanted role afterwards. The
 * person has entered by then and need not do so again: the new role counts from the next request.
 */
async function addMember(owner: Person, team: string, number: string, role = 'member') {
  const person = await signIn(number)
  await person.personal('POST', 'api/team-join', { token: await newToken(owner) })
  await person.enter(team)
  await owner.team('PUT', `api/team/members/${person.id}/role`, { role })
  return person
}

test('a new team belongs to whoever made it, and a link brings others in', async () => {
  const owner = await signIn('13800000001')
  const guest = await signIn('13800000002')
  const team = await createTeam(owner)
  expect(await owner.team('GET', 'api/team')).toMatchObject({
    data: {
      team: { public_id: team, name: 'Design', is_last_used: true, active_member_count: 1 },
      current_member: { public_id: owner.id, role: 'owner', status: 'active' },
      permissions: ['team.members.manage', 'team.invites.manage', 'team.settings.manage'],
    },
  })
  expect(await guest.enter(team)).toMatchObject({ code: 404 })

  const token = await newToken(owner)
  expect(await newToken(owner)).toBe(token)
  expect(await service.phone.call('POST', 'api/team-join/preview', { token })).toMatchObject({
    data: { public_id: team, team_name: 'Design', inviter_display_name: '138****0001' },
  })
  // Called twice on purpose: following a link again is no error, but answers with another
  // `join_result`.
  const join = () => guest.personal('POST', 'api/team-join', { token })
  expect(await join()).toMatchObject({
    data: { join_result: 'joined', team: { public_id: team, current_user_role: 'member' } },
  })
  expect(await join()).toMatchObject({ data: { join_result: 'already_member' } })
  expect(await guest.personal('GET', 'api/teams?page=1&page_size=100')).toMatchObject({
    data: { list: [{ public_id: team, is_last_used: false }], pagination: { total_page: 1 } },
  })

  // Going back to the personal space takes the mark of the last used team away, though the owner
  // remains in the team.
  const data = { context_type: 'personal' }
  await owner.personal('PUT', 'api/user/account-config?type=account_context', { data })
  expect(await owner.personal('GET', 'api/teams')).toMatchObject({
    data: { list: [{ public_id: team, is_last_used: false }] },
  })
  expect(await owner.personal('GET', 'api/user/account-config')).toMatchObject({ data: null })
})

test('a link ends after thirty days, when it is made anew, and with the rights of its maker', async () => {
  const owner = await signIn('13800000001')
  const team = await createTeam(owner)
  const admin = await addMember(owner, team, '13800000002', 'admin')
  const codeFor = async (token: string) =>
    (await service.phone.call('POST', 'api/team-join/preview', { token })).code

  const first = await newToken(owner)
  // A new link from one manager ends that of another: the team has one link in force, not one for
  // each manager.
  const second = await newToken(admin, { regenerate: true })
  expect([await codeFor(first), await codeFor(second)]).toEqual([410, 200])
  await owner.team('PUT', `api/team/members/${admin.id}/role`, { role: 'member' })
  expect(await codeFor(second)).toBe(410)
  expect(await admin.team('POST', 'api/team/join-link')).toMatchObject({ code: 403 })

  const third = await newToken(owner)
  // One second before its end the third link still works, but the owner already gets another one,
  // with a term of its own. The next step brings the third to exactly thirty days, and there it is
  // refused: the last moment no longer counts.
  vi.setSystemTime(Date.now() + 30 * day - 1000)
  const fourth = await newToken(owner)
  expect([await codeFor(third), await codeFor(fourth)]).toEqual([200, 200])
  vi.setSystemTime(Date.now() + 1000)
  expect([await codeFor(third), await codeFor(fourth)]).toEqual([410, 200])
})

test('who may do what to whom', async () => {
  const owner = await signIn('13800000001')
  const team = await createTeam(owner)
  const admin = await addMember(owner, team, '13800000002', 'admin')
  const otherAdmin = await addMember(owner, team, '13800000003', 'admin')
  const member = await addMember(owner, team, '13800000004')
  // Asks for three changes and tells whether the asker would have the right to each, in the order
  // role, status, removal. The values are wrong, so that one pair of people can be tried after
  // another on the same team.
  const tries = async (asker: Person, target: Person) => {
    const path = `api/team/members/${target.id}`
    // Refused for its receiver only once the right is clear, it changes nothing.
    const answers = [
      await asker.team('PUT', `${path}/role`, { role: 'x' }),
      await asker.team('PUT', `${path}/status`, { status: 'x' }),
      await asker.team('POST', `${path}/remove`, { receiver_user_id: target.id }),
    ]
    // A 400 means that the request got past the check of rights and failed on its value. Other
    // codes stay as they are, so an unexpected 200 or 404 shows in the comparison.
    return answers.map(({ code }) => (code === 403 ? 'no' : code === 400 ? 'yes' : code))
  }
  expect(await tries(owner, admin)).toEqual(['yes', 'yes', 'yes'])
  expect(await tries(owner, member)).toEqual(['yes', 'yes', 'yes'])
  expect(await tries(owner, owner)).toEqual(['no', 'no', 'no'])
  // An admin may disable or remove a member, but roles are for the owner to give.
  expect(await tries(admin, member)).toEqual(['no', 'yes', 'yes'])
  expect(await tries(admin, otherAdmin)).toEqual(['no', 'no', 'no'])
  expect(await tries(admin, owner)).toEqual(['no', 'no', 'no'])
  expect(await tries(member, member)).toEqual(['no', 'no', 'no'])
})

test('whoever is disabled or removed loses the team at once, and may come back', async () => {
  const owner = await signIn('13800000001')
  const team = await createTeam(owner)
  const member = await addMember(owner, team, '13800000002')
  const path = `api/team/members/${member.id}`

  // A disabled person keeps the membership: they can still ask for the team and learn their
  // status, but have no permissions, and the list of members is closed to them.
  await owner.team('PUT', `${path}/status`, { status: 'disabled' })
  expect(await member.team('GET', 'api/team')).toMatchObject({
    data: { current_member: { status: 'disabled' }, permissions: [] },
  })
  expect(await member.team('GET', 'api/team/members')).toMatchObject({ code: 403 })
  expect(await member.enter(team)).toMatchObject({ code: 403 })
  // A valid link does not lift the ban. Only a manager setting the status back to active does.
  const token = await newToken(owner)
  expect(await member.personal('POST', 'api/team-join', { token })).toMatchObject({ code: 403 })
  await owner.team('PUT', `${path}/status`, { status: 'active' })
  expect(await member.enter(team)).toMatchObject({ code: 200 })

  await owner.team('POST', `${path}/remove`, { receiver_user_id: owner.id })
  expect(await member.team('GET', 'api/team')).toMatchObject({ code: 403 })
  expect(await member.personal('GET', 'api/teams')).toMatchObject({ data: { list: [] } })
  expect(await owner.team('GET', 'api/team/members')).toMatchObject({
    data: { list: [{ public_id: owner.id }] },
  })
  // The link was made before the removal and no longer works for the person removed, while a
  // stranger can still join with it just below.
  expect(await member.personal('POST', 'api/team-join', { token })).toMatchObject({ code: 410 })
  const stranger = await signIn('13800000003')
  expect(await stranger.personal('POST', 'api/team-join', { token })).toMatchObject({ code: 200 })

  // Puts the next link a second after the removal. On the frozen clock both would otherwise fall
  // on the same moment.
  vi.advanceTimersByTime(1000)
  const invitation = { token: await newToken(owner) }
  expect(await member.personal('POST', 'api/team-join', invitation)).toMatchObject({
    data: { join_result: 'joined' },
  })
  expect(await member.team('GET', 'api/team')).toMatchObject({ code: 200 })
})

test('a team changes its name and picture only as far as both are sound', async () => {
  const owner = await signIn('13800000001')
  await createTeam(owner)
  const change = async (changes: object) => (await owner.team('PATCH', 'api/team', changes)).code
  expect(await change({ name: 'x'.repeat(31) })).toBe(400)
  expect(await change({ name: '  ' })).toBe(400)
  expect(await change({ logo_url: 'https://example.com/a.png' })).toBe(400)
  // Thirty characters is the longest name allowed, one less than the name refused above. The
  // picture is not mentioned and stays empty.
  expect(await change({ name: 'x'.repeat(30) })).toBe(200)
  expect(await owner.team('GET', 'api/team')).toMatchObject({
    data: { team: { name: 'x'.repeat(30), logo_url: '' } },
  })
})

test('people choose a name and a picture that only the team shows', async () => {
  const owner = await signIn('13800000001')
  const team = await createTeam(owner)
  const member = await addMember(owner, team, '13800000002')
  const change = (changes: object) => member.team('PUT', 'api/team/members/me/profile', changes)
  const key = 'app/avatar/me.png'
  // Nothing has been uploaded under the key yet. Once the picture is there, the same request
  // succeeds.
  expect(await change({ avatar: key })).toMatchObject({ code: 400 })
  await member.phone.post(await member.phone.signedForm(key), new Blob(['picture']))
  await change({ avatar: key })
  expect(await change({ display_name: '名'.repeat(51) })).toMatchObject({ code: 400 })
  const profile = { display_name: 'Mia', avatar_url: expect.stringMatching(`/${key}$`) }
  expect(await change({ display_name: ' Mia ' })).toMatchObject({ data: { member: profile } })

  expect(await owner.team('GET', 'api/team/members')).toMatchObject({
    data: { list: [{ public_id: owner.id }, profile] },
  })
  // The account itself keeps its masked number and empty picture: the profile belongs to the
  // membership.
  expect(await member.personal('GET', 'api/userinfo')).toMatchObject({
    data: { nickname: '138****0002', avatar: '' },
  })
})
