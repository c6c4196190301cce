import { isConnected } from '@/platform/plugins/ts-networkInfo'
import { spaceIdentity } from '@/store/spaceIdentity'
import { isUnclear, refusalWords } from '../failureText'
import type { ApiResponse } from '../request'
import { noteWrite } from '../runningWrites'
import { authorizeTeamAction, explainTeamDenial, reportTeamAccessError } from './teamAccess'
import type { TeamOperation } from './teamAccessTexts'
import { WorkspaceAccessError } from './workspaceContext'

export interface SpaceWrite {
  /**
   * What is written, such as "todo:12". Writes to one thing keep their order; loads of the same content
   * ("todo") wait for them. What is new is named by all that it holds: "todo:new:Call Mei:2026-05-04".
   */
  name: string
  /** Makes something: asked for again while it is being made, or soon after a lost answer, it is one. */
  isNew?: boolean
  /**
   * Looks up what became of it when no clear answer came: the lost answer with its data, a 400 if
   * nothing arrived, null if that can't be read.
   */
  find?: () => Promise<ApiResponse | null>
  /** For what the phone keeps beside it: the service has taken it, wherever the user is by now. */
  taken?: (data: unknown) => void
}

/** Who may write where. Stores that are given `authorize` and `denied` hand on their own. */
export interface WriteGuard {
  /** What was begun under one identity isn't sent under another. */
  identity: () => unknown
  online: () => boolean
  /** Whether the space lets the user do it. If not, they have been told. */
  authorize: (operation: TeamOperation) => Promise<boolean>
  /** After the service has refused it: whether the user has been told why. */
  denied: (operation: TeamOperation) => Promise<boolean>
}

const thisSpace: WriteGuard = {
  identity: spaceIdentity,
  online: isConnected,
  authorize: authorizeTeamAction,
  denied: explainTeamDenial,
}

/**
 * Null: the user has changed their mind about it, or knows why it wasn't sent. Whoever waits for something
 * else before it is sent asks `isHere` again: by then, the user may be in another space.
 */
type Send = (isHere: () => boolean) => Promise<ApiResponse | null>

/** The last write to each thing that is under way. */
const underway = new Map<string, Promise<ApiResponse | null>>()
/** What may have been made although no answer came, with how to find out. */
const unsettled = new Map<string, { find: NonNullable<SpaceWrite['find']>; sentAt: number }>()
/** In ms. Who asks for the same later than this wants another one. */
const longestRetry = 600_000

/**
 * Every write to the current space goes out from here: if the space lets the user do it, once, and also
 * when the page that asked for it has closed meanwhile. Null: the user has gone to another space, or
 * knows why nothing was written. All else is for the caller to tell; `writeFailure` has the words.
 */
export function sendInSpace(
  operation: TeamOperation,
  send: Send,
  write?: SpaceWrite,
  guard = thisSpace,
): Promise<ApiResponse | null> {
  const owner = guard.identity()
  const isHere = () => owner === guard.identity()
  const key = `${owner} ${write?.name}`
  const earlier = write && underway.get(key)
  if (earlier && write.isNew) return earlier

  const run = async () => {
    // However that ends, its own caller hears of it.
    await Promise.allSettled([earlier])
    if (!isHere() || !(await mayWrite(operation, guard)) || !isHere()) return null
    const answer = await (write?.isNew
      ? make(key, send, write, isHere)
      : settle(send, write, isHere))
    if (answer?.code === 200) write?.taken?.(answer.data)
    if (!answer || !isHere()) return null
    const isExplained = answer.code === 403 && (await guard.denied(operation))
    return isExplained || !isHere() ? null : answer
  }
  const running = run()
  if (!write) return running
  noteWrite(write.name, running)
  underway.set(key, running)
  const forget = () => {
    if (underway.get(key) === running) underway.delete(key)
  }
  running.then(forget, forget)
  return running
}

async function mayWrite(operation: TeamOperation, guard: WriteGuard): Promise<boolean> {
  if (guard.online()) return guard.authorize(operation)
  reportTeamAccessError(new WorkspaceAccessError('offline'))
  return false
}

/** The answer, or what a look at the service tells in its place. Another space can't tell. */
async function settle(
  send: Send,
  { find }: Partial<SpaceWrite> = {},
  isHere: () => boolean,
): Promise<ApiResponse | null> {
  const answer = await send(isHere)
  if (!find || !answer || !isUnclear(answer) || !isHere()) return answer
  const found = await find()
  if (!found || isUnclear(found) || !isHere()) return answer
  // The service may have said why it wrote nothing.
  return { ...found, message: found.message || refusalWords(answer) }
}

/** What may be there already is looked for first, so that it isn't made twice. */
async function make(key: string, send: Send, write: SpaceWrite, isHere: () => boolean) {
  const earlier = unsettled.get(key)
  if (earlier && performance.now() - earlier.sentAt < longestRetry) {
    const found = (await earlier.find()) ?? noAnswer
    if (!isHere()) return null
    if (isUnclear(found) || found.code === 200) {
      if (found.code === 200) unsettled.delete(key)
      return found
    }
  }
  unsettled.delete(key)
  const { find } = write
  const sentAt = performance.now()
  const sendNoted: Send = async () => {
    const answer = await send(isHere)
    // What isn't there when it is looked up may still arrive.
    if (find && answer && isUnclear(answer)) unsettled.set(key, { find, sentAt })
    return answer
  }
  const answer = await settle(sendNoted, write, isHere)
  if (answer?.code === 200) unsettled.delete(key)
  return answer
}

const noAnswer: ApiResponse = { code: -1, message: '', data: null }

/** Of the deletion of one thing: what somebody else has deleted before is as gone as the user wants it. */
export async function asDeletion(answer: Promise<ApiResponse>): Promise<ApiResponse> {
  const { code, ...rest } = await answer
  return { ...rest, code: code === 404 ? 200 : code }
}
