/*
 * Plays whole chats against a scripted assistant whose requests can be slow or get lost and whose
 * answers come as a stream. Time is faked: a test acts, lets some milliseconds pass and then looks
 * at the state, so the exact times matter. In what a test loses, "question" means that a request
 * never arrives, and "answer" that it does its work but the reply is lost. The task of the first
 * question is "task1", the next one's "task2".
 */
import { beforeEach, describe, expect, onTestFinished, test, vi } from 'vitest'
import { scriptedAssistant } from '@/testing/assistant'
import type { AgentContext } from './agentSession'
import { freshSessionFields } from './agentSessionState'
import { buildAgentSession } from './buildAgentSession'

// The function that is returned runs after each test and gives the real clock back.
beforeEach(() => {
  vi.useFakeTimers()
  return () => vi.useRealTimers()
})

/**
 * Besides firing timers, this lets promises settle in between. A single millisecond is thus enough
 * for replies that take no time.
 */
const pass = (ms: number) => vi.advanceTimersByTimeAsync(ms)
const question = 'What was decided?'

async function openChat(context: AgentContext = { kind: 'global' }) {
  const assistant = scriptedAssistant()
  const session = buildAgentSession(context, assistant.hooks)
  await session.resume()
  // Pausing closes the streams, so a chat doesn't go on after its test.
  onTestFinished(session.pause)
  const { state } = session
  return {
    assistant,
    world: assistant.world,
    session,
    state,
    said: () => state.messages.map(({ content }) => content),
  }
}

test('a question is answered word by word, and the answer becomes a message', async () => {
  const { assistant, session, state, said } = await openChat()
  const sent = session.send(question)
  expect(state.optimistic?.content).toBe(question)
  await sent
  expect(state).toMatchObject({ optimistic: null, draft: '', title: question })
  await pass(1)
  expect(state.connection).toBe('live')
  assistant.say('task1', 'To ')
  assistant.say('task1', 'wait.')
  // Pieces of the stream are gathered before they are shown: nothing is there at once, and both
  // together 100 ms later.
  expect(state.answer).toBe('')
  await pass(100)
  expect(state.answer).toBe('To wait.')
  assistant.finish('task1')
  await pass(1)
  expect(said()).toEqual([question, 'To wait.'])
  expect(state).toMatchObject({ answer: '', connection: 'idle', task: { status: 'success' } })
  expect(session.busy()).toBe(false)
})

describe('the network', () => {
  // The second row loses the reply to the creation and also the look for what was created, so the
  // phone can't know that a conversation exists. It must still not end up with two.
  test.each([
    ['before there is a conversation', { create: 'question' }],
    ['before the phone knows the conversation', { create: 'answer', conversations: 'question' }],
    ['before the question arrives', { send: 'question' }],
    ['before the phone knows that it has arrived', { send: 'answer' }],
  ] as const)('is lost %s: the question arrives once', async (_moment, loses) => {
    const { assistant, world, session, state, said } = await openChat()
    state.draft = question
    world.loses = loses
    await session.send()
    world.loses = {}
    expect(state.draft).toBe(question)
    // Whoever sees their question in the composer taps again.
    await session.send()
    // After 40 seconds the doubt about a lost question is over. If it is still in the composer by
    // then, it has not arrived and can be sent without doubling it.
    await pass(40_000)
    if (state.draft) await session.send()
    await pass(1)
    expect(assistant.tasks.size).toBe(1)
    expect(assistant.conversations.size).toBe(1)
    expect(said()).toEqual([question])
    expect(state).toMatchObject({ draft: '', uncertain: false, error: { kind: '' } })
  })

  // The number tells how many of the three parts come before the cut. With 1, "To " is already
  // there when the stream breaks and the rest follows later; "To " must neither be missing nor
  // come twice. With 3, even the end was told before the cut.
  test.each([0, 1, 2, 3])('is gone after %i parts of the answer: all of it comes', async (at) => {
    const { assistant, session, state, said } = await openChat()
    await session.send(question)
    await pass(1)
    const parts = [
      () => assistant.say('task1', 'To '),
      () => assistant.say('task1', 'wait.'),
      () => assistant.finish('task1'),
    ]
    for (const tell of parts.slice(0, at)) tell()
    assistant.cut()
    await pass(20_000)
    for (const tell of parts.slice(at)) tell()
    assistant.reconnect()
    await pass(20_000)
    expect(said()).toEqual([question, 'To wait.'])
    expect(state).toMatchObject({ answer: '', connection: 'idle', error: { kind: '' } })
  })

  test('lets no stream through: the answer is looked for every five seconds', async () => {
    const { assistant, world, session, state, said } = await openChat()
    // Each stream fails as soon as it is opened. The looks below are at 0, 1, 3 and 8 seconds: the
    // chat still tries to connect after one second and has turned to polling after three.
    assistant.hooks.stream = (_owner, _task, _id, { error }) => {
      error()
      return () => {}
    }
    await session.send(question)
    const seen = [state.connection]
    for (const ms of [1000, 2000, 5000]) {
      await pass(ms)
      seen.push(state.connection)
    }
    expect(seen).toEqual(['connecting', 'connecting', 'polling', 'polling'])
    expect(world.tracked.filter((event) => event === 'connectionState')).toHaveLength(1)
    assistant.finish('task1')
    await pass(5000)
    expect(said()).toHaveLength(2)
  })

  test('keeps a stream open that says nothing: another one is opened', async () => {
    const { assistant, session, state } = await openChat()
    await session.send(question)
    await pass(1)
    const [silent] = assistant.streams
    // A stream that says nothing for 45 seconds is given up. The next one opens a second later,
    // which is why another 1001 ms have to pass.
    await pass(45_000)
    expect(state.connection).toBe('connecting')
    await pass(1001)
    expect(state.connection).toBe('live')
    expect(assistant.streams).not.toContain(silent)
  })
})

