/*
 * Checks the lists around a chat: its history, the recordings to choose from, the models and what
 * a question refers to. Each test builds a session on a scripted assistant and may replace single
 * calls of its API, then acts through the session's methods and looks at the state they leave.
 * What the service holds can be changed between two calls, as if another phone had done it.
 */
import { expect, test } from 'vitest'
import type { AgentApi } from '@/common/agent/agentApi'
import type { AgentResource } from '@/common/agent/agentRecords'
import { scriptedAssistant } from '@/testing/assistant'
import type { AgentContext } from './agentSession'
import { buildAgentSession } from './buildAgentSession'

const answer = (data: unknown) => async () => ({ code: 200, message: '', data })

/**
 * The given calls are laid over the scripted ones. The hooks that come back are the assistant's
 * own, not the copy the session got, but the preferences in them are the same objects, so a test
 * can set them and look at them afterwards.
 */
function chatWith(api: object, context: AgentContext = { kind: 'global' }) {
  const assistant = scriptedAssistant()
  const hooks = { ...assistant.hooks, api: { ...assistant.hooks.api, ...api } as AgentApi }
  const session = buildAgentSession(context, hooks)
  return { ...assistant, session, state: session.state }
}

const conversations = (from: number, count: number) => ({
  items: Array.from({ length: count }, (_, at) => ({ conversation_id: `c${from + at}` })),
})

test('the history comes in pages, and what is deleted moves later ones up', async () => {
  const asked: number[] = []
  // Page 2 begins with c19, which page 1 already had. Two pages of 20 therefore leave 39
  // conversations, c0 to c38.
  const pages = [conversations(0, 20), conversations(19, 20), conversations(38, 3)]
  const { session, state } = chatWith({
    conversations: async (_owner: unknown, _context: unknown, page: number) => {
      asked.push(page)
      return answer(pages[page - 1])()
    },
  })
  await session.loadHistory()
  await session.loadHistory(true)
  expect(state.conversations).toHaveLength(39)
  expect(await session.manageConversation('c3')).toBe(true)
  expect(state.conversations).toHaveLength(38)
  await session.loadHistory(true)
  await session.loadHistory(true)
  await session.loadHistory(true)
  // With 38 known, the second page of 20 counts as not fully read, so it is asked for again before
  // page 3. That one has three entries, fewer than a full page, so the history ends there and
  // later calls ask for nothing.
  expect(asked).toEqual([1, 2, 2, 3])
  expect(state).toMatchObject({ historyMore: false, historyLoading: false })
})

test('conversations and recordings to choose from are all there, too, when others delete some', async () => {
  let ids = Array.from({ length: 45 }, (_, at) => `${at}`)
  const pageOf = (entryOf: (id: string) => object) => (page: number) => {
    const list = ids.slice((page - 1) * 20, page * 20).map(entryOf)
    return answer({ list, pagination: { total: ids.length } })()
  }
  const conversationsOn = pageOf((id) => ({ conversation_id: id }))
  const recordingsOn = pageOf((id) => ({ public_id: `aud_${id}` }))
  const { session, state } = chatWith({
    conversations: (_owner: unknown, _context: unknown, page: number) => conversationsOn(page),
    audio: (_owner: unknown, page: number) => recordingsOn(page),
  })
  await Promise.all([session.loadHistory(), session.loadAudio()])
  // The first four are gone, so the service's page 2 now starts at "24" and "20" to "23" have
  // slipped onto page 1. Reading page 2 alone would miss them; the total, down from 45 to 41,
  // tells that something has moved.
  ids = ids.slice(4)
  await Promise.all([session.loadHistory(true), session.loadAudio(true)])
  // The lists hold "4" to "43": the deleted ones have left them, and the ones that slipped are
  // there.
  expect(state.conversations.map(({ id }) => id)).toEqual(ids.slice(0, 40))
  expect(state.audioItems.map(({ id }) => id)).toEqual(ids.slice(0, 40).map((id) => `aud_${id}`))
})

