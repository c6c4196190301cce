/*
 * Follows the assistant of one record's page from opening to leaving and coming back. `openTab`
 * builds the real session logic on a scripted assistant and hands it to `createDetailAiSession`
 * through the mocked factory. A chat left with a question on its way outlives its page in module
 * state, so each test has to end by disposing of its last tab.
 */
import { afterEach, expect, onTestFinished, test, vi } from 'vitest'
import { scriptedAssistant } from '@/testing/assistant'
import { buildAgentSession } from './buildAgentSession'
import { createAgentSession } from './createAgentSession'
import { createDetailAiSession } from './detailAiSession'

// Vitest hoists this above the imports, so `detailAiSession` gets the mock as well.
vi.mock('./createAgentSession', () => ({ createAgentSession: vi.fn<typeof createAgentSession>() }))

const weekly = { id: 'aud_1', title: 'Weekly meeting' }

function openTab(blockedText = '') {
  const assistant = scriptedAssistant()
  vi.mocked(createAgentSession).mockImplementation((context, options) =>
    buildAgentSession(context, {
      ...assistant.hooks,
      // Keeps the page's own objection, which throws when there is a blocking text, but leaves out
      // the workspace and team checks.
      authorize: async () => options?.beforeAuthorize?.(),
    }),
  )
  const tab = createDetailAiSession(
    () => weekly,
    () => blockedText,
  )
  leave = tab.dispose
  return { ...assistant, ...tab, state: tab.session.state }
}

let leave = () => {}
// The wrapper reads `leave` when the test ends; passing `leave` itself would register the empty
// function.
afterEach(() => leave())

test('the latest conversation about a record opens, once there is a network', async () => {
  const { isReady, start, state, ask, world } = openTab()
  ask('c1', 'What was decided?')
  world.isOnline = false
  await start()
  expect(isReady.value).toBe(false)
  expect(state.historyError.kind).toBe('offline')

  world.isOnline = true
  // Both calls wait for `resume`; the first to go on sets `isStarting` and the second returns
  // there, hence the single request for conversations below.
  await Promise.all([start(), start()])
  expect(isReady.value).toBe(true)
  expect(state).toMatchObject({
    conversationId: 'c1',
    messages: [{ content: 'What was decided?' }],
  })
  expect(world.requests.filter((name) => name === 'conversations')).toHaveLength(1)
})

test('who leaves while it loads finds nothing open behind them', async () => {
  const { isReady, start, dispose, state, ask, streams } = openTab()
  ask('c1', 'What was decided?')
  const starting = start()
  // Runs before `start` gets past its first await, so `start` finds `isOver` set and loads no
  // history.
  dispose()
  await starting
  expect(isReady.value).toBe(false)
  expect(state.messages).toEqual([])
  expect(streams.size).toBe(0)
})

test('a question that was left on its way looks so to who comes back, and arrives there', async () => {
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })
  onTestFinished(() => void vi.useRealTimers())
  const pass = (ms: number) => vi.advanceTimersByTimeAsync(ms)
  const { start, dispose, session, state, world, streams, ask, finish } = openTab()
  ask('c1', 'Who was there?')
  finish('task1')
  await start()
  world.takes.send = 20_000
  void session.send('What was decided?')
  await pass(1000)
  // The question is still optimistic, so the chat is kept for the next page instead of being
  // reset.
  dispose()
  await pass(1000)

  // Not through `openTab`, which would script a new assistant. The same record and owner yield the
  // same session, ready at once because it has messages.
  const again = createDetailAiSession(
    () => weekly,
    () => '',
  )
  leave = again.dispose
  expect([again.session, again.isReady.value]).toEqual([session, true])
  void again.start()
  expect(state).toMatchObject({ draft: '', optimistic: { content: 'What was decided?' } })
  // Two of the 20 seconds have gone, so this outlasts the other 18.
  await pass(20_000)
  expect(state.optimistic).toBeNull()
  expect(state.messages.at(-1)?.content).toBe('What was decided?')
  expect(streams.size).toBe(1)

  // Once it has arrived, the chat is loaded as every other one is.
  again.dispose()
  expect(openTab().session).not.toBe(session)
})

test('nothing is asked about a record that is not transcribed, and the chat says why', async () => {
  const { start, session, state, world } = openTab('Not transcribed yet')
  await start()
  // The blocking text is thrown before anything is sent; it becomes the error, and the question
  // stays in the draft.
  await session.send('What was decided?')
  expect(world.requests).not.toContain('send')
  expect(state).toMatchObject({
    error: { message: 'Not transcribed yet' },
    draft: 'What was decided?',
  })
})
