/*
 * Checks how a later telling of a step, a task or a list of messages is folded into what the app
 * already holds. Small builders supply complete records, so a case spells out just the fields it
 * is about. Many checks use toBe instead of toEqual, because handing back the very same object is
 * part of what is promised.
 */
import { expect, test } from 'vitest'
import { mergeAgentStep, mergeAgentTask } from './agentMerge'
import type { AgentMessage, AgentStep, AgentTask, AgentToolCall } from './agentRecords'
import { reconcileMessages } from './messageMerge'

const call = (more: Partial<AgentToolCall>): AgentToolCall => ({
  id: 'c',
  name: 'read',
  purpose: '',
  status: 'running',
  argumentsText: '',
  resultText: '',
  hasResult: false,
  error: '',
  summary: { text: '' },
  ...more,
})

const step = (more: Partial<AgentStep> = {}): AgentStep => ({
  id: 's',
  index: 0,
  status: 'running',
  title: '',
  error: '',
  kind: 'tool',
  startedAt: '',
  finishedAt: '',
  capability: '',
  calls: [],
  ...more,
})

const task = (more: Partial<AgentTask> = {}): AgentTask => ({
  id: 't',
  conversationId: 'c',
  status: 'running',
  error: '',
  createdAt: 'then',
  ...more,
})

// Both sides pass through step(), so a newer side without a status is "running"; in the first row
// that must not undo "failed" or blank its error. In the second row the longer "abc" loses, since
// a pending text does not replace one that is already commentary.
test.each<[name: string, older: Partial<AgentStep>, newer: Partial<AgentStep>, merged: object]>([
  [
    'has ended once and for all',
    { status: 'failed', error: 'no' },
    { error: '' },
    { status: 'failed', error: 'no' },
  ],
  [
    'keeps what it has said',
    { body: { kind: 'commentary', text: 'a' } },
    { body: { kind: 'pending', text: 'abc' } },
    { body: { text: 'a' } },
  ],
  [
    'says more and more',
    { body: { kind: 'pending', text: 'a' } },
    { body: { kind: 'pending', text: 'ab' } },
    { body: { text: 'ab' } },
  ],
  [
    'keeps a result that a shorter telling leaves out',
    { calls: [call({ hasResult: true, resultText: 'a' })], detailLoaded: true, costMs: 3 },
    { calls: [call({ status: 'success' })] },
    { calls: [{ resultText: 'a' }], detailLoaded: true, costMs: 3 },
  ],
])('a step %s', (_name, older, newer, merged) =>
  expect(mergeAgentStep(step(older), step(newer))).toMatchObject(merged),
)

test('a task has ended once and for all, unless it may be reopened', () => {
  const failed = task({ status: 'failed', error: 'no', errorCode: 'x', finishedAt: 'now' })
  expect(mergeAgentTask(failed, task())).toBe(failed)
  expect(mergeAgentTask(task(), task({ status: 'pending' })).status).toBe('running')
  const asking = task({ status: 'waiting_user', persistentInteractions: true })
  expect(mergeAgentTask(failed, asking)).toBe(failed)
  const reopened = { status: 'waiting_user', error: '', errorCode: '', finishedAt: '' }
  // With the third argument the waiting snapshot reopens the task, and the error, its code and the
  // end time are blanked instead of carried over from the failure.
  expect(mergeAgentTask(failed, asking, true)).toMatchObject(reopened)
  expect(mergeAgentTask(task({ id: 'other', status: 'success' }), task())).toEqual(task())
})

test('a task keeps what a shorter telling leaves out, and all that is the same', () => {
  const first = step({ id: 'a', index: 1 })
  const known = task({ steps: [first], totalTokens: 5, plan: [], finishedAt: 'x' })
  // The empty createdAt falls back to "then", and fields the newer snapshot lacks survive from the
  // older. Step "b" has index 0 and "a" has 1, so the newcomer sorts first.
  const merged = mergeAgentTask(known, task({ createdAt: '', steps: [step({ id: 'b' })] }))
  expect(merged).toMatchObject({ createdAt: 'then', totalTokens: 5, plan: [], finishedAt: 'x' })
  expect(merged.steps?.map(({ id }) => id)).toEqual(['b', 'a'])
  expect(merged.steps?.[1]).toBe(first)
  // A clone shares no object with the original, so getting `known` back shows that the comparison
  // goes by value.
  const same = structuredClone(known)
  expect(mergeAgentTask(known, same)).toBe(known)
})

const message = (id: string, more: Partial<AgentMessage> = {}): AgentMessage => ({
  id,
  taskId: id,
  role: 'assistant',
  content: id,
  createdAt: '',
  messageType: '',
  feedback: 0,
  resources: [],
  questions: [],
  ...more,
})

test('messages that are known stay the same objects, in the order of the service', () => {
  const [a, b] = [message('a'), message('b')]
  const current = [a, b]
  expect(reconcileMessages(current, structuredClone(current))).toBe(current)
  // Order and length of the list change, yet b is updated in place: its new rating and content
  // show through the old reference. "c" is told twice and listed once.
  const rated = message('b', { feedback: 1, content: 'more' })
  const next = reconcileMessages(current, [rated, message('c'), message('a'), message('c')])
  expect(next.map(({ id }) => id)).toEqual(['b', 'c', 'a'])
  expect(next[0]).toBe(b)
  expect(b).toMatchObject({ feedback: 1, content: 'more' })
})

test('what the user is doing to a message is not undone by reading it again', () => {
  const resources = [{ id: 'p', kind: 'image' as const, title: 'Mine', previewUrl: '/mine.png' }]
  // The two tellings of this question share role and task id, but neither id nor content. The
  // known object takes over the id "m1" and keeps its own picture.
  const asked = message('pending', { role: 'user', taskId: 't', resources })
  // While feedbackPending is set, the 0 that the service still tells does not replace the user's
  // 1.
  const rated = message('b', { feedback: 1, feedbackPending: true })
  const theirs = [{ id: 'p', kind: 'document' as const, title: '' }]
  const [known, answer] = reconcileMessages(
    [asked, rated],
    [message('m1', { role: 'user', taskId: 't', resources: theirs }), message('b')],
  )
  expect(known).toBe(asked)
  expect(known).toMatchObject({ id: 'm1', resources })
  expect(answer?.feedback).toBe(1)
})

test('what was found out about a file of an answer is kept', () => {
  const found = { id: 'f', kind: 'image' as const, title: 'Sales', previewUrl: 'https://a/b' }
  const answer = message('a', { resources: [{ ...found, fileSize: 3 }] })
  // Vaguer than what is known: its kind and empty title must not win, but its fileVersion is new
  // and is added.
  const again = { id: 'f', kind: 'document' as const, title: '', fileVersion: 2 }
  reconcileMessages([answer], [message('a', { resources: [again] })])
  expect(answer.resources).toEqual([{ ...found, fileSize: 3, fileVersion: 2 }])
})
