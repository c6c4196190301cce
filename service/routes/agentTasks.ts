/*
 * Takes questions for the assistant and tells how the answers come along: as a task, a page of
 * tasks, a stream of events, a step or a source. A question is checked first, then gets a
 * conversation and becomes a stored task; workOn carries it on in the background, so the reply has
 * ids and no answer yet. The routes for one task find it through findAgentTask and answer notFound
 * without it.
 */
import { isLocale } from '../../src/texts.ts'
import { resolveSource } from '../agent/citations.ts'
import { findAgentTask } from '../agent/findAgentTask.ts'
import { follow, workOn } from '../agent/follow.ts'
import { questionId } from '../agent/messageItems.ts'
import { withChangesNoticed } from '../agent/reply.ts'
import { stepItem, taskItem } from '../agent/taskItems.ts'
import { api, type ApiRequest } from '../api.ts'
import {
  agentConversations,
  conversationOfSession,
  findConversation,
  startConversation,
  type AgentConversation,
} from '../data/agentConversations.ts'
import { findFile } from '../data/agentFiles.ts'
import { progressAt, stopTask } from '../data/agentProgress.ts'
import { agentTasks, newTask, tasksOf, worksOf, type TaskResource } from '../data/agentTasks.ts'
import { recordName } from '../data/recordAnswers.ts'
import { findSession } from '../data/recordingSessions.ts'
import { findRecord } from '../data/records.ts'
import type { Asker } from '../data/tokens.ts'
import { eventStream } from '../eventStream.ts'
import { objectList, readObject, texts, type JsonObject } from '../json.ts'
import { localeOf } from '../locale.ts'
import { pageOf } from '../paging.ts'
import { refusals } from '../refusals.ts'
import type { World } from '../world.ts'

const longestQuestion = 4000
const longestTitle = 40

api.post('/api/agent/tasks', ({ world, asker, body, incoming }) => {
  const { input_text, model_code } = texts(body, 'input_text', 'model_code')
  const question = input_text.trim()
  const resources = readResources(world, asker, body)
  if (!resources) return refusals.notFound
  // An empty question is allowed as long as at least one resource comes with it. Length is counted
  // after trimming, in UTF-16 units.
  if (question.length > longestQuestion || (!question && resources.length === 0)) {
    return refusals.invalid
  }
  // Spreads into code points before cutting, so an emoji at the fortieth place isn't split in two.
  // Without a question the title of the first resource serves.
  const title = [...(question || (resources[0]?.title ?? ''))].slice(0, longestTitle).join('')
  // Comes after the checks because it may start a conversation, which a refused question would
  // otherwise leave behind.
  const conversation = conversationFor(world, asker, body, title)
  if (!conversation) return refusals.notFound

  const options = readObject(body, 'options') ?? {}
  const { locale, thinking_strength } = texts(options, 'locale', 'thinking_strength')
  // A locale in the options that isn't known gives way to that of the request.
  const task = newTask({
    conversation: conversation.id,
    question,
    resources,
    locale: isLocale(locale) ? locale : localeOf(incoming),
    isDeep: thinking_strength === 'deep',
    searchesWeb: options.web_search_enabled === true,
    model: model_code,
  })
  agentTasks(world).put(task)
  // A conversation keeps the title it has; the question gives one just when there is none yet.
  // askedAt moves on with each new task.
  agentConversations(world).put({
    ...conversation,
    title: conversation.title || title,
    askedAt: task.startedAt,
  })
  // Not awaited: the app gets the ids at once and follows the work through the other routes.
  void workOn(world, task)
  return {
    task_id: task.id,
    conversation_id: conversation.id,
    message_id: questionId(task),
  }
})

/** While people record, the first question begins the conversation. */
function conversationFor(world: World, asker: Asker, body: JsonObject, title: string) {
  const { conversation_id, recording_session_id: session } = texts(
    body,
    'conversation_id',
    'recording_session_id',
  )
  if (!session) return findConversation(world, asker, conversation_id)
  if (!findSession(world, asker, session)) return undefined
  return (
    conversationOfSession(world, asker, session) ??
    startConversation(world, asker, { session }, title)
  )
}

