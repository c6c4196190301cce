import { joinTeam } from '@/common/team/teamApi'
import { createTeamInviteLink } from '@/common/team/teamInvite'
import { chooseFirstSpace, createTeam } from '@/common/team/teamSpaces'
import { getUserInfo } from '@/store/userStore'
import { loginOf, signIn } from './signIn'

/** Those who join a team of the tests, by how they sign in. */
const others = ['13800000010', 'mina@example.com', 'zoe@example.com']

/** Signs somebody in who owns a new team with three members, and is there now. */
export async function enterOwnTeam(name: string) {
  await signIn()
  await getUserInfo()
  await chooseFirstSpace()
  await createTeam(name, '')
  const { url } = await createTeamInviteLink(false)
  const invitation = decodeURIComponent(url.split('/').at(-1) ?? '')
  for (const person of others) await joinTeam(await loginOf(person), invitation)
}
