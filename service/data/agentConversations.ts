import { table, type World } from '../world.ts'
import { accounts, onAccountEnd } from './accounts.ts'
import { isAnswered } from './agentProgress.ts'
import { agentTasks, tasksOf } from './agentTasks.ts'
import { findRecord, newNumber, onRecordEnd, records, type AudioRecord } from './records.ts'
import { inPieces, onSpaceEnd } from './spaces.ts'
import type { Asker } from './tokens.ts'

/** What somebody and the assistant wrote to each other. Nobody else sees it, also in a team. */
export interface AgentConversation {
  /** "cnv_" and a number. */
  id: string
  account: string
  space: string
  /** The recording that it is about, or "". */
  record: string
  /** The recording session in which it was held, or "". Its recording may have arrived since. */
  session: string
  title: string
  createdAt: number
  /** 0 as long as nobody has asked anything. */
  askedAt: number
}

export const agentConversations = table<AgentConversation>('agentConversations')

/** What a conversation is about: nothing of it for one over the whole space. */
type Subject = Partial<Pick<AgentConversation, 'record' | 'session'>>

const minute = 60_000

/**
 * The latest ones first. Where a first question never arrived, there is nothing to see; but one that
 * has just begun is there at once.
 */
function conversationsOf(world: World, { account, space }: Asker) {
  const isShown = ({ askedAt, createdAt }: AgentConversation) =>
    askedAt > 0 || Math.abs(Date.now() - createdAt) < minute
  return agentConversations(world)
    .all()
    .filter((one) => one.account === account.id && one.space === space && isShown(one))
    .toReversed()
    .toSorted((one, other) => latestTime(other) - latestTime(one))
}

export function latestTime({ askedAt, createdAt }: AgentConversation) {
  return Math.max(askedAt, createdAt)
}

/** Those over the whole space. */
export function globalConversations(world: World, asker: Asker) {
  return conversationsOf(world, asker).filter(({ record, session }) => !record && !session)
}

/** With those that were held while it was recorded. */
export function conversationsAbout(world: World, asker: Asker, record: AudioRecord) {
  return conversationsOf(world, asker).filter((one) => isAbout(one, record))
}

function isAbout({ record, session }: AgentConversation, about: AudioRecord) {
  return record === about.id || (session !== '' && session === about.session)
}

/** How many questions and answers there are of somebody about a recording. */
export function messagesAbout(world: World, record: AudioRecord, account: string) {
  const all = agentConversations(world).all()
  const own = all.filter((one) => one.account === account && isAbout(one, record))
  const tasks = own.flatMap(({ id }) => tasksOf(world, id))
  return tasks.length + tasks.filter(isAnswered).length
}

export function conversationOfSession(world: World, asker: Asker, session: string) {
  return conversationsOf(world, asker).find((one) => one.session === session)
}

/** Whoever holds it, where they hold it. */
export function askerOf(world: World, { account: id, space }: AgentConversation) {
  const account = accounts(world).get(id)
  return account && { account, space }
}

/** Not while its recording is in the bin of the team. */
export function findConversation(world: World, { account, space }: Asker, id: string) {
  const conversation = agentConversations(world).get(id)
  const isOwn = conversation?.account === account.id && conversation.space === space
  const isOpen = !conversation?.record || findRecord(world, space, conversation.record)
  return isOwn && isOpen ? conversation : undefined
}

export function startConversation(
  world: World,
  { account, space }: Asker,
  { record = '', session = '' }: Subject,
  title: string,
): AgentConversation {
  const conversation = {
    id: `cnv_${newNumber()}`,
    account: account.id,
    space,
    record,
    session,
    title,
    createdAt: Date.now(),
    askedAt: 0,
  }
  agentConversations(world).put(conversation)
  return conversation
}

export function removeConversations(world: World, some: Pick<AgentConversation, 'id'>[]) {
  const ended = new Set(some.map(({ id }) => id))
  agentTasks(world).removeWhere(({ conversation }) => ended.has(conversation))
  for (const id of ended) agentConversations(world).remove(id)
}

onRecordEnd((world, ended) => {
  const sessions = new Set([...ended].map((id) => records(world).get(id)?.session).filter(Boolean))
  const isOver = ({ record, session }: AgentConversation) =>
    ended.has(record) || sessions.has(session)
  removeConversations(world, agentConversations(world).all().filter(isOver))
})

onSpaceEnd((world, ended) => {
  const some = agentConversations(world)
    .all()
    .filter(({ space }) => space === ended)
  return inPieces(some, (piece) => removeConversations(world, piece))
})

onAccountEnd((world, { id }) => {
  const isOwn = ({ account }: AgentConversation) => account === id
  removeConversations(world, agentConversations(world).all().filter(isOwn))
})