/** Undefined when one of them is gone, or isn't theirs. */
function readResources(world: World, asker: Asker, body: JsonObject): TaskResource[] | undefined {
  const given = objectList(body, 'resources')
  // An entry that can't be found drops out here, and the comparison of lengths at the end betrays
  // it: of 3 given, 2 known means undefined. No entries at all give an empty list, which is valid.
  const known = given.flatMap((entry): TaskResource[] => {
    const { resource_type, resource_public_ref, resource_ref } = texts(
      entry,
      'resource_type',
      'resource_public_ref',
      'resource_ref',
    )
    if (resource_type === 'audio') {
      const record = findRecord(world, asker.space, resource_public_ref)
      const isPrimary = entry.is_primary === true
      return record ? [{ kind: 'audio', id: record.id, title: recordName(record), isPrimary }] : []
    }
    const file = findFile(world, asker, resource_ref)
    return file ? [{ kind: file.kind, id: file.id, title: file.name, isPrimary: false }] : []
  })
  return known.length === given.length ? known : undefined
}

api.get('/api/agent/tasks', (request) => {
  const { world, asker, query } = request
  const conversation = findConversation(world, asker, query.conversation_id ?? '')
  return conversation ? tasksPage(request, conversation) : refusals.notFound
})

/** The latest ones first. */
async function tasksPage(request: ApiRequest<string, Asker>, conversation: AgentConversation) {
  const page = pageOf(tasksOf(request.world, conversation.id).toReversed(), request.query)
  const list = await Promise.all(page.list.map((task) => taskItem(request, conversation, task)))
  return { ...page, list }
}

api.get('/api/agent/tasks/:id', (request) => {
  const found = findAgentTask(request)
  if (!found) return refusals.notFound
  void workOn(request.world, found.task)
  return withChangesNoticed(request.world, found).then((task) =>
    taskItem(request, found.conversation, task),
  )
})

/** An app that lost the connection names the last event that it had. */
api.get('/api/agent/tasks/:id/events/stream', (request) => {
  const found = findAgentTask(request)
  if (!found) return refusals.notFound
  const { last_event_id: last = '' } = request.query
  // Anything but 1 to 9 digits counts as 0, that is, from the beginning.
  const after = /^\d{1,9}$/.test(last) ? Number(last) : 0
  return eventStream(request.world, follow(request, found.conversation, found.task.id, after))
})

api.get('/api/agent/tasks/:id/steps/:step', (request) => {
  const found = findAgentTask(request)
  // The first group is greedy, so the number is what follows the last hyphen: 'a-b-3' gives the id
  // a-b and step 3, which is index 2. A step id that names another task is refused.
  const [, id, number] = /^(.+)-(\d+)$/.exec(request.params.step) ?? []
  if (!found || found.task.id !== id) return refusals.notFound
  const { task } = found
  return stepItem(task, Number(number) - 1, progressAt(task), true) ?? refusals.notFound
})

api.get('/api/agent/tasks/:id/citations/:citation', (request) => {
  const found = findAgentTask(request)
  // c2 means the second source, counted through the works of the task one after the other. A
  // malformed name gives NaN, and c0 the index -1; both find nothing and end in notFound.
  const number = Number(/^c(\d+)$/.exec(request.params.citation)?.[1])
  const sources = found && worksOf(found.task).flatMap((work) => work.sources)
  const source = sources?.[number - 1]
  return found && source ? resolveSource(request, found.conversation, source) : refusals.notFound
})

api.post('/api/agent/tasks/:id/cancel', (request) => {
  const found = findAgentTask(request)
  if (!found) return refusals.notFound
  stopTask(request.world, found.task)
})

api.put('/api/agent/tasks/:id/feedback', (request) => {
  const found = findAgentTask(request)
  if (!found) return refusals.notFound
  const { feedback } = request.body
  // Compared strictly, so the text '1' is refused.
  if (feedback !== 1 && feedback !== -1 && feedback !== 0) return refusals.invalid
  agentTasks(request.world).put({ ...found.task, feedback })
})
