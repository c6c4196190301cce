/*
 * Runs a whole agent session against a scripted assistant under fake timers, and checks how a
 * task's questions are found, answered, sent again and kept. Every test begins with askedBy, which
 * leaves a session whose task waits for the user. The tests then change what the assistant will
 * tell through asked and tasks, or what happens on the way through world, and let the session read
 * it by a load or by passing time. They judge by the session's state and by assistant.replies,
 * which holds the replies that got through.
 */
import { beforeEach, expect, onTestFinished, test, vi } from 'vitest'
import { scriptedAssistant } from '@/testing/assistant'
import { buildAgentSession } from './buildAgentSession'

// Vitest runs the returned function after each test, so a failing test leaves no fake clock to the
// next.
beforeEach(() => {
  vi.useFakeTimers()
  return () => vi.useRealTimers()
})

const pass = (ms: number) => vi.advanceTimersByTimeAsync(ms)
const taskId = 'task1'

const pending = { kind: 'confirm', status: 'pending', actions: ['approve', 'reject', 'revise'] }
const summary = {
  ...pending,
  interaction_id: 'summary',
  payload: { kind: 'system_summary_apply', operation_id: 'op1', before: 'Old', content: 'New' },
}
const question = {
  ...pending,
  interaction_id: 'question',
  kind: 'input',
  actions: ['submit'],
  payload: { title: 'Which?', input: { mode: 'text' } },
}

/** A task that waits for the user. */
async function askedBy(...interactions: { interaction_id: string }[]) {
  // Two calls in one test share no assistant and no session, so what passes from one to the other
  // passes through storage.
  const assistant = scriptedAssistant()
  const session = buildAgentSession({ kind: 'global' }, assistant.hooks)
  await session.resume()
  onTestFinished(session.pause)
  await session.send('Improve it')
  Object.assign(assistant.tasks.get(taskId) ?? {}, { persistent_interactions: true })
  // Copies, because tests change a row in place and the constants above must stay as they are for
  // the others.
  assistant.asked.set(
    taskId,
    interactions.map((interaction) => ({ ...interaction })),
  )
  // One millisecond past five seconds, so that the waiting task and its rows have been read before
  // a test goes on.
  await pass(5001)
  const { state } = session
  const type = (text: string) =>
    session.updateInteractionDraft({ taskId, interactionId: 'question', patch: { text } })
  return { assistant, world: assistant.world, session, state, type }
}

test('a question is found while its task runs, and answered', async () => {
  const { assistant, session, state, type } = await askedBy(question)
  expect(state.messages[0]?.process?.status).toBe('waiting_user')
  // Nothing is typed yet, so no reply can be built: the error is set and nothing is sent, which is
  // why replies holds a single entry further down.
  await session.replyInteraction(taskId, 'question', 'submit')
  expect(state.interactions.errors[taskId]?.kind).toBe('failed')
  type('The first')
  await session.replyInteraction(taskId, 'question', 'submit')
  expect(assistant.replies).toEqual([{ action: 'submit', payload: { text: 'The first' } }])
  expect(state.interactions).toMatchObject({ submitting: '', errors: {}, uncertain: {} })
  expect(state.messages[0]?.process?.status).toBe('running')
})

test('a reply that got lost is only sent again as it was', async () => {
  const { assistant, world, session, state, type } = await askedBy(question)
  type('The first')
  // The reply is lost before the assistant gets it. The session can't tell, so it keeps the body
  // with "The first" and locks the draft.
  world.loses = { reply: 'question' }
  await session.replyInteraction(taskId, 'question', 'submit')
  expect(state.interactions.errors[taskId]?.kind).toBe('uncertain')
  world.loses = {}
  type('The second')
  // The action skip is passed over while a reply is uncertain: the kept submit goes out again,
  // with "The first" and not "The second".
  await session.replyInteraction(taskId, 'question', 'skip')
  expect(assistant.replies).toEqual([{ action: 'submit', payload: { text: 'The first' } }])
  expect(state.interactions).toMatchObject({ errors: {}, uncertain: {} })
})