test.each(['To wait.', ''])(
  'the answer "%s" stays when the next question follows at once',
  async (answer) => {
    const { assistant, world, session, state, said } = await openChat()
    await session.send(question)
    await pass(1)
    // Reading the messages and the task now takes half a second, so the next question is sent
    // before the finished answer has come as a message. The streamed text has to stand in for it
    // meanwhile; an empty answer has nothing to show until the messages are read.
    world.takes = { messages: 500, task: 500 }
    if (answer) assistant.say('task1', answer)
    assistant.finish('task1')
    await session.send('Until when?')
    expect(said()).toEqual([question, ...(answer ? [answer] : []), 'Until when?'])
    await pass(3000)
    expect(said()).toEqual([question, answer, 'Until when?'])
    expect(state.messages[1]).toMatchObject({ id: 'answertask1', citations: [] })
    expect(state).toMatchObject({ answer: '', task: { id: 'task2', status: 'running' } })
  },
)

test('who can read the answer hears nothing of requests that fail at its end', async () => {
  const { assistant, world, session, state, said } = await openChat()
  await session.send(question)
  world.takes = { task: 100 }
  // This stops just short of five seconds. A look at the task that starts in the 20 ms below takes
  // 100 ms and so is still under way when the answer ends, and then it fails.
  await pass(4990)
  world.loses = { task: 'question', messages: 'question' }
  await pass(20)
  assistant.say('task1', 'To wait.')
  assistant.finish('task1')
  await pass(1000)
  // The messages can't be read, but the streamed text stays where it is, so there is nothing to
  // report.
  expect(state).toMatchObject({ answer: 'To wait.', error: { kind: '' } })
  world.loses = {}
  await pass(5000)
  expect(said()).toEqual([question, 'To wait.'])
})

test('a service that gives no messages is not asked more and more often', async () => {
  const { assistant, world, session } = await openChat()
  await session.send(question)
  await pass(1)
  assistant.finish('task1')
  world.loses = { messages: 'question' }
  // Resuming a chat that was not paused must not add a second round of attempts to the one that
  // runs.
  await session.resume()
  const askedWithin = async (ms: number) => {
    world.requests = []
    await pass(ms)
    return world.requests.length
  }
  const atFirst = await askedWithin(20_000)
  await pass(60_000)
  // The same span of 20 seconds, a minute later, may not hold more requests than at first.
  expect(await askedWithin(20_000)).toBeLessThanOrEqual(atFirst)
})

test.each([500, 1500])(
  'an answer that ends %i ms after a tap on "Stop" is no failure',
  async (ms) => {
    const { assistant, world, session, state } = await openChat()
    await session.send(question)
    await pass(1)
    assistant.say('task1', 'To wait.')
    // The cancelling takes a second and never arrives. After 500 ms the answer ends while that is
    // still under way, after 1500 ms when it has already failed; in both cases the task simply
    // succeeded.
    world.takes = { cancel: 1000 }
    world.loses = { cancel: 'question' }
    void session.stop()
    await pass(ms)
    assistant.finish('task1')
    await pass(1000)
    expect(state).toMatchObject({
      stopping: false,
      error: { kind: '' },
      task: { status: 'success' },
    })
  },
)

test('events that come twice, late or for another task change nothing', async () => {
  const { assistant, session, state } = await openChat()
  await session.send(question)
  await pass(1)
  const [first] = [...assistant.streams].map(({ handlers }) => handlers)
  first?.event({ id: 'x', kind: 'answer', text: 'To ' })
  // An event with an id that was already seen is skipped, so "To " counts once.
  first?.event({ id: 'x', kind: 'answer', text: 'To ' })
  first?.error()
  await pass(1001)
  // The first stream has failed and another has taken its place, so what the old one still says is
  // ignored.
  first?.event({ id: 'y', kind: 'answer', text: 'be late ' })
  assistant.say('another task', 'I mean ')
  assistant.say('task1', 'wait.')
  await pass(100)
  expect(state.answer).toBe('To wait.')
})