test('a conversation is opened, named and deleted; the composer keeps what is written', async () => {
  const { session, state, ask, world } = chatWith({})
  ask('c1', 'Before')
  ask('c2', 'Also before')
  // Both requests reach the service and only their replies are lost. Renaming and deleting must
  // still report success below.
  Object.assign(world.loses, { rename: 'answer', remove: 'answer' })
  await session.loadHistory()
  await session.selectConversation('c1')
  expect(state).toMatchObject({ historyMessagesStatus: 'ready', messages: [{ content: 'Before' }] })
  // A name of blanks is refused, and blanks around a name are cut off. Without a name, the same
  // method deletes.
  expect(await session.manageConversation('c1', ' ')).toBe(false)
  expect(await session.manageConversation('c1', ' Plans ')).toBe(true)
  expect(state.title).toBe('Plans')
  state.draft = 'Half a thought'
  expect(await session.manageConversation('c1')).toBe(true)
  expect(state).toMatchObject({ conversationId: '', messages: [], draft: 'Half a thought' })
  expect(state.conversations.map(({ id }) => id)).toEqual(['c2'])
})

test('a conversation that was renamed on another phone shows that name, before it gets another', async () => {
  const there = { items: [{ conversation_id: 'c1', title: 'Before' }] }
  // The reply is built anew at each call, so what the test puts into "there" is what the next look
  // finds.
  const { session, state } = chatWith({ conversations: () => answer(there)() })
  await session.loadHistory()
  there.items = [{ conversation_id: 'c1', title: 'Theirs' }]
  expect(await session.lookAtTitle('c1', () => true)).toEqual({ text: 'Theirs' })
  expect(state.conversations).toMatchObject([{ title: 'Theirs' }])
  there.items = []
  // A conversation that the service no longer lists has no title to start from.
  expect(await session.lookAtTitle('c1', () => true)).toBeUndefined()
})

test('what is being written waits while the user looks at another conversation', async () => {
  const { session, state, ask, finish, world } = chatWith({})
  ask('c1', 'Before')
  ask('c2', 'Also before')
  finish('task2')
  await session.loadHistory()
  // Each conversation has a draft of its own, and so has the one that doesn't exist yet. Changing
  // over puts the current text away and brings back the other's.
  state.draft = 'For a new one'
  await session.selectConversation('c1')
  expect(state.draft).toBe('')
  state.draft = 'For the first'
  await session.selectConversation('c2')
  session.newConversation()
  expect(state.draft).toBe('For a new one')
  await session.selectConversation('c1')
  expect(state.draft).toBe('For the first')

  // Nobody knew yet whether it had arrived. It had, so it isn't offered to be sent again.
  await session.selectConversation('c2')
  // The question arrives, but the phone doesn't hear of it. It stays in the composer as uncertain
  // until the messages, read again on coming back to c2, show it; only then is the draft cleared.
  world.loses = { send: 'answer' }
  state.draft = 'Asked once'
  await session.send()
  expect(state).toMatchObject({ uncertain: true, draft: 'Asked once' })
  await session.selectConversation('c1')
  await session.selectConversation('c2')
  expect(state.messages.at(-1)?.content).toBe('Asked once')
  expect(state.draft).toBe('')
})

