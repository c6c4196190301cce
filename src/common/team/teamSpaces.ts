import { reactive } from 'vue'
import { forgetOtherDocuments } from '@/store/agent/documentCache'
import { isRecordingInactive, isRecordingUnderWay } from '@/store/recording/recordingState'
import { loginIdentity } from '@/store/spaceIdentity'
import { accountRevision, userInfo } from '@/store/userInfo'
import {
  beginWorkspaceBoot,
  forgetOtherTeamLists,
  hasChosenPersonalSpace,
  isTeamTokenSpent,
  loadWorkspaceChoice,
  postponeWorkspaceBoot,
  resetTeamSession,
  saveWorkspaceChoice,
  teamSession,
  workspaceBoot,
} from '@/store/workspaceSession'
import { latestRun } from '../latestRun'
import { enterPersonalSpace } from './personalSpace'
import { captureAsker, requireAsker, SpaceError, spaceFailureOf, type Asker } from './spaceError'
import { showSpaceError } from './spaceErrorMessage'
import { addTeam } from './teamCreation'
import { enterTeam, renewTeamToken, requestTeamPass } from './teamEntry'
import { pendingTeamJoin } from './teamJoin'
import { fetchAllTeams, lastUsedFirst } from './teamList'
import type { TeamSummary } from './teamSummary'

export interface TeamSpaces {
  /** Of the account, the one that was used last in front. */
  teams: readonly TeamSummary[]
  loading: boolean
  /** The list has been loaded, or a team made. */
  ready: boolean
  /** Why the list did not load, or why the last space can't be entered. */
  error: '' | 'login' | 'offline' | 'forbidden' | 'failed'
  /** The user waits for a team that is being entered or made. */
  busy: boolean
  /** A new one is being made: until the service has answered, nobody asks for it once more. */
  making: boolean
}

const nothingKnown: TeamSpaces = {
  teams: [],
  loading: false,
  ready: false,
  error: '',
  busy: false,
  making: false,
}

/** The spaces that the account can work in. */
export const teamSpaces = reactive<TeamSpaces>({ ...nothingKnown })

const entries = latestRun()
const loads = latestRun()
/** Whose teams the record holds. */
let listOwner = ''
let runningLoad: Promise<void> | undefined
let runningStart: Promise<void> | undefined

/** Made, but not entered yet: the next try only enters it. */
let createdTeam: TeamSummary | undefined

/** Another account, or none: nothing that was known or is under way counts any more. */
export function resetTeamSpaces() {
  entries.cancel()
  loads.cancel()
  runningLoad = runningStart = createdTeam = undefined
  Object.assign(teamSpaces, nothingKnown)
  resetTeamSession()
}

/** Never rejects: the record tells how it went. */
export function loadTeams(): Promise<void> {
  runningLoad ??= readTeams()
  return runningLoad
}

async function readTeams() {
  const isLatest = loads.start()
  const { account } = captureAsker()
  if (account !== listOwner) Object.assign(teamSpaces, { teams: [], ready: false })
  listOwner = account
  Object.assign(teamSpaces, { loading: true, error: '' })
  try {
    // Offline it fails at once, which must not come before `runningLoad` is there to be ended.
    await Promise.resolve()
    const teams = await fetchAllTeams(requireAsker())
    if (isLatest()) {
      Object.assign(teamSpaces, { teams, ready: true })
      const current = teams.find(({ id }) => id === teamSession.teamId)
      if (current) Object.assign(teamSession, { teamName: current.name, avatar: current.avatar })
      const open = teams.filter(({ active }) => active).map(({ id }) => id)
      forgetOtherTeamLists(account, open)
      forgetOtherDocuments(account, ['', ...open])
    }
  } catch (reason) {
    if (isLatest()) noteFailure(reason)
  }
  if (isLatest()) endLoad()
}

function endLoad() {
  loads.cancel()
  runningLoad = undefined
  teamSpaces.loading = false
}

