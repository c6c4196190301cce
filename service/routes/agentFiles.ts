/*
 * Registers an uploaded file for the asker, describes it, hands out a signed address for
 * downloading it, and lists some of the to-dos of a recording. The file routes look things up by
 * world and asker, so a file that findFile doesn't yield for this asker ends in notFound. The
 * to-do route goes by the asker's space instead.
 */
import { fileItem } from '../agent/messageItems.ts'
import { api } from '../api.ts'
import { attachFile, findFile } from '../data/agentFiles.ts'
import { secondsReadable, signedAddress } from '../data/objectAddresses.ts'
import { findRecord, numberOf } from '../data/records.ts'
import { todoItem } from '../data/todoAnswers.ts'
import { todosOf } from '../data/todos.ts'
import { texts } from '../json.ts'
import { refusals } from '../refusals.ts'

/** What somebody has uploaded becomes something that a question can refer to. */
api.post('/api/agent/uploads', async ({ world, asker, body }) => {
  const {
    tos_key: key,
    filename: name,
    mime_type: type,
  } = texts(body, 'tos_key', 'filename', 'mime_type')
  const file = await attachFile(world, asker, { key, name, type })
  return file ? { artifact_id: file.id, resource_type: file.kind } : refusals.invalid
})

api.get('/api/agent/artifacts/:id', ({ world, asker, params }) => {
  const file = findFile(world, asker, params.id)
  return file ? fileItem(file) : refusals.notFound
})

api.get('/api/agent/artifacts/:id/download', (request) => {
  const file = findFile(request.world, request.asker, request.params.id)
  if (!file) return refusals.notFound
  return { url: signedAddress(request, file.key), expires_in: secondsReadable }
})

/** Older answers name a to-do by its number alone. */
api.get('/api/agent/recordings/:id/modules/todos', ({ world, asker, params, query }) => {
  const record = findRecord(world, asker.space, params.id)
  if (!record) return refusals.notFound
  const { todo_id: wanted = '' } = query
  // A to-do matches by its full id or by the number that numberOf takes from it, compared as text.
  // A number that nothing has gives an empty list, not notFound.
  const some = todosOf(world, record).filter(({ id }) =>
    [id, String(numberOf({ id }))].includes(wanted),
  )
  return { content: { items: some.map(todoItem) } }
})