test("another phone's question is not taken for the one that got lost", async () => {
  const { assistant, world, session, state, said } = await openChat()
  await session.send('First')
  await pass(1)
  assistant.finish('task1')
  await pass(1)
  state.draft = question
  world.loses = { send: 'question' }
  await session.send()
  world.loses = {}
  // Another question turns up in the conversation while the phone doubts whether its own arrived.
  // It is shown, but it is no proof for the lost one, which stays uncertain.
  assistant.ask('conversation1', 'From another phone')
  await pass(5001)
  expect(said()).toContain('From another phone')
  expect(state).toMatchObject({ draft: question, uncertain: true })
  // The doubt ends without an error: the question is left in the composer to be sent again.
  await pass(30_000)
  expect(state).toMatchObject({ draft: question, uncertain: false, error: { kind: '' } })
})

describe('somebody else, or another space', () => {
  const fresh = freshSessionFields()

  test('gets nothing of a question that was not sent yet', async () => {
    const { assistant, world, session, state } = await openChat()
    // The owner changes between the tap and the first request, so not even a conversation may be
    // created.
    world.authorize = async () => void (world.owner.key = '2')
    await session.send(question)
    session.syncOwner()
    expect(assistant.tasks.size).toBe(0)
    expect(world.requests).not.toContain('create')
    expect(state).toMatchObject(fresh)
  })

  test('sees no answer that began before', async () => {
    const { assistant, world, session, state } = await openChat()
    await session.send(question)
    await pass(1)
    world.owner.key = '2'
    assistant.say('task1', 'To wait.')
    assistant.finish('task1')
    // The session has not been told of the other owner yet. Even so, nothing of the old answer may
    // show.
    await pass(10_000)
    expect(state.answer).toBe('')
    session.syncOwner()
    // The models are compared with themselves, which leaves them out of the check.
    expect(state).toMatchObject({ ...fresh, models: state.models })
  })
})

test('a question is sent although its page closes at once', async () => {
  const { assistant, session, state } = await openChat()
  const sent = session.send(question)
  // The chat is cleared and paused while the question is still being sent. Sending goes on to its
  // end, but its result must not fill the cleared chat again.
  session.reset()
  session.pause()
  await sent
  expect(assistant.tasks.size).toBe(1)
  expect(state.messages).toEqual([])
})

test('an answer goes on where it was when its page is shown again', async () => {
  const { assistant, session, state, said } = await openChat()
  await session.send(question)
  await pass(1)
  assistant.say('task1', 'To ')
  session.pause()
  expect(assistant.streams.size).toBe(0)
  // Nobody listens at this moment, so this part has to be caught up on after resuming.
  assistant.say('task1', 'wait.')
  const [drawn] = state.messages
  await session.resume()
  await pass(101)
  expect(state).toMatchObject({ answer: 'To wait.', connection: 'live' })
  // It is the same object as before, not an equal one: reading the messages again keeps those that
  // are unchanged.
  expect(state.messages[0]).toBe(drawn)
  assistant.finish('task1')
  await pass(1)
  expect(said()).toEqual([question, 'To wait.'])
})

test('an answer is stopped, and given again', async () => {
  const { assistant, session, state, said } = await openChat()
  await session.send(question)
  await pass(1)
  expect(await session.stop()).toBe(true)
  expect(state.task?.status).toBe('cancelled')

  await session.send('Another')
  await pass(1)
  assistant.finish('task2')
  await pass(1)
  state.draft = 'Half a thought'
  await session.regenerate('answertask2')
  await pass(1)
  // The question is asked again as a new message at the end, behind the empty answer of task2. The
  // stopped first question has no answer. What the user was writing is not touched.
  expect(said()).toEqual([question, 'Another', '', 'Another'])
  expect(state.draft).toBe('Half a thought')
})

test('keeps what somebody typed before they signed in, and nothing of theirs afterwards', async () => {
  const { world, session, state } = await openChat()
  Object.assign(world.owner, { key: '2', loggedIn: false })
  session.syncOwner()
  state.draft = question
  // Going from signed out to signed in keeps the draft, although the key changes. From one account
  // to another, as with "4" below, it is dropped.
  Object.assign(world.owner, { key: '3', loggedIn: true })
  session.syncOwner()
  expect(state.draft).toBe(question)
  world.owner.key = '4'
  session.syncOwner()
  expect(state.draft).toBe('')
})
