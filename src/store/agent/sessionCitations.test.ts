/*
 * Checks how a stored source is turned into a preview from what the service says about it now.
 * Each test opens one of two fixed citations, a place in a transcript and a to-do, on an answer
 * put directly into the session state.
 */
import { expect, test } from 'vitest'
import { parseAgentCitations } from '@/common/agent/agentCitations'
import type { AgentCitation } from '@/common/agent/agentRecords'
import { scriptedAssistant } from '@/testing/assistant'
import { createSessionCitations } from './sessionCitations'
import { createSessionCore } from './sessionCore'

const [said, planned] = parseAgentCitations(
  [
    { id: 'c1', resource_ref: 'audio:aud_1:transcript', audio_id: 'aud_1', sentence_ids: [5] },
    { id: 'c2', resource_ref: 'audio:aud_1:todos', audio_id: 'aud_1', quote: 'old' },
  ],
  't1',
) as [AgentCitation, AgentCitation]

/** An answer with both sources, of which the service tells this now. */
function openAnswer(source: object, items: object[] = []) {
  const { hooks, world } = scriptedAssistant()
  const reply = (data: unknown) => async () => ({ code: 200, message: '', data })
  Object.assign(hooks.api, {
    citation: reply({ status: 'ready', ...source }),
    citationTodo: reply({ content: { items } }),
  })
  const core = createSessionCore({ kind: 'global' }, hooks)
  const answer = { id: 'm1', taskId: 't1', role: 'assistant', citations: [said, planned] }
  core.state.messages = [answer as never]
  const { resolveCitation } = createSessionCitations(core)
  return {
    open: (citation: AgentCitation) => resolveCitation({ messageId: 'm1', citation }),
    world,
  }
}

test('a source is opened where it is by now', async () => {
  // The record in the link replaces the cited aud_1, t and sentence give the anchor, and x is not
  // taken as a channel.
  const href = '/detail/aud_2?t=12000&sentence=5&channel=x#end'
  const { open } = openAnswer({ href, quote: 'As said' })
  expect(await open(said)).toEqual({
    status: 'ready',
    title: '',
    quote: 'As said',
    audioPublicId: 'aud_2',
    transcriptAnchor: { timeMs: 12_000, sentenceId: 5 },
  })
  // The link has to begin with /detail/, so this one names no record and the cited aud_1 stays.
  expect(await openAnswer({ href: '//evil/detail/aud_2?t=1' }).open(said)).toMatchObject({
    audioPublicId: 'aud_1',
  })
})

test.each([
  ['stale', 'stale'],
  ['deleted', 'unavailable'],
])('a source that is %s shows nothing of it', async (status, shown) => {
  // The quote is sent along to show that it does not come through.
  const preview = await openAnswer({ status, quote: 'secret' }).open(said)
  expect(preview).toEqual({ status: shown, title: '', quote: '', audioPublicId: '' })
})

// An id starting with tdo_ is taken as it is. The number 42 needs a look-up: a single item gives
// its id, an item without the field leaves 42, and a foreign id or two items give none.
test.each([
  ['tdo_a', [], 'tdo_a'],
  ['42', [{ public_id: 'tdo_b' }], 'tdo_b'],
  ['42', [{}], '42'],
  ['42', [{ public_id: 'x' }], undefined],
  ['42', [{ public_id: 'tdo_b' }, { public_id: 'tdo_c' }], undefined],
])('the to-do %s is found among %j', async (todo, items, todoId) => {
  const source = { href: `/detail/aud_1?todo=${todo}`, quote: 'Call Mei\n\nabout tea ' }
  const preview = await openAnswer(source, items).open(planned)
  expect(preview.todo).toEqual({ title: 'Call Mei', description: 'about tea' })
  expect(preview.todoId).toBe(todoId)
})

test('no source is opened without network, or for another user', async () => {
  const { open, world } = openAnswer({})
  const opening = open(said)
  // Changed while the request is under way, so its reply no longer counts.
  world.owner.key = '2'
  await expect(opening).rejects.toThrow('Source changed')
  world.isOnline = false
  await expect(open(said)).rejects.toThrow('Source unavailable')
})