function noteFailure(reason: unknown) {
  const kind = spaceFailureOf(reason)
  if (kind === 'stale') return
  const isTold = kind === 'login' || kind === 'offline' || kind === 'forbidden'
  teamSpaces.error = isTold ? kind : 'failed'
}

/**
 * Goes to a team, or with "" to the personal space. Rejects with a `SpaceError`. The current team is
 * entered again, too: its token may have ended.
 */
export async function selectSpace(teamId: string) {
  if (!teamId) {
    selectPersonalSpace()
    return
  }
  const isRenewal = teamId === teamSession.teamId && isTeamTokenSpent()
  refuseWhileOccupied(isRenewal)
  await whileBusy(async (isWanted) => {
    const asker = askerWhile(isWanted)
    const team = teamSpaces.teams.find(({ id }) => id === teamId)
    if (!team && !isRenewal) throw new SpaceError('failed')
    try {
      // A recording belongs to the space as it was entered, and must go on.
      if (isRecordingInactive()) await enter(asker, teamId, team)
      else await renewTeamToken(asker)
    } catch (reason) {
      // The list may be old, so only the service's refusal counts.
      const isDisabled = spaceFailureOf(reason) === 'forbidden' && team?.active === false
      throw isDisabled ? new SpaceError('disabled') : reason
    }
  })
}

/** For who was refused something although their login is good: the team's token may have ended. */
export async function enterTeamAgain() {
  if (isTeamTokenSpent()) await selectSpace(teamSession.teamId).catch(showSpaceError)
}

/** Waits for nothing, and gives up what is under way: everybody always has a place to record. */
function selectPersonalSpace() {
  if (!isRecordingInactive()) throw new SpaceError('recording')
  const asker = captureAsker()
  if (!asker.account || !asker.loginToken) throw new SpaceError('login')
  giveUpEntry()
  enterPersonalSpace(asker)
  spaceChanged()
}

/** The user no longer waits for a team: a late answer takes them nowhere. One that is being made is made. */
export function giveUpEntry() {
  entries.cancel()
  teamSpaces.busy = false
}

/** Who leaves the choice after signing in open works in the personal space. */
export function defaultToPersonal() {
  const { account, loginToken, server } = captureAsker()
  const { mode, status } = workspaceBoot
  const isOwnBoot = workspaceBoot.account === account && workspaceBoot.token === loginToken
  if (!account || !loginToken || !isOwnBoot || mode !== 'choose' || status !== 'choose') return
  if (teamSpaces.busy || teamSpaces.loading) return
  settlePersonal(account, server)
  spaceChanged()
}

/**
 * Makes a team and enters it, unless the user has given that up by then. Rejects with a `SpaceError`.
 * After "createdSwitchFailed", the next call only enters the team.
 */
export function createTeam(name: string, avatarPath: string): Promise<TeamSummary> {
  refuseWhileOccupied()
  if (teamSpaces.making) throw new SpaceError('busy')
  return whileBusy(async (isWanted) => {
    const login = loginIdentity()
    const owner: Asker = { ...requireAsker(), isCurrent: () => login === loginIdentity() }
    const team = (createdTeam ??= await make(owner, name, avatarPath))
    const others = teamSpaces.teams.filter(({ id }) => id !== team.id)
    Object.assign(teamSpaces, { teams: [...others, team], ready: true, error: '' })
    try {
      if (isWanted()) await enter(askerWhile(isWanted), team.id, team)
    } catch (reason) {
      if (spaceFailureOf(reason) !== 'stale') throw new SpaceError('createdSwitchFailed')
    }
    if (!owner.isCurrent()) throw new SpaceError('stale')
    if (teamSession.teamId !== team.id) keepUnentered()
    return team
  })
}

async function make(owner: Asker, name: string, avatarPath: string) {
  teamSpaces.making = true
  try {
    return await addTeam(owner, name, avatarPath)
  } finally {
    if (owner.isCurrent()) teamSpaces.making = false
  }
}

/** A list that was asked for before may come without the new team. */
function keepUnentered() {
  createdTeam = undefined
  endLoad()
  void loadTeams()
}

