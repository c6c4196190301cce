import type { LoadError } from '@/common/contentLoad'
import { isUnclear, refusalWords } from '@/common/failureText'
import { latestRun } from '@/common/latestRun'
import { notWritten } from '@/common/lookup'
import { enterPersonalSpace } from '@/common/team/personalSpace'
import {
  answerFor,
  captureAsker,
  SpaceError,
  spaceFailureOf,
  type Asker,
  type SpaceFailure,
} from '@/common/team/spaceError'
import { sendInSpace } from '@/common/team/spaceWork'
import { fetchCurrentTeam } from '@/common/team/teamApi'
import { enterTeam, requestTeamPass } from '@/common/team/teamEntry'
import { changeTeamId } from '@/common/team/teamIdChange'
import { createTeamLoad } from '@/common/team/teamLoad'
import type { TeamMember } from '@/common/team/teamMembers'
import { loadTeams } from '@/common/team/teamSpaces'
import { teamRequests, type AskTeam } from '@/common/team/teamRequests'
import { spaceIdentity } from '@/store/spaceIdentity'
import { teamSession } from '@/store/workspaceSession'
import {
  checkTyped,
  findSettings,
  isAsWanted,
  loadReceivers,
  readSettings,
  sendSettings,
  type SettingsRequest,
} from './settingsRequests'
import { parseTeamSettings, type TeamSettingsModel } from './teamSettings'

interface TeamSettingsPage {
  model: TeamSettingsModel | null
  loading: boolean
  /** Why the last load failed. */
  error: LoadError
}

export const freshSettingsPage = (): TeamSettingsPage => ({
  model: null,
  loading: false,
  error: '',
})

/** Loads the current team for those who run it. */
export function createTeamSettingsLoader(state: TeamSettingsPage, online: () => boolean) {
  const { load, cancel } = createTeamLoad(state, {
    contents: ['team'],
    online,
    read: async (ask) => ({ model: await readSettings(ask) }),
    failed(error) {
      if (error === 'login' || error === 'forbidden') state.model = null
    },
  })
  function reset() {
    cancel()
    Object.assign(state, freshSettingsPage())
  }
  return { load: () => load(), reset }
}

type SettingsError =
  | LoadError
  | 'recording'
  | 'invalidName'
  | 'invalidId'
  | 'idLocked'
  | 'invalidConfirmation'
  | 'noReceiver'
  | 'avatarFormat'
  | 'avatarFailed'
  | 'changeFailed'
  /** Nobody knows whether it was done. */
  | 'unclear'

/** "reconnect": it is done, but the user has to choose the team anew. */
type SettingsResult = 'saved' | 'dissolved' | 'reconnect'

export interface TeamSettingsState {
  /** A change is being made. */
  busy: boolean
  /** Why the last operation failed. */
  error: SettingsError
  /** What the service says of that. */
  words: string
  /** Who can take the team over. */
  receivers: readonly TeamMember[]
  receiverLoading: boolean
  /** Whether the user is still the one who may end the team. */
  dissolveEligibility: 'idle' | 'checking' | 'allowed' | 'failed'
}

export const freshTeamSettings = (): TeamSettingsState => ({
  busy: false,
  error: '',
  words: '',
  receivers: [],
  receiverLoading: false,
  dissolveEligibility: 'idle',
})

interface Page {
  online: () => boolean
  /** A recording is under way: it belongs to the space as it is. */
  recording: () => boolean
  /** Gives the key of the picture. */
  uploadAvatar: (path: string) => Promise<string>
  /** The team as it is after a change. */
  updated: (model: TeamSettingsModel) => void
  /** Other pages show the team, too. */
  changed: () => void
}

const noFailure = { error: '', words: '' } as const

