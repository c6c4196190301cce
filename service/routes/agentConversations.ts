/*
 * Lets the app list, start, rename and delete conversations with the assistant, and read their
 * messages, resources and artifacts. A conversation is looked up together with the asker, so one
 * that belongs to somebody else gives the same 404 as one that does not exist. What it contains is
 * not stored in it but derived from its tasks, which are expected oldest first. Reading messages
 * also sets those tasks going again, so a GET here is more than a plain read.
 */
import { workOn } from '../agent/follow.ts'
import { artifactItems, conversationItem, messagesOf, resourceItem } from '../agent/messageItems.ts'
import { api, type ApiRequest } from '../api.ts'
import {
  agentConversations,
  conversationOfSession,
  conversationsAbout,
  findConversation,
  globalConversations,
  removeConversations,
  startConversation,
  type AgentConversation,
} from '../data/agentConversations.ts'
import { filesIn, removeUnusedFiles } from '../data/agentFiles.ts'
import { tasksOf } from '../data/agentTasks.ts'
import { findSession } from '../data/recordingSessions.ts'
import { findRecord } from '../data/records.ts'
import type { Asker } from '../data/tokens.ts'
import { texts } from '../json.ts'
import { pageOf } from '../paging.ts'
import { refusals } from '../refusals.ts'

api.get('/api/agent/conversations', ({ world, asker, query }) => {
  const { context_type, context_public_ref = '' } = query
  // Whatever is not 'single_audio', also a missing type, means the general list. Only a list about
  // a recording needs a record that the asker can reach in the current space.
  const isGlobal = context_type !== 'single_audio'
  const record = isGlobal ? undefined : findRecord(world, asker.space, context_public_ref)
  if (!isGlobal && !record) return refusals.notFound
  const some = record ? conversationsAbout(world, asker, record) : globalConversations(world, asker)
  const page = pageOf(some, query)
  return { ...page, list: page.list.map(conversationItem) }
})

// The title may be empty here, whereas renaming refuses an empty one.
api.post('/api/agent/conversations', ({ world, asker, body }) =>
  conversationItem(startConversation(world, asker, {}, texts(body, 'title').title.trim())),
)

/** The app goes on with the latest one about a recording, unless it asks for a new one. */
api.post('/api/agent/conversations/single-audio', ({ world, asker, body }) => {
  const { audio_public_id: id } = texts(body, 'audio_public_id')
  const record = findRecord(world, asker.space, id)
  if (!record) return refusals.notFound
  const [latest] = conversationsAbout(world, asker, record)
  // Only a force_new of exactly false goes on with the latest; when the field is missing, a new
  // conversation starts.
  if (latest && body.force_new === false) return conversationItem(latest)
  return conversationItem(startConversation(world, asker, { record: record.id }, ''))
})

api.patch('/api/agent/conversations/:id', ({ world, asker, params, body }) => {
  const conversation = findConversation(world, asker, params.id)
  if (!conversation) return refusals.notFound
  const title = texts(body, 'title').title.trim()
  if (!title) return refusals.invalid
  agentConversations(world).put({ ...conversation, title })
})

/** Its files go with it, attached or made. */
api.delete('/api/agent/conversations/:id', async ({ world, asker, params }) => {
  const conversation = findConversation(world, asker, params.id)
  if (!conversation) return refusals.notFound
  // The files have to be collected before the removal, because they are found through the tasks of
  // the conversation.
  const files = tasksOf(world, conversation.id).flatMap(filesIn)
  removeConversations(world, [conversation])
  await removeUnusedFiles(world, new Set(files))
  return undefined
})

api.get('/api/agent/conversations/:id/messages', (request) => {
  const { world, asker, params } = request
  const conversation = findConversation(world, asker, params.id)
  return conversation ? messagesPage(request, conversation) : refusals.notFound
})

api.get('/api/agent/recording-sessions/:id/messages', (request) => {
  const { world, asker, params } = request
  if (!findSession(world, asker, params.id)) return refusals.notFound
  // A session about which nothing was asked has no conversation yet. That gives an empty page,
  // while an unknown session is a 404.
  return messagesPage(request, conversationOfSession(world, asker, params.id))
})

/** The first page has the latest messages; on each, the oldest one comes first. */
function messagesPage(
  { world, query }: ApiRequest<string, Asker>,
  conversation?: AgentConversation,
) {
  const tasks = conversation ? tasksOf(world, conversation.id) : []
  // Not awaited: the page shows the tasks as they are now, and the app sees progress when it reads
  // again.
  for (const task of tasks) void workOn(world, task)
  // Reversed twice: with questions 1 to 3 answered and four on a page, the cut takes answer 3,
  // question 3, answer 2 and question 2, and the second turn puts question 2 first. The entries
  // are functions, so only the messages on this page are written out.
  const page = pageOf(tasks.flatMap(messagesOf).toReversed(), query)
  return { ...page, list: page.list.toReversed().map((write) => write(world)) }
}

/** All recordings and files that its questions refer to, each once. */
api.get('/api/agent/conversations/:id/resources', ({ world, asker, params }) => {
  const conversation = findConversation(world, asker, params.id)
  if (!conversation) return refusals.notFound
  const all = tasksOf(world, conversation.id).flatMap(({ resources }) => resources)
  // A Map keeps the place of the first occurrence and the value of the last: a, b and a newer a
  // give the newer a, then b.
  const list = [...new Map(all.map((resource) => [resource.id, resource])).values()]
  return { list: list.map((resource) => resourceItem(world, resource)) }
})

/** What the assistant has made, the latest first. */
api.get('/api/agent/conversations/:id/artifacts', ({ world, asker, params }) => {
  const conversation = findConversation(world, asker, params.id)
  if (!conversation) return refusals.notFound
  const tasks = tasksOf(world, conversation.id)
  // Reversing the flat list also turns round the files within one task, so the one made last comes
  // first.
  return { list: tasks.flatMap((task) => artifactItems(world, task)).toReversed() }
})