test('a reply whose answer got lost has arrived, as a look shows', async () => {
  const { assistant, world, session, state } = await askedBy(summary)
  // Here the assistant gets the reply and only its answer is lost. The load after it shows a row
  // that no longer allows approve, so both the uncertain body and the error go.
  world.loses = { reply: 'answer' }
  await session.replyInteraction(taskId, 'summary', 'approve')
  expect(assistant.replies).toHaveLength(1)
  expect(state.interactions).toMatchObject({ submitting: '', errors: {}, uncertain: {} })
})

test('what has become outdated while its reply was unclear can be made anew', async () => {
  const { assistant, world, session, state } = await askedBy(summary)
  world.loses = { reply: 'question' }
  await session.replyInteraction(taskId, 'summary', 'approve')
  world.loses = {}
  // A stale row no longer allows approve, so the next load drops the uncertain body. Otherwise
  // retry_generation would be replaced by the old approve.
  Object.assign(assistant.asked.get(taskId)?.[0] ?? {}, { status: 'stale', can_regenerate: true })
  await session.loadInteractions(taskId)
  expect(state.interactions.uncertain).toEqual({})
  await session.replyInteraction(taskId, 'summary', 'retry_generation')
  expect(assistant.replies).toEqual([{ action: 'retry_generation' }])
})

test('a proposal of an earlier question that is made anew gets there', async () => {
  const { assistant, session, state } = await askedBy(summary)
  const outdated = { ...summary, status: 'stale', can_regenerate: true }
  assistant.asked.set(taskId, [outdated])
  Object.assign(assistant.tasks.get(taskId) ?? {}, { status: 'failed' })
  await pass(5000)
  await session.send('What else?')
  Object.assign(assistant.tasks.get(taskId) ?? {}, { status: 'running' })
  await session.replyInteraction(taskId, 'summary', 'retry_generation')
  await pass(1)
  expect(state.messages[0]?.process?.status).toBe('running')

  Object.assign(assistant.tasks.get(taskId) ?? {}, { status: 'waiting_user' })
  assistant.asked.set(taskId, [
    { ...outdated, status: 'superseded', can_regenerate: false },
    { ...summary, interaction_id: 'newer' },
  ])
  await pass(5000)
  expect(state.interactions.rows[taskId]).toMatchObject([{}, { id: 'newer', status: 'pending' }])
  await session.replyInteraction(taskId, 'newer', 'approve')
  assistant.say(taskId, 'It is changed.')
  assistant.finish(taskId)
  await pass(5000)
  expect(state.messages.map(({ content }) => content)).toEqual([
    'Improve it',
    'It is changed.',
    'What else?',
  ])
  expect(state.messages[0]?.process?.status).toBe('success')
})

test('why a reply was refused stands there until the next try', async () => {
  const { assistant, session, state } = await askedBy(summary)
  const { replyInteraction } = assistant.hooks.api
  const refusal = { code: 409, message: 'Still listening', data: null }
  assistant.hooks.api.replyInteraction = async () => refusal
  await session.replyInteraction(taskId, 'summary', 'approve')
  // Long enough for more loads. A load that succeeds clears the error unless a refusal is kept for
  // an action that the row still allows.
  await pass(10_000)
  expect(state.interactions.errors[taskId]?.message).toBe('Still listening')
  Object.assign(assistant.hooks.api, { replyInteraction })
  await session.replyInteraction(taskId, 'summary', 'approve')
  expect(state.interactions.errors).toEqual({})
})