test('the service decides which models there are', async () => {
  // Codes are trimmed, so " a " and the last "a" are one model, and the entry without a code is
  // dropped. A model without a name shows its code.
  const models = [
    { model_code: ' a ' },
    { model_code: 'b', display_name: 'Bee' },
    {},
    { model_code: 'a' },
  ]
  const { session, state, hooks } = chatWith({
    models: answer({ models, default_model_code: 'gone', web_search_enabled: 'true' }),
  })
  hooks.inputPreferences.modelCode = 'old'
  await session.loadModels()
  expect(state.models).toEqual([
    { code: 'a', name: 'a' },
    { code: 'b', name: 'Bee' },
  ])
  // Neither the stored "old" nor the service's default "gone" is in the list, so the first model
  // is taken. The stored choice is cleared, as it can't be used again.
  expect(state.modelCode).toBe('a')
  expect(hooks.inputPreferences.modelCode).toBe('')
  session.selectModel('b')
  // A model that isn't in the list is ignored, so "b" stays.
  session.selectModel('old')
  session.setWebSearchEnabled(false)
  expect(state.modelCode).toBe('b')
  // Switching web search off here counts for this chat; the stored preference stays on.
  expect([session.webSearchEnabled, hooks.webSearchPreference.enabled]).toEqual([false, true])
})

const recording = (id: string): AgentResource => ({ id: `aud_${id}`, kind: 'audio', title: id })
const photo: AgentResource = { id: 'p', kind: 'image', title: 'Photo' }

test('a question refers to five recordings at most, beside its files', () => {
  const { session, state, world } = chatWith({})
  session.attachResource(photo)
  session.attachResource(photo)
  // Seven are picked, with "1" among them twice. The repeated one counts once and "6" is over the
  // limit, while the photo takes none of the five places.
  const picked = ['1', '2', '3', '4', '5', '6', '1'].map(recording)
  session.setAudioResources(picked)
  session.setAudioResources(picked)
  expect(state.resources.map(({ id }) => id)).toEqual([
    'p',
    'aud_1',
    'aud_2',
    'aud_3',
    'aud_4',
    'aud_5',
  ])
  // The second, equal choice changes nothing and so isn't tracked again.
  expect(world.tracked).toEqual(['referenceAdded'])
  // Toggling what is attached takes it away; a file and a recording are tracked under different
  // events.
  session.toggleResource(photo)
  session.toggleResource(recording('1'))
  expect(world.tracked).toEqual(['referenceAdded', 'uploadRemoved', 'referenceRemoved'])
})

test("on a record's page every question is about that record above all", async () => {
  const sent: { resources: object[] }[] = []
  const context = { kind: 'audio' as const, audioPublicId: 'aud_1', title: 'Talk' }
  const forced: boolean[] = []
  const { session, state, world } = chatWith(
    {
      singleAudio: async (_owner: unknown, _id: string, isNew: boolean) => {
        forced.push(isNew)
        return answer({ conversation_id: 'c1' })()
      },
      send: async (_owner: unknown, body: (typeof sent)[0]) => {
        sent.push(body)
        return { code: 422, message: 'Too many', data: null }
      },
    },
    context,
  )
  // The record of the page is picked here as well, after another one. It must still come first, be
  // the only primary one and be listed once.
  session.setAudioResources([recording('2'), recording('1')])
  await session.send('Why?')
  expect(sent[0]?.resources).toMatchObject([
    { resource_public_ref: 'aud_1', title: 'Talk', is_primary: true },
    { resource_public_ref: 'aud_2', is_primary: false },
  ])
  // A refused question goes back into the composer, from where the send without a text below takes
  // it again.
  expect(state).toMatchObject({ draft: 'Why?', error: { kind: 'failed', message: 'Too many' } })
  session.newConversation()
  await session.send()
  // Only after "new conversation" is the service told to begin another one for the record; the
  // first question may go on in one that exists.
  expect(forced).toEqual([false, true])
  expect(world.tracked.filter((event) => event === 'conversationCreated')).toHaveLength(1)
})

// 4000 characters are the most that is sent. A longer text is not cut but stays unsent, and one of
// blanks and line breaks counts as empty.
test.each([
  ['x'.repeat(4001), 0],
  ['x'.repeat(4000), 1],
  [' \n ', 0],
])('%# only what can be a question is sent', async (text, count) => {
  const { session, tasks } = chatWith({})
  await session.send(text)
  expect(tasks.size).toBe(count)
})
