/*
 * Gives out a team's invite link, previews the team behind it and lets an account join. The token
 * ties the three routes together: both preview and join look up its inviter, and without one they
 * answer that the link has ended. Joining then depends on the membership the account already has.
 */
import { api, managerApi, publicApi } from '../api.ts'
import { endJoinLinks, inviterOf, joinLinkOf, letsIn } from '../data/joinLinks.ts'
import { nameOf, teamRecord } from '../data/teamAnswers.ts'
import { disabledInTeam, membershipOf, putMember } from '../data/teams.ts'
import { texts } from '../json.ts'
import { refuse } from '../refusals.ts'

managerApi.post('/api/team/join-link', ({ world, asker, body }) => {
  // Ends the old links first; the other way round, the answer would carry a token that had just
  // been ended.
  if (body.regenerate === true) endJoinLinks(world, asker.team.id)
  const { id: token, expiresAt } = joinLinkOf(world, asker)
  return { token, expires_at: new Date(expiresAt).toISOString() }
})

publicApi.post('/api/team-join/preview', ({ world, body }) => {
  const inviter = inviterOf(world, texts(body, 'token').token)
  if (!inviter) return linkEnded
  const { team, member } = inviter
  return {
    public_id: team.publicId,
    organization_id: team.publicId,
    team_name: team.name,
    logo_url: team.logo,
    inviter_display_name: nameOf(world, member),
  }
})

api.post('/api/team-join', ({ world, asker: { account }, body }) => {
  const { token } = texts(body, 'token')
  const team = inviterOf(world, token)?.team
  if (!team) return linkEnded
  const known = membershipOf(world, team.id, account.id)
  // Asked only about people the team already knows, and before their status: somebody disabled
  // whom this link doesn't let in hears that it has ended.
  if (known && !letsIn(world, token, known)) return linkEnded
  if (known?.member.status === 'disabled') return disabledInTeam
  // Returns before putMember, so an owner who opens the link stays an owner.
  if (known?.member.status === 'active') {
    return { join_result: 'already_member', team: teamRecord(world, known) }
  }
  // Whoever was invited by name comes as what they were invited for; nobody else brings a role along.
  const role = known?.member.status === 'pending' ? known.member.role : 'member'
  // Somebody pending as an admin becomes an active admin; a newcomer becomes a member.
  const member = putMember(world, team.id, account.id, role, 'active')
  return { join_result: 'joined', team: teamRecord(world, { team, member }) }
})

const linkEnded = refuse(410, [
  '邀请链接无效或已过期',
  '邀請連結無效或已過期',
  'This invite link is invalid or expired',
  '招待リンクが無効か、有効期限が切れています',
])