test('nobody agrees to a text that has changed since they saw it', async () => {
  const { assistant, world, session, state } = await askedBy(summary)
  // Runs after the user's tap and before the request goes out. The text changes from "New" to
  // "Newer" meanwhile, so the reply is given up without being sent.
  world.authorize = async () => {
    const payload = { ...summary.payload, content: 'Newer' }
    assistant.asked.set(taskId, [{ ...summary, payload }])
    await session.loadInteractions(taskId)
  }
  await session.replyInteraction(taskId, 'summary', 'approve')
  expect(assistant.replies).toEqual([])
  expect(state.interactions).toMatchObject({ submitting: '', errors: {} })
})

test('a reply is sent although its page closes at once, but not for somebody else', async () => {
  const { assistant, world, session } = await askedBy(summary, question)
  const replied = session.replyInteraction(taskId, 'summary', 'approve')
  session.reset()
  session.pause()
  await replied
  expect(assistant.replies).toEqual([{ action: 'approve' }])

  const other = await askedBy(summary)
  // The owner changes between the tap and the request, and the reply of the first owner must not
  // go out under the second.
  other.world.authorize = async () => void (other.world.owner.key = '2')
  await other.session.replyInteraction(taskId, 'summary', 'approve')
  expect(other.assistant.replies).toEqual([])
  expect(world.requests.filter((name) => name === 'reply')).toHaveLength(1)
})

test('an answer that was begun is still there when the app has ended, until it is sent', async () => {
  const before = await askedBy(question)
  before.type('Half a thou')
  const { session, state } = await askedBy(question)
  expect(state.interactions.drafts.question?.text).toBe('Half a thou')
  await session.replyInteraction(taskId, 'question', 'submit')
  const after = await askedBy(question)
  expect(after.state.interactions.drafts.question?.text).toBe('')
})

test('what was answered elsewhere stays answered, and keeps what was typed until then', async () => {
  const { assistant, session, state, type } = await askedBy(question)
  type('Half a thou')
  await session.loadInteractions(taskId)
  expect(state.interactions.drafts.question?.text).toBe('Half a thou')
  const tell = (status: string, text: string) =>
    assistant.asked.set(taskId, [{ ...question, status, answer: { text } }])
  tell('answered', 'The third')
  await session.loadInteractions(taskId)
  // An older pending row that comes in after an answered one must change nothing.
  tell('pending', '')
  await session.loadInteractions(taskId)
  expect(state.interactions.rows[taskId]?.[0]?.status).toBe('answered')
  expect(state.interactions.drafts.question?.text).toBe('The third')
})

test('what came of an approved change is told once', async () => {
  const { assistant, world, session } = await askedBy(summary)
  await session.replyInteraction(taskId, 'summary', 'approve')
  // The status projecting is no outcome by itself. The receipt's op1 matches the proposal's own
  // op1, and that makes it succeeded.
  const receipt = { operation_id: 'op1', resource_ref: 'audio:aud_1:summary' }
  Object.assign(assistant.asked.get(taskId)?.[0] ?? {}, {
    execution: { status: 'projecting', receipt },
  })
  await session.loadInteractions(taskId)
  await session.loadInteractions(taskId)
  expect(world.tracked.filter((event) => event === 'executionResult')).toHaveLength(1)
})

test('a page is read once for all who ask, and not at all when part of it can not be', async () => {
  const { assistant, world, session, state } = await askedBy(question)
  const count = () => world.requests.filter((name) => name === 'interactions').length
  const before = count()
  // The second call finds the first under way and gets its promise, so the count rises by one, not
  // two.
  await Promise.all([session.loadInteractions(taskId), session.loadInteractions(taskId)])
  expect(count()).toBe(before + 1)
  // The second row has no id and can't be read, so the whole page is refused and the one row known
  // before stays.
  assistant.asked.set(taskId, [{ ...question }, { ...question, interaction_id: '' }])
  expect(await session.loadInteractions(taskId)).toBe(false)
  expect(state.interactions.errors[taskId]?.kind).toBe('failed')
  expect(state.interactions.rows[taskId]).toHaveLength(1)
})
