/*
 * Lists what a task has asked of a person and takes the replies. Both reply routes end in
 * takeReply, which yields either the interaction or a Refusal; the confirm route just reads its
 * input from other fields. Before a list is built, withChangesNoticed brings the task up to date,
 * so a proposal outdated in the meantime shows as such.
 */
import { findAgentTask, type Asked } from '../agent/findAgentTask.ts'
import { interactionItem, isOldForm } from '../agent/interactionItems.ts'
import { withChangesNoticed, takeReply } from '../agent/reply.ts'
import { api, type ApiRequest } from '../api.ts'
import { interactionsOf } from '../data/agentInteractions.ts'
import type { Asker } from '../data/tokens.ts'
import { texts, type JsonObject } from '../json.ts'
import { Refusal, refusals } from '../refusals.ts'

const usualLimit = 30

api.get('/api/agent/tasks/:id/interactions', (request) => {
  const found = findAgentTask(request)
  return found ? interactionsPage(request, found) : refusals.notFound
})

/** The oldest one first. The next page begins behind the last one of the page before. */
async function interactionsPage({ world, query }: ApiRequest<string, Asker>, asked: Asked) {
  const task = await withChangesNoticed(world, asked)
  const all = interactionsOf(task).filter(({ ask }) => !isOldForm(ask))
  // Accepts 1 to 99; anything else, such as 0, 100 or text, falls back to 30.
  const limit = /^[1-9]\d?$/.test(query.limit ?? '') ? Number(query.limit) : usualLimit
  // With before at index 4 the page starts at 5. An unknown id gives -1 + 1 = 0, the same as no
  // id, which is why query.before is looked at again below.
  const start = all.findIndex(({ id }) => id === query.before) + 1
  if (query.before && start === 0) return refusals.notFound
  const items = all.slice(start, start + limit).map((one) => interactionItem(task, one))
  return { enabled: true, items, has_more: start + limit < all.length }
}

api.post('/api/agent/tasks/:id/interactions/:interaction/reply', (request) => {
  const found = findAgentTask(request)
  return found ? reply(request, found, request.params.interaction) : refusals.notFound
})

async function reply({ world, asker, body }: ApiRequest<string, Asker>, asked: Asked, id: string) {
  const interaction = await takeReply(world, asker, asked, id, body)
  if (interaction instanceof Refusal) return interaction
  return { interaction: interactionItem(asked.task, interaction) }
}

/** The same in the way of older services, whose tasks ask one thing at most. */
api.post('/api/agent/tasks/:id/confirm', (request) => {
  const found = findAgentTask(request)
  return found ? confirm(request, found, request.body) : refusals.notFound
})

async function confirm(
  { world, asker }: ApiRequest<string, Asker>,
  asked: Asked,
  body: JsonObject,
) {
  const { confirmation_id: id, action } = texts(body, 'confirmation_id', 'action')
  const interaction = await takeReply(world, asker, asked, id, { action })
  // Success has no content here, unlike in the reply route.
  return interaction instanceof Refusal ? interaction : undefined
}
