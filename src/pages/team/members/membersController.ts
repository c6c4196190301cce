import type { LoadError } from '@/common/contentLoad'
import { writeFailure } from '@/common/failureText'
import { currentLocale } from '@/common/i18n'
import { latestRun } from '@/common/latestRun'
import { readPages } from '@/common/readPages'
import type { ApiResponse } from '@/common/request'
import { loadActiveMembers } from '@/common/team/activeMembers'
import { sendInSpace } from '@/common/team/spaceWork'
import { SpaceError } from '@/common/team/spaceError'
import type { TeamOperation } from '@/common/team/teamAccessTexts'
import { fetchCurrentTeam, fetchTeamMembers, requestMemberAction } from '@/common/team/teamApi'
import {
  memberActionRules,
  memberPageSize,
  parseTeamMemberContext,
  parseTeamMemberPage,
  type TeamMember,
  type TeamMemberContext,
} from '@/common/team/teamMembers'
import { createTeamLoad } from '@/common/team/teamLoad'
import { teamRequests, type AskTeam } from '@/common/team/teamRequests'
import { spaceIdentity } from '@/store/spaceIdentity'
import { effectiveAuthToken } from '@/store/workspaceSession'
import { selectTeamMembersTexts } from './membersTexts'

interface TeamMembersState {
  members: readonly TeamMember[]
  /** Null until it is known what the user may do. */
  context: TeamMemberContext | null
  /** The last one that is loaded. */
  page: number
  more: boolean
  loading: boolean
  /** A member is being changed. */
  busy: boolean
  /** Why the last load failed. */
  error: LoadError
}

export const freshTeamMembers = (): TeamMembersState => ({
  members: [],
  context: null,
  page: 0,
  more: false,
  loading: false,
  busy: false,
  error: '',
})

export type MemberActionRequest =
  | { action: 'role'; role: 'admin' | 'member' }
  | { action: 'status'; status: 'active' | 'disabled' }
  /** The receiver gets the files that the member has in the team. */
  | { action: 'remove'; receiverId: string }

export function operationOf(request: MemberActionRequest): TeamOperation {
  if (request.action === 'role') return 'role'
  if (request.action === 'remove') return 'removeMember'
  return request.status === 'active' ? 'enableMember' : 'disableMember'
}

/** Loads the members of the current team and changes them. */
export function createTeamMembersController(
  state: TeamMembersState,
  online: () => boolean,
  account = () => '',
) {
  const lives = latestRun(spaceIdentity)
  let isAlive = lives.start()
  const list = createTeamLoad(state, { contents: ['member'], online, read, failed })

  /** The list anew, or its next page. Never rejects: the state tells how it went. */
  async function load(next = false) {
    const isPossible = !next || (state.more && state.context)
    if (state.loading || (!state.busy && isPossible)) await list.load(next)
  }

  /** Anew, it has as many pages as before: nobody loses their place. */
  async function read(ask: AskTeam, next: boolean): Promise<Partial<TeamMembersState>> {
    const context = (next && state.context) || parseTeamMemberContext(await ask(fetchCurrentTeam))
    const { total } = context
    const reach = { wanted: state.page + Number(next), known: next ? state.page : 0, total }
    const found = await readPages((page) => readPage(ask, page, context.currentId), reach)
    const known = found.isAnew ? [] : state.members
    const members = new Map(
      [...known, ...found.pages.flatMap((page) => page.members)].map((one) => [one.publicId, one]),
    )
    return {
      members: [...members.values()],
      context: { ...context, total: found.total ?? context.total },
      page: found.nextPage - 1,
      more: found.more,
    }
  }

  function failed(error: LoadError, next: boolean) {
    const isKept = next && (error === 'offline' || error === 'failed')
    if (!isKept) Object.assign(state, { members: [], context: null, more: false })
  }

  const readPage = async (ask: AskTeam, page: number, currentId = '') =>
    parseTeamMemberPage(
      await ask((token) => fetchTeamMembers(token, page)),
      currentId,
      page,
      memberPageSize,
      account(),
    )

  /** Who can have the files of a member that is removed. Rejects with a `SpaceError`. */
  async function receivers(memberId: string): Promise<TeamMember[]> {
    const active = await loadActiveMembers(teamRequests({ online }))
    return active.filter(({ publicId }) => publicId !== memberId)
  }

  async function find(ask: AskTeam, memberId: string, currentId?: string) {
    for (let page = 1; ; page++) {
      const { members, more } = await readPage(ask, page, currentId)
      const member = members.find(({ publicId }) => publicId === memberId)
      if (member || !more) return member
    }
  }

  /**
   * Changes a member whom the user sees as `target`. Resolves with whether that is done and shown here;
   * false: the user knows why not, or has gone. Rejects with a `SpaceError` that is still to be told.
   */
  async function submit(target: TeamMember, request: MemberActionRequest): Promise<boolean> {
    if (state.busy) return false
    state.busy = true
    const isHere = isAlive
    let answer: ApiResponse | null
    let reloaded: Promise<void> | undefined
    try {
      await list.settled()
      answer = await sendInSpace(operationOf(request), () => change(target, request), {
        name: `member:${target.publicId}`,
        find: () => lookUp(target, request),
      })
    } finally {
      if (isHere()) {
        state.busy = false
        // Also after a refusal: somebody may have changed the member before.
        reloaded = load()
      }
    }
    if (!answer) return false
    if (answer.code !== 200) throw new SpaceError('failed', writeFailure(answer, ''))
    await reloaded
    return isHere()
  }

  /** Only if the member still is what the user has seen. */
  async function change(target: TeamMember, request: MemberActionRequest): Promise<ApiResponse> {
    const { publicId, role, status } = target
    const ask = teamRequests({ online })
    const context = parseTeamMemberContext(await ask(fetchCurrentTeam))
    const member = await find(ask, publicId, context.currentId)
    const texts = selectTeamMembersTexts(currentLocale())
    if (!member) throw new SpaceError('failed', texts.gone)
    if (!memberActionRules(context, member, request.action)) throw new SpaceError('forbidden')
    const isChanged =
      (request.action === 'role' && member.role !== role) ||
      (request.action === 'status' && member.status !== status)
    if (isChanged) throw new SpaceError('failed', texts.changed)
    if (!(await isReceived(publicId, request))) throw new SpaceError('failed')
    return requestMemberAction(effectiveAuthToken(), publicId, request.action, bodyOf(request))
  }

  async function isReceived(memberId: string, request: MemberActionRequest) {
    if (request.action !== 'remove') return true
    const possible = await receivers(memberId)
    return possible.some(({ publicId }) => publicId === request.receiverId)
  }

  /** After an unclear answer, the list decides: only then does a missing member count as removed. */
  async function lookUp({ publicId }: TeamMember, request: MemberActionRequest) {
    try {
      const member = await find(teamRequests({ online }), publicId)
      return { code: isDone(member, request) ? 200 : 400, message: '', data: null }
    } catch {
      return null
    }
  }

  /** The page has closed, or shows another space. What is confirmed is sent all the same. */
  function reset() {
    list.cancel()
    isAlive = lives.start()
    Object.assign(state, freshTeamMembers())
  }

  return { load, receivers, submit, reset }
}

function isDone(member: TeamMember | undefined, request: MemberActionRequest): boolean {
  if (request.action === 'remove') return !member
  if (request.action === 'role') return member?.role === request.role
  return member?.status === request.status
}

function bodyOf(request: MemberActionRequest) {
  if (request.action === 'role') return { role: request.role }
  if (request.action === 'status') return { status: request.status }
  return { receiver_user_id: request.receiverId }
}
