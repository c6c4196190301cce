/*
 * Reads, rewrites and deletes the cards of a record, returns its notes and orders a mind map. A
 * card is reached through its record: the record id is derived from the card id and looked up in
 * the asker's space, and this lookup is what keeps other people's cards out of reach.
 */
import { api } from '../api.ts'
import { cards, findCard, notesOf, orderCard, recordIdOf, writeCard } from '../data/cards.ts'
import { progressOf } from '../data/progress.ts'
import { cardItem } from '../data/recordDetail.ts'
import { findRecord } from '../data/records.ts'
import { sharedRecord } from '../data/shares.ts'
import { refusals } from '../refusals.ts'

api.get('/api/cards/:id', (request) => {
  const { world, asker, params } = request
  const record = findRecord(world, asker.space, recordIdOf(params.id))
  const card = findCard(world, record, params.id)
  return record && card ? cardItem(request, record, card) : refusals.notFound
})

api.put('/api/cards/:id', ({ world, asker, params, body }) => {
  const record = findRecord(world, asker.space, recordIdOf(params.id))
  // The record may be undefined here; writeCard receives it as it is, and its result is the
  // answer.
  return writeCard(world, record, params.id, body.content)
})

/** Only what people added themselves can go: the service would write all else anew. */
api.delete('/api/cards/:id', ({ world, asker, params }) => {
  const record = findRecord(world, asker.space, recordIdOf(params.id))
  const card = findCard(world, record, params.id)
  if (!card) return refusals.notFound
  if (card.kind !== 'user') return refusals.invalid
  cards(world).remove(card.id)
})

/** The app asks with the token of the account, also for a recording of its team. */
api.get('/api/notes/:id', async ({ world, asker, params }) => {
  const { account, space } = asker
  // The asker's space comes first, and sharedRecord is tried with the account only when nothing is
  // found there.
  const record = findRecord(world, space, params.id) ?? sharedRecord(world, params.id, account.id)
  return record ? { ai_notes: await notesOf(world, record) } : refusals.notFound
})

api.post('/api/audio/:id/cards/generate/mind-map', ({ world, asker, params }) => {
  const record = findRecord(world, asker.space, params.id)
  if (!record) return refusals.notFound
  // A mind map can be ordered only for a record whose processing has succeeded. The answer carries
  // just the id, with which the app can ask for the card later.
  if (progressOf(record).status !== 'success') return refusals.invalid
  return { public_id: orderCard(world, record, '35', 0).id }
})
