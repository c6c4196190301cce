import type { LoadError } from '@/common/contentLoad'
import { spaceIdentity } from '@/store/spaceIdentity'
import { latestRun } from '../latestRun'
import { watchWrites } from '../runningWrites'
import { spaceFailureOf } from './spaceError'
import { teamRequests, type AskTeam } from './teamRequests'

interface Source<State> {
  /** As writes to it are named: "member" for "member:12". */
  contents: string[]
  online: () => boolean
  allowed?: () => boolean
  /** What changes in the state. */
  read: (ask: AskTeam, next: boolean) => Promise<Partial<State>>
  /** The error is in the state already. */
  failed: (error: LoadError, next: boolean) => void
}

/** What a member is told of a failure on the pages of the team. */
export function teamErrorKind(failure: unknown): Exclude<LoadError, ''> {
  const kind = spaceFailureOf(failure)
  return kind === 'login' || kind === 'offline' || kind === 'forbidden' ? kind : 'failed'
}

/** Loads a list of the current team, anew or its next page, one load at a time. */
export function createTeamLoad<State extends { loading: boolean; error: LoadError }>(
  state: State,
  { contents, online, allowed, read, failed }: Source<State>,
) {
  const loads = latestRun(spaceIdentity)
  let running: Promise<void> | undefined

  /** Never rejects: the state tells how it went. */
  const load = (next = false): Promise<void> => (running ??= run(next))

  async function run(next: boolean) {
    const isCurrent = loads.start()
    const writes = watchWrites(...contents)
    Object.assign(state, { loading: true, error: '' })
    try {
      const ask = teamRequests({ online, allowed, isWanted: isCurrent })
      Object.assign(state, await read(ask, next))
    } catch (failure) {
      if (!isCurrent()) return
      state.error = teamErrorKind(failure)
      failed(state.error, next)
    }
    // What the user has changed, on this page or before it opened, may be older here.
    const isOvertaken = writes.overlapped()
    if (isOvertaken) await writes.ended()
    if (!isCurrent()) return
    state.loading = false
    running = undefined
    if (isOvertaken) await load()
  }

  /** What is still on its way changes nothing any more. */
  function cancel() {
    loads.cancel()
    running = undefined
    state.loading = false
  }

  /** Resolves when nothing is being loaded. */
  const settled = async () => running

  return { load, cancel, settled }
}
