import { isConnected } from '@/platform/plugins/ts-networkInfo'
import { spaceIdentity } from '@/store/spaceIdentity'
import { userInfo } from '@/store/userInfo'
import { storedUserToken } from '@/store/workspaceSession'
import { hostFor } from '../hosts'
import { refusalWords } from '../failureText'
import type { ApiResponse } from '../request'

export type SpaceFailure =
  | 'login'
  | 'offline'
  | 'forbidden'
  /** The user is disabled in the team. */
  | 'disabled'
  /** The user has cancelled it, signed in or out, or gone to another space. Nobody is told. */
  | 'stale'
  /** Another space is being entered. */
  | 'busy'
  | 'recording'
  /** A team can't have that name. */
  | 'name'
  /** The team is there, but the way into it isn't yet. */
  | 'createdSwitchFailed'
  | 'avatar'
  | 'avatarFormat'
  /** A team can't have that ID. */
  | 'invalidId'
  /** The ID of a team changes once. */
  | 'idLocked'
  /** The user has not typed the ID of the team that they are about to give away or end. */
  | 'invalidConfirmation'
  /** Nobody takes the team over. */
  | 'noReceiver'
  /** Nobody knows whether it was done. */
  | 'unclear'
  | 'failed'

/** Why somebody did not get into a space, or got nothing from it. */
export class SpaceError extends Error {
  constructor(
    readonly kind: SpaceFailure,
    /** What the user is told of it, mostly by the service. */
    readonly detail = '',
  ) {
    super(kind)
  }
}

export function spaceFailureOf(reason: unknown): SpaceFailure {
  return reason instanceof SpaceError ? reason.kind : 'failed'
}

/** Who asks for something, and on which server: the answer is for nobody else. */
export interface Asker {
  account: string
  loginToken: string
  server: string
  isCurrent: () => boolean
}

export function captureAsker(): Asker {
  const identity = spaceIdentity()
  return {
    account: userInfo.isLogin ? userInfo.user_id : '',
    loginToken: storedUserToken(),
    server: hostFor('api'),
    isCurrent: () => identity === spaceIdentity(),
  }
}

/** For what only a signed-in user with a connection can ask. */
export function requireAsker(isOnline = isConnected()): Asker {
  const asker = captureAsker()
  if (!asker.account || !asker.loginToken) throw new SpaceError('login')
  if (!isOnline) throw new SpaceError('offline')
  return asker
}

/** Waits for an answer and gives its data, unless the asker has become somebody else. */
export async function answerFor(asker: Asker, answer: Promise<ApiResponse>): Promise<unknown> {
  const envelope = await answer
  if (!asker.isCurrent()) throw new SpaceError('stale')
  return unwrapTeamAnswer(envelope)
}

export function unwrapTeamAnswer({ code, message, data }: ApiResponse): unknown {
  if (code === 200) return data
  if (code === 401) throw new SpaceError('login')
  throw new SpaceError(code === 403 ? 'forbidden' : 'failed', refusalWords({ code, message }))
}
