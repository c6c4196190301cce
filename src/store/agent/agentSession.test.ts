import { beforeEach, expect, onTestFinished, test, vi } from 'vitest'
import { scriptedAssistant } from '@/testing/assistant'
import { buildAgentSession } from './buildAgentSession'

beforeEach(() => {
  vi.useFakeTimers()
  return () => vi.useRealTimers()
})

const pass = (ms: number) => vi.advanceTimersByTimeAsync(ms)

async function openChat() {
  const assistant = scriptedAssistant()
  const session = buildAgentSession({ kind: 'global' }, assistant.hooks)
  await session.resume()
  onTestFinished(session.pause)
  const said = () => session.state.messages.map(({ content }) => content)
  return { assistant, session, state: session.state, said }
}

test('a question is answered word by word, and the answer becomes a message', async () => {
  const { assistant, session, state, said } = await openChat()
  const sent = session.send('What was decided?')
  expect(state.optimistic?.content).toBe('What was decided?')
  await sent
  expect(state).toMatchObject({ optimistic: null, draft: '', title: 'What was decided?' })
  await pass(1)
  expect(state.connection).toBe('live')
  assistant.say('task1', 'To ')
  assistant.say('task1', 'wait.')
  expect(state.answer).toBe('')
  await pass(100)
  expect(state.answer).toBe('To wait.')
  assistant.finish('task1')
  await pass(1)
  expect(said()).toEqual(['What was decided?', 'To wait.'])
  expect(state).toMatchObject({ answer: '', connection: 'idle', task: { status: 'success' } })
  expect(session.busy()).toBe(false)
})
