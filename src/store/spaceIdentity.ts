import { computed } from 'vue'
import { hostFor } from '@/common/hosts'
import { userInfo } from './userInfo'
import { newestTeamId, storedUserToken, teamSession } from './workspaceSession'

/** A team whose ID is changed is still the same space. */
const team = computed<string>((previous = '') =>
  newestTeamId(previous) === teamSession.teamId ? previous : teamSession.teamId,
)

const server = computed(() => hostFor('api'))

const identity = computed<number>((previous = 0) => {
  const { isLogin, user_id } = userInfo
  // Reading these values is what makes the identity follow them.
  void [storedUserToken(), isLogin, user_id, team.value, server.value]
  return previous + 1
})

/**
 * Who is signed in, at which server, and which space they work in, as one opaque value to compare with
 * `===` and to watch. Each change gives a value that was never there before, also a change back. A
 * renewed team token changes nothing, nor do the team's name or ID and the user's role: who wants to load
 * anew after those watches `accountRevision`.
 */
export function spaceIdentity(): number {
  return identity.value
}

const login = computed<number>((previous = 0) => {
  void [storedUserToken(), server.value]
  return previous + 1
})

/** As `spaceIdentity`, for what belongs to the account in whichever space its user works. */
export function loginIdentity(): number {
  return login.value
}
