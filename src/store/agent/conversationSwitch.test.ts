/*
 * Checks that a slow, refused or overtaken request of one conversation leaves alone whatever the
 * user has moved on to. The tests start from `openFirst`, and most then set in `world.takes` how
 * many ms a kind of request lasts, start one without awaiting it, and move the fake clock with
 * `pass`. They compare the session's shared `state` before and after the late reply lands.
 */
import { beforeEach, expect, onTestFinished, test, vi } from 'vitest'
import { scriptedAssistant } from '@/testing/assistant'
import { buildAgentSession } from './buildAgentSession'

// Vitest runs the returned function after each test, so real timers come back even when a test
// fails.
beforeEach(() => {
  vi.useFakeTimers()
  return () => vi.useRealTimers()
})

/**
 * The async variant also lets promises settle between timers, without which a chain of awaited
 * requests would stand still.
 */
const pass = (ms: number) => vi.advanceTimersByTimeAsync(ms)

/** A user who has asked something in two conversations, "a" and "b", and looks at "a". */
async function openFirst() {
  const assistant = scriptedAssistant()
  const session = buildAgentSession({ kind: 'global' }, assistant.hooks)
  await session.resume()
  onTestFinished(session.pause)
  for (const id of ['a', 'b']) {
    assistant.ask(id, `Asked in ${id}`)
    // One task exists in the first round and two in the second, so this ends the question just
    // asked. The next question that a test sends is therefore `task3`.
    assistant.finish(assistant.tasks.size === 1 ? 'task1' : 'task2')
  }
  await session.loadHistory()
  await session.selectConversation('a')
  const { state } = session
  return {
    assistant,
    world: assistant.world,
    session,
    state,
    asked: () => state.messages.filter(({ role }) => role === 'user').map(({ content }) => content),
  }
}

test('who waits for one conversation can open another one', async () => {
  const { world, session, state, asked } = await openFirst()
  world.takes = { messages: 20_000 }
  void session.selectConversation('b')
  await pass(1000)
  world.takes = {}
  await session.selectConversation('a')
  expect(asked()).toEqual(['Asked in a'])
  // The draft has the same words as the question in "b", so the check below also notices if the
  // late messages of "b" clear it.
  state.draft = 'Asked in b'
  await pass(30_000)
  expect(state).toMatchObject({ conversationId: 'a', ready: true, draft: 'Asked in b' })
  expect(asked()).toEqual(['Asked in a'])

  world.takes = { messages: 20_000 }
  void session.selectConversation('b')
  await pass(1000)
  session.newConversation()
  await pass(30_000)
  expect(state).toMatchObject({ conversationId: '', ready: true, messages: [] })
})

test.each(['b', ''])('a question on its way arrives though its user goes to "%s"', async (id) => {
  const { assistant, world, session, state, asked } = await openFirst()
  world.takes = { send: 20_000 }
  state.draft = 'And then?'
  state.resources = [{ id: 'file_1', kind: 'document', title: 'Plan.pdf' }]
  void session.send()
  await pass(1000)
  // The send has 19 of its 20 seconds to go, so the state checked next belongs to a chat that
  // doesn't wait for it.
  if (id) await session.selectConversation(id)
  else session.newConversation()
  expect(state).toMatchObject({ conversationId: id, draft: '', resources: [], sending: false })
  // They are back before it has arrived.
  await session.selectConversation('a')
  // Outlasts those 19 seconds. The question then stands once in "a", and three tasks in all show
  // that coming back didn't send it again.
  await pass(20_000)
  expect(asked()).toEqual(['Asked in a', 'And then?'])
  expect(state).toMatchObject({ draft: '', task: { id: 'task3', status: 'running' } })
  expect(assistant.tasks.size).toBe(3)
})

test('who begins another chat before the last one is there gets two', async () => {
  const { assistant, world, session, asked } = await openFirst()
  world.takes = { create: 10_000 }
  session.newConversation()
  void session.send('First')
  await pass(1000)
  session.newConversation()
  void session.send('Second')
  // Enough for both creations of 10 seconds, even one after the other.
  await pass(30_000)
  // Skips the two tasks of `openFirst`; the rest come in the order in which they were added.
  const [, , first, second] = [...assistant.tasks.values()]
  expect([first?.input_text, second?.input_text]).toEqual(['First', 'Second'])
  expect(first?.conversation_id).not.toBe(second?.conversation_id)
  expect(asked()).toEqual(['Second'])
})

test('a question that was refused meanwhile is where it was written', async () => {
  const { assistant, session, state } = await openFirst()
  assistant.hooks.api.send = async () => {
    await new Promise((done) => setTimeout(done, 1000))
    return { code: 400, message: 'No', data: null }
  }
  void session.send('And then?')
  // Lets the question reach the replaced `send` before the user leaves; with the 1000 ms below,
  // the clock passes the refusal.
  await pass(1)
  await session.selectConversation('b')
  await pass(1000)
  expect(state).toMatchObject({ draft: '', error: { kind: '' } })
  await session.selectConversation('a')
  expect(state.draft).toBe('And then?')
})

test.each([
  ['opens the chat again', async ({ session }) => session.resume()],
  ['asks', async ({ session }) => session.send()],
  ['waits for an answer', async () => {}],
] satisfies [string, (chat: Awaited<ReturnType<typeof openFirst>>) => Promise<void>][])(
  'a conversation that another phone has deleted gives way to a new one when its user %s',
  async (when, act) => {
    const chat = await openFirst()
    const { assistant, session, state } = chat
    // Compares with the name in the table above, so both must change together. The question has to
    // be running before the deletion, which is why `act` has nothing left to do in this case.
    if (when === 'waits for an answer') await session.send('Why?')
    state.draft = 'And then?'
    assistant.remove('a')
    await act(chat)
    // Nobody touches the chat here, so in the waiting case the session has to learn of the
    // deletion by itself within this time.
    await pass(6000)
    expect(state).toMatchObject({ conversationId: '', draft: 'And then?', ready: true })
    expect(state.conversations.map(({ id }) => id)).toEqual(['b'])
    await session.send()
    expect(state.messages).toMatchObject([{ content: 'And then?' }])
  },
)

test('a deletion that hangs holds nobody up', async () => {
  const { world, session, state } = await openFirst()
  world.takes = { remove: 20_000 }
  const deleted = session.manageConversation('a')
  await pass(1000)
  await session.selectConversation('b')
  // Resolves without the clock moving, though the deletion has 19 seconds left: the two don't
  // queue behind each other.
  expect(await session.manageConversation('b', 'Plans')).toBe(true)
  await pass(20_000)
  expect(await deleted).toBe(true)
  // The deletion began while "a" was open, but its late end must not close "b" or undo its new
  // title.
  expect(state).toMatchObject({ conversationId: 'b', title: 'Plans' })
  expect(state.conversations).toMatchObject([{ id: 'b', title: 'Plans' }])
})
