import { reactive } from 'vue'
import type { Region } from '@/config/hosts'
import { isConnected } from '@/platform/plugins/ts-networkInfo'
import { recordingStatus } from '@/store/recording/recordingState'
import { getUserInfo } from '@/store/userStore'
import { beginWorkspaceBoot } from '@/store/workspaceSession'
import { isUnclear, refusalWords } from '../failureText'
import { hostFor } from '../hosts'
import { coerceObject, jsonString, trimmedString } from '../json'
import { latestRun } from '../latestRun'
import { currentRegion } from '../region'
import type { ApiResponse } from '../request'
import { noteInvitedEntry } from './invitedTeam'
import { captureAsker, SpaceError, spaceFailureOf, type Asker } from './spaceError'
import { joinTeam, previewTeamJoin } from './teamApi'
import { enterTeam, requestTeamPass } from './teamEntry'
import { pendingTeamJoin } from './teamJoin'
import { parseTeamSummary, resolveTeamAvatarUrl, type TeamSummary } from './teamSummary'

/** Why an invitation can't be answered now. */
export type JoinFailure =
  | 'invalidLink'
  | 'loadFailed'
  | 'joinFailed'
  | 'switchFailed'
  | 'offline'
  /** Its team is on the servers of the other region. */
  | 'regionMismatch'
  | 'login'
  | 'recording'

/** Who invites to which team. */
export interface JoinPreview {
  name: string
  avatar: string
  inviter: string
}

class JoinError extends Error {
  constructor(
    readonly kind: JoinFailure | 'stale',
    /** In the words of the service. */
    readonly reason = '',
  ) {
    super(kind)
  }
}

/** The user's answer to one invitation. Its functions never reject: `state` tells how it went. */
export function invitationAnswer(invitation: { token: string; region: Region | '' }) {
  const state = reactive({
    preview: undefined as JoinPreview | undefined,
    loading: false,
    busy: false,
    error: '' as JoinFailure | '',
    /** Why the service refused, if it says so. */
    reason: '',
  })
  const runs = latestRun()

  /** The user is in the team already, even if they could not enter it yet. */
  let joined: { team: TeamSummary; loginToken: string } | undefined

  function reset() {
    runs.cancel()
    joined = undefined
    const fresh = { preview: undefined, loading: false, busy: false, error: '', reason: '' }
    Object.assign(state, fresh)
  }

  /** Shows who invites to which team. */
  function preview(): Promise<boolean> {
    return run('loading', 'loadFailed', async (asker) => {
      const answer = await ask(asker, () => previewTeamJoin(invitation.token))
      if ([400, 404, 410].includes(answer.code)) throw new JoinError('invalidLink')
      if (answer.code !== 200) throw new JoinError('loadFailed', reasonOf(answer))
      state.preview = readPreview(answer.data)
    })
  }

  /** Joins the team and enters it. */
  async function accept(): Promise<boolean> {
    if (!state.preview) return false
    return run('busy', 'joinFailed', async (asker) => {
      assertPossible(asker)
      if (!asker.account || !asker.loginToken) throw new JoinError('login')
      assertNoRecording()
      if (joined?.loginToken !== asker.loginToken) {
        joined = { team: await join(asker), loginToken: asker.loginToken }
      }
      const pass = await requestTeamPass(asker, joined.team.id).catch((reason: unknown) => {
        if (spaceFailureOf(reason) === 'login') throw new JoinError('login')
        throw new JoinError('switchFailed', reason instanceof SpaceError ? reason.detail : '')
      })
      assertPossible(asker)
      assertNoRecording()
      state.busy = false
      beginWorkspaceBoot(asker.account)
      noteInvitedEntry(joined.team.id)
      enterTeam(asker, pass, pass.team ?? joined.team)
    })
  }

  async function join(asker: Asker): Promise<TeamSummary> {
    const answer = await ask(asker, () => joinTeam(asker.loginToken, invitation.token))
    const { code, data } = answer
    if (code === 401) throw new JoinError('login')
    if (code === 404 || code === 410) throw new JoinError('invalidLink')
    const isIn = ['joined', 'already_member'].includes(jsonString(data, 'join_result') ?? '')
    const team = parseTeamSummary(coerceObject(data).team, hostFor('images'))
    if (code !== 200) throw new JoinError('joinFailed', reasonOf(answer))
    if (!isIn || !team) throw new JoinError('joinFailed')
    return team
  }

  async function run(
    flag: 'loading' | 'busy',
    otherwise: JoinFailure,
    work: (asker: Asker) => Promise<void>,
  ): Promise<boolean> {
    if (state.loading || state.busy) return false
    const isLatest = runs.start()
    const asker = captureInvited()
    Object.assign(state, { [flag]: true, error: '', reason: '' })
    try {
      await work(asker)
      return true
    } catch (reason) {
      const kind = reason instanceof JoinError ? reason.kind : otherwise
      const isIn = flag === 'busy' && joined?.loginToken === asker.loginToken
      const isRefused = kind === 'login' && asker.loginToken !== ''
      // Either the login has ended, and its user is signed out, or something else went wrong.
      if (isRefused) await getUserInfo().catch(() => {})
      if (isLatest() && asker.isCurrent() && kind !== 'stale') {
        // Who has joined needs only the way in.
        state.error = isRefused ? (isIn ? 'switchFailed' : otherwise) : kind
        state.reason = reason instanceof JoinError ? reason.reason : ''
      }
      return false
    } finally {
      // For somebody else, or another invitation, it all begins again.
      if (isLatest() && state[flag] && !asker.isCurrent()) reset()
      if (isLatest()) state[flag] = false
    }
  }

  /** The answer counts for this user and as long as this invitation is the one that waits. */
  function captureInvited(): Asker {
    const asker = captureAsker()
    const { revision } = pendingTeamJoin
    const isWaiting = () =>
      pendingTeamJoin.token === invitation.token && pendingTeamJoin.revision === revision
    return { ...asker, isCurrent: () => isWaiting() && asker.isCurrent() }
  }

  function assertPossible(asker: Asker) {
    const { token, region } = invitation
    if (!asker.isCurrent()) throw new JoinError('stale')
    if (!token) throw new JoinError('invalidLink')
    if (!isConnected()) throw new JoinError('offline')
    if (region && region !== currentRegion()) throw new JoinError('regionMismatch')
  }

  async function ask(asker: Asker, send: () => Promise<ApiResponse>): Promise<ApiResponse> {
    assertPossible(asker)
    const answer = await send()
    assertPossible(asker)
    return answer
  }

  return { state, preview, accept, reset }
}

/** "" where nobody knows whether it was refused at all: another try may help. */
const reasonOf = (answer: ApiResponse) => (isUnclear(answer) ? '' : refusalWords(answer))

function assertNoRecording() {
  if (recordingStatus.value !== 'idle') throw new JoinError('recording')
}

function readPreview(data: unknown): JoinPreview {
  const answer = coerceObject(data)
  const inviter = coerceObject(answer.inviter)
  const id = trimmedString(answer.public_id) || trimmedString(answer.organization_id)
  const name = trimmedString(answer.team_name)
  if (!id || !name) throw new JoinError('invalidLink')
  const names = [
    answer.name,
    answer.inviter_display_name,
    answer.inviter_name,
    inviter.display_name,
    inviter.name,
  ]
  return {
    name,
    avatar: resolveTeamAvatarUrl(trimmedString(answer.logo_url), hostFor('images')),
    inviter: names.map(trimmedString).find(Boolean) ?? '',
  }
}
