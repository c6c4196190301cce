/*
 * Lists, creates and changes teams, lets people into them and sums up what was recorded there.
 * Routes on `api` start from the account, those on `teamApi` and `managerApi` from the team and
 * member that come with the asker. The switch route leads from the one to the other by handing out
 * a team token. Creating and changing a team share `readLooks`, which checks name and picture
 * before anything is stored, and handlers return a refusal as their answer.
 */
import { api, managerApi, teamApi } from '../api.ts'
import type { Account } from '../data/accounts.ts'
import { isOwnPicture, moveObject } from '../data/objects.ts'
import { recordsOf, type AudioRecord } from '../data/records.ts'
import { memberRecord, permissionsOf, teamRecord } from '../data/teamAnswers.ts'
import {
  createTeam,
  disabledInTeam,
  members,
  membersOf,
  membershipOf,
  teamByPublicId,
  teams,
  teamsOf,
} from '../data/teams.ts'
import { makeTeamToken } from '../data/tokens.ts'
import { texts, type JsonObject } from '../json.ts'
import { pageOf } from '../paging.ts'
import { refuse, Refusal, refusals } from '../refusals.ts'
import type { World } from '../world.ts'

const longestName = 30

api.get('/api/teams', ({ world, asker: { account }, query }) =>
  pageOf(
    teamsOf(world, account.id).map((membership) => teamRecord(world, membership)),
    query,
  ),
)

api.post('/api/teams', ({ world, asker: { account }, body }) => {
  const looks = readLooks(world, account, body)
  if (looks instanceof Refusal) return looks
  const membership = createTeam(world, account.id, looks)
  // The picture moves to the team, so the team has to exist first: its ID comes from `createTeam`.
  moveObject(world, looks.logo, membership.team.id)
  return { team: teamRecord(world, membership) }
})

/** Exchanges the login token for one of the team. */
api.post('/api/teams/:id/switch', ({ world, asker: { account }, params }) => {
  const team = teamByPublicId(world, params.id)
  const membership = team && membershipOf(world, team.id, account.id)
  // Asked first, so that disabled people learn why they are kept out. An unknown ID and a team
  // that one is not in get the same answer.
  if (membership?.member.status === 'disabled') return disabledInTeam
  if (membership?.member.status !== 'active') return notAMember

  // The answer is built from this copy, so it already reflects the new time of entry.
  const member = { ...membership.member, enteredAt: Date.now() }
  members(world).put(member)
  const { token, expiresAt } = makeTeamToken(world, account, membership.team)
  return {
    team_token: token,
    token_type: 'team',
    expires_at: new Date(expiresAt).toISOString(),
    team: teamRecord(world, { ...membership, member }),
  }
})

teamApi.get('/api/team', ({ world, addressOf, asker: { team, member } }) => ({
  team: teamRecord(world, { team, member }),
  current_member: memberRecord({ world, addressOf }, member),
  permissions: permissionsOf(member),
  member_count: membersOf(world, team.id).length,
}))

managerApi.patch('/api/team', ({ world, asker: { account, team }, body }) => {
  const looks = readLooks(world, account, body, team)
  if (looks instanceof Refusal) return looks
  moveObject(world, looks.logo, team.id)
  // `looks` holds just the name and the logo, so other fields of the body cannot get into the
  // stored team.
  teams(world).put({ ...team, ...looks })
})

managerApi.get('/api/team/usage', ({ world, asker: { space } }) => ({
  summary: usageOf(recordsOf(world, space)),
}))

teamApi.get('/api/team/members/me/usage', ({ world, asker: { space, account } }) => ({
  summary: usageOf(recordsOf(world, space, account.id)),
}))

/**
 * Any source but "recording" counts as an import. A recording of 60 seconds and an upload of 30
 * give 60 and 30 seconds with one file each; no records give zeros.
 */
function usageOf(records: AudioRecord[]) {
  const recordings = records.filter(({ source }) => source === 'recording')
  const imports = records.filter(({ source }) => source !== 'recording')
  const secondsOf = (some: AudioRecord[]) => some.reduce((sum, { duration }) => sum + duration, 0)
  return {
    recording_duration_seconds: secondsOf(recordings),
    recording_file_count: recordings.length,
    import_duration_seconds: secondsOf(imports),
    import_file_count: imports.length,
  }
}

/** The name and picture that somebody chose for a team; what they left out stays. */
function readLooks(world: World, { id }: Account, body: JsonObject, team = { name: '', logo: '' }) {
  // A new team starts from an empty name, so leaving the name out is refused there.
  const looks = { name: team.name, logo_url: team.logo, ...body }
  const { name: typed, logo_url: logo } = texts(looks, 'name', 'logo_url')
  const name = typed.trim()
  if (!name || name.length > longestName) return badName
  // A picture that stays the same is not checked for its owner, so one manager can rename a team
  // whose picture another one chose.
  return logo === team.logo || isOwnPicture(world, id, logo) ? { name, logo } : refusals.invalid
}

const badName = refuse(400, [
  '团队名称需为 1 至 30 个字符',
  '團隊名稱需為 1 至 30 個字元',
  'A team name has 1 to 30 characters',
  'チーム名は1～30文字で入力してください',
])

const notAMember = refuse(404, [
  '你已不在该团队中',
  '你已不在該團隊中',
  'You are not in this team',
  'このチームに参加していません',
])
