import { computed } from 'vue'
import { accountRevision, userInfo } from './userInfo'
import { storedUserToken, teamSession } from './workspaceSession'

const identity = computed<number>((previous = 0) => {
  const { isLogin, user_id } = userInfo
  const { teamId, revision } = teamSession
  // Reading these values is what makes the identity follow them.
  void [storedUserToken(), isLogin, user_id, accountRevision.value, teamId, revision]
  return previous + 1
})

/**
 * Who is signed in and which space they work in, as one opaque value to compare with `===` and to
 * watch. Each change gives a value that was never there before, also a change back; a team token
 * that is only renewed changes nothing.
 */
export function spaceIdentity(): number {
  return identity.value
}