/** Changes the current team, gives it away or ends it. */
export function createTeamSettingsController(state: TeamSettingsState, page: Page) {
  const { online, recording, uploadAvatar, updated, changed } = page
  const lives = latestRun()
  let isAlive = lives.start()
  let isCommitting = false
  /** The last change, when no clear answer came: it may have taken place. */
  let unsettled: { request: string; before: TeamSettingsModel } | undefined

  async function receivers() {
    if (state.receiverLoading || state.busy) return
    Object.assign(state, { receiverLoading: true, receivers: [], ...noFailure })
    await asOwner(
      async (ask, team) => ({ receivers: await loadReceivers(ask, team), receiverLoading: false }),
      { receiverLoading: false },
    )
  }

  /** Before the user is asked to end the team. */
  async function checkDissolve() {
    if (state.busy || state.dissolveEligibility === 'checking') return
    Object.assign(state, { dissolveEligibility: 'checking', ...noFailure })
    await asOwner(async () => ({ dissolveEligibility: 'allowed' }), {
      dissolveEligibility: 'failed',
    })
  }

  /** Puts into the state what only the owner gets to know. */
  async function asOwner(
    look: (ask: AskTeam, team: TeamSettingsModel) => Promise<Partial<TeamSettingsState>>,
    otherwise: Partial<TeamSettingsState>,
  ) {
    const isHere = isAlive
    const ask = teamRequests({ online, isWanted: isHere })
    try {
      const team = await readSettings(ask)
      updated(team)
      if (!team.isOwner) throw new SpaceError('forbidden')
      Object.assign(state, await look(ask, team))
    } catch (failure) {
      if (!isHere()) return
      Object.assign(state, otherwise)
      noteFailure(failure, 'failed')
    }
  }

  /** Null: the state tells why, or the user knows. What was confirmed is sent though the page closes. */
  async function submit(request: SettingsRequest): Promise<SettingsResult | null> {
    const isChecking = state.dissolveEligibility === 'checking'
    if (state.busy || state.receiverLoading || isChecking) return null
    const isHere = isAlive
    const owner = spaceIdentity()
    Object.assign(state, { busy: true, ...noFailure })
    try {
      return await change(request)
    } catch (failure) {
      if (owner === spaceIdentity()) noteFailure(failure, 'changeFailed')
      return null
    } finally {
      if (isHere()) state.busy = false
    }
  }

  async function change(request: SettingsRequest): Promise<SettingsResult | null> {
    if (recording()) throw new SpaceError('recording')
    checkTyped(request)
    const asker = captureAsker()
    const key = JSON.stringify(request)
    if (unsettled?.request === key) {
      const { before } = unsettled
      const found = await findSettings(request, before)
      if (!asker.isCurrent()) return null
      if (!found) throw new SpaceError('unclear')
      unsettled = undefined
      if (found.code === 200) return commit(request, before, asker)
    }

    const ask = teamRequests({ online })
    let before: TeamSettingsModel | undefined
    const { action } = request
    const answer = await sendInSpace(
      action === 'transfer' || action === 'dissolve' ? action : 'settings',
      async () => {
        before = await readSettings(ask)
        // Somebody else may have changed the team: its ID is what the user has to type.
        updated(before)
        return sendSettings(request, before, ask, uploadAvatar)
      },
      {
        name: 'team:settings',
        find: async () => (before ? findSettings(request, before) : notWritten),
      },
    )
    if (!answer || !before) return null
    unsettled = isUnclear(answer) ? { request: key, before } : undefined
    if (unsettled) throw new SpaceError('unclear')
    if (answer.code !== 200) {
      throw new SpaceError(answer.code === 401 ? 'login' : 'failed', refusalWords(answer))
    }
    return commit(request, before, asker)
  }

  /** The service has done it: now the phone follows. */
  async function commit(
    request: SettingsRequest,
    before: TeamSettingsModel,
    asker: Asker,
  ): Promise<SettingsResult | null> {
    if (isAsWanted(request, before)) return 'saved'
    if (request.action === 'dissolve') {
      leave(asker)
      return 'dissolved'
    }
    try {
      const isOther = request.action === 'id' || request.action === 'transfer'
      const model = await (isOther
        ? enterAgain(request, before, asker)
        : readAgain(request, before))
      updated(model)
      changed()
      return 'saved'
    } catch (failure) {
      if (spaceFailureOf(failure) === 'stale') return null
      leave(asker)
      return 'reconnect'
    }
  }

  /** With another ID or another role, the user needs another token. */
  async function enterAgain(request: SettingsRequest, before: TeamSettingsModel, asker: Asker) {
    const teamId = request.action === 'id' ? request.value.trim() : before.publicId
    if (teamId !== before.publicId) changeTeamId(before.publicId, teamId)
    const pass = await requestTeamPass(asker, teamId)
    const model = parseTeamSettings(await answerFor(asker, fetchCurrentTeam(pass.token)))
    enterTeam(asker, pass, { ...model, id: model.publicId })
    return model
  }

  async function readAgain(request: SettingsRequest, before: TeamSettingsModel) {
    const ask = teamRequests({ online })
    const model = await readSettings(ask).catch((failure) => {
      if (spaceFailureOf(failure) === 'stale') throw failure
      return request.action === 'name' ? { ...before, name: request.value.trim() } : before
    })
    const { name: teamName, avatar, role } = model
    Object.assign(teamSession, { teamName, avatar, role, revision: teamSession.revision + 1 })
    return model
  }

  /** To the personal space: the user can't work in the team any more, or has to enter it anew. */
  function leave(asker: Asker) {
    isCommitting = true
    enterPersonalSpace(asker)
    changed()
    isCommitting = false
    void loadTeams()
  }

  function noteFailure(failure: unknown, other: SettingsError) {
    const kind = spaceFailureOf(failure)
    if (kind === 'stale') return
    state.error = settingsErrors[kind] ?? other
    if (failure instanceof SpaceError) state.words = failure.detail
  }

  /** The page has closed, or shows another space. */
  function reset() {
    isAlive = lives.start()
    Object.assign(state, freshTeamSettings())
  }

  /** `committing`: the space changes because of what the user has done here. */
  return { receivers, checkDissolve, submit, reset, committing: () => isCommitting }
}

const settingsErrors: Partial<Record<SpaceFailure, SettingsError>> = {
  login: 'login',
  offline: 'offline',
  forbidden: 'forbidden',
  recording: 'recording',
  name: 'invalidName',
  avatar: 'avatarFailed',
  avatarFormat: 'avatarFormat',
  invalidId: 'invalidId',
  idLocked: 'idLocked',
  invalidConfirmation: 'invalidConfirmation',
  noReceiver: 'noReceiver',
  unclear: 'unclear',
}
