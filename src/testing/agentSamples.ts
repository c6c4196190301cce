/*
 * Builds complete agent records for tests: tool calls, steps, tasks, citations and interactions.
 * Where a builder takes `changes`, it spreads them last over its defaults, so a test names only
 * what matters to it. The spread is shallow: a nested object or list in the changes replaces the
 * default whole.
 */
import type { AgentInteraction } from '@/common/agent/agentInteractions'
import type {
  AgentCitation,
  AgentStep,
  AgentTask,
  AgentToolCall,
} from '@/common/agent/agentRecords'

// What the assistant might have done.

const call: AgentToolCall = {
  id: 'call1',
  name: 'read',
  purpose: 'Read the transcript of the weekly meeting',
  status: 'success',
  argumentsText: '{"path": "weekly.md", "api_key": "not for everybody"}',
  resultText: 'Mara: The budget for the summer is settled.\nJonas: Then let us book the venue.',
  hasResult: true,
  error: '',
  summary: { text: '' },
}

/**
 * Calls share the one `summary` object unless the changes bring their own, so replace it rather
 * than write into it.
 */
export const sampleCall = (changes: Partial<AgentToolCall> = {}): AgentToolCall => ({
  ...call,
  ...changes,
})

/**
 * The index names both the step and its call: 3 gives `step3` holding `call3`.
 */
export const sampleStep = (index: number, changes: Partial<AgentStep> = {}): AgentStep => ({
  id: `step${index}`,
  index,
  status: 'success',
  title: '',
  error: '',
  kind: 'tool',
  startedAt: '2026-03-05T09:00:00Z',
  finishedAt: '2026-03-05T09:00:04Z',
  capability: '',
  calls: [{ ...call, id: `call${index}` }],
  ...changes,
})

/**
 * The calls are emptied because `sampleStep` would otherwise put a tool call into the thought.
 */
export const sampleThought = (index: number, text: string): AgentStep =>
  sampleStep(index, { kind: 'observation', calls: [], body: { kind: 'commentary', text } })

/**
 * By default it ran from 09:00:00 to 09:02:05, which is 125 seconds.
 */
export const sampleTask = (changes: Partial<AgentTask> = {}): AgentTask => ({
  id: 'task1',
  conversationId: 'conversation1',
  status: 'success',
  error: '',
  createdAt: '2026-03-05T09:00:00Z',
  finishedAt: '2026-03-05T09:02:05Z',
  ...changes,
})

export const sampleCitation = (
  number: number,
  changes: Partial<AgentCitation> = {},
): AgentCitation => ({
  id: `c${number}`,
  taskId: 'task1',
  source: 'audio',
  module: 'transcript',
  number,
  label: '05:07',
  title: 'Weekly meeting',
  quote: 'The budget for the summer is settled.',
  resourceRef: '',
  audioPublicId: 'aud_1',
  verified: true,
  url: '',
  hostname: '',
  favicon: '',
  ...changes,
})

/** A question that was answered. */
export const sampleInteraction = (changes: Partial<AgentInteraction> = {}): AgentInteraction => ({
  id: 'interaction1',
  taskId: 'task1',
  stepId: '',
  toolCallId: '',
  createdAt: '',
  kind: 'input',
  status: 'answered',
  execution: '',
  title: '',
  capability: '',
  operation: '',
  resourceRef: '',
  actions: [],
  before: '',
  after: '',
  canRegenerate: false,
  answeredText: '',
  answeredOptionIds: [],
  ...changes,
})