function refuseWhileOccupied(isRenewal = false) {
  if (teamSpaces.busy) throw new SpaceError('busy')
  if (!isRecordingInactive() && !isRenewal) throw new SpaceError('recording')
}

/** Nobody is asked for a space that the user has given up meanwhile. */
function askerWhile(isWanted: () => boolean, asker = requireAsker()): Asker {
  return { ...asker, isCurrent: () => isWanted() && asker.isCurrent() }
}

async function whileBusy<Result>(
  work: (isWanted: () => boolean) => Promise<Result>,
): Promise<Result> {
  const isLatest = entries.start()
  teamSpaces.busy = true
  try {
    return await work(isLatest)
  } finally {
    if (isLatest()) teamSpaces.busy = false
  }
}

async function enter(asker: Asker, teamId: string, known?: TeamSummary) {
  const pass = await requestTeamPass(asker, teamId)
  const team = pass.team ?? known
  if (!team) throw new SpaceError('failed')
  enterTeam(asker, pass, team)
  const teams = teamSpaces.teams.map((one) => ({ ...one, isLastUsed: one.id === team.id }))
  teamSpaces.teams = lastUsedFirst(teams)
  spaceChanged()
}

/** A list that is still loading was asked for in the space before: the next look loads it anew. */
function spaceChanged() {
  createdTeam = undefined
  endLoad()
  accountRevision.value++
}

function settlePersonal(account: string, server: string) {
  resetTeamSession()
  saveWorkspaceChoice(account, server, '')
  workspaceBoot.status = 'ready'
}

/**
 * Finds out where the account works: in the space of the last run, or, after a login, where the user
 * wants to. Never rejects: `workspaceBoot` tells how it went.
 */
export function chooseFirstSpace(): Promise<void> {
  // An invitation that waits for its answer decides it.
  if (pendingTeamJoin.token) return Promise.resolve()
  if (isSpaceDue()) workspaceBoot.status = 'loading'
  runningStart ??= settleFirstSpace().finally(() => (runningStart = undefined))
  return runningStart
}

/** The recording that kept the user in the personal space is over: now they go on to their team. */
export function isSpaceDue(): boolean {
  return workspaceBoot.status === 'postponed' && !isRecordingUnderWay()
}

async function settleFirstSpace() {
  const account = userInfo.isLogin ? userInfo.user_id : ''
  beginWorkspaceBoot(account)
  if (workspaceBoot.status === 'ready') return
  if (isRecordingUnderWay()) {
    postponeWorkspaceBoot(account)
    return
  }
  const asker = captureAsker()
  const { server } = asker
  const isRestoring = workspaceBoot.mode === 'restore'
  if (isRestoring && hasChosenPersonalSpace(account, server)) {
    workspaceBoot.status = 'ready'
    return
  }
  workspaceBoot.status = 'loading'
  await loadTeams()
  // Who has chosen a space meanwhile stays there.
  const isOpen = workspaceBoot.status === 'loading' && !pendingTeamJoin.token
  if (!asker.isCurrent() || !isOpen) return
  if (teamSpaces.error) workspaceBoot.status = 'failed'
  else if (isRestoring) await restoreSpace(asker, loadWorkspaceChoice(account, server))
  else if (teamSpaces.teams.some(({ active }) => active)) workspaceBoot.status = 'choose'
  else settlePersonal(account, server)
}

async function restoreSpace(asker: Asker, teamId: string) {
  const team = teamSpaces.teams.find(({ id, active }) => id === teamId && active)
  if (!team) {
    workspaceBoot.status = teamId ? 'choose' : 'ready'
    return
  }
  const isWanted = () =>
    asker.isCurrent() && !pendingTeamJoin.token && workspaceBoot.status === 'loading'
  try {
    await whileBusy((isLatest) =>
      enter({ ...asker, isCurrent: () => isLatest() && isWanted() }, teamId, team),
    )
  } catch (reason) {
    if (!isWanted() || spaceFailureOf(reason) === 'stale') return
    noteFailure(reason)
    workspaceBoot.status = 'failed'
  }
}
