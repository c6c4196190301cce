import { isConnected } from '@/platform/plugins/ts-networkInfo'
import { spaceIdentity } from '@/store/spaceIdentity'
import { effectiveAuthToken, storedUserToken, teamSession } from '@/store/workspaceSession'
import type { ApiResponse } from '../request'
import { SpaceError, unwrapTeamAnswer } from './spaceError'

interface Asking {
  online?: () => boolean
  /** Whether the team is still the one that the page is about. */
  allowed?: () => boolean
  /** Whether somebody still waits for the answers. */
  isWanted?: () => boolean
}

/** For a page about the team of now: whether that is still the current one. */
export function watchTeam(): () => boolean {
  const isInTeam = teamSession.teamId !== ''
  const owner = spaceIdentity()
  return () => isInTeam && owner === spaceIdentity()
}

export type AskTeam = ReturnType<typeof teamRequests>

/**
 * The requests of one operation in the current team: each gives its data or rejects with a `SpaceError`.
 * The user who has gone to another space meanwhile gets "stale".
 */
export function teamRequests({
  online = isConnected,
  allowed = () => true,
  isWanted = () => true,
}: Asking = {}) {
  const owner = spaceIdentity()

  function check() {
    if (owner !== spaceIdentity() || !isWanted()) throw new SpaceError('stale')
    const isInTeam = teamSession.teamId && storedUserToken() && effectiveAuthToken()
    if (!isInTeam || !allowed()) throw new SpaceError('login')
    if (!online()) throw new SpaceError('offline')
  }

  return async (send: (token: string) => Promise<ApiResponse>): Promise<unknown> => {
    check()
    const answer = await send(effectiveAuthToken())
    check()
    return unwrapTeamAnswer(answer)
  }
}
