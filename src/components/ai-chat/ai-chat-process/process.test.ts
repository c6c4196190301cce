import { expect, test } from 'vitest'
import type { AgentInteraction } from '@/common/agent/agentInteractions'
import type { AgentStep, AgentStepStatus } from '@/common/agent/agentRecords'
import { selectAgentTexts } from '@/common/agent/agentTexts'
import {
  sampleCall,
  sampleInteraction,
  sampleStep,
  sampleTask,
  sampleThought,
} from '@/testing/agentSamples'
import { buildProcessEntries } from './processEntries'
import {
  currentActionText,
  elapsedText,
  formatTokenCount,
  processGroupStatus,
  processGroupTitle,
} from './processTexts'
import { buildStepTitle, toolGlyphName } from './stepTitles'

const copy = selectAgentTexts('en-US')

test.each([
  ['read', '读取会议纪要；下一步：整理待办', 'Read file：整理待办', '整理待办'],
  ['read', '{"path": "a"}', 'Read file', 'Read file'],
  ['api_call', 'the mime_type of it', 'API request', 'API request'],
  ['web_search', 'web_search', 'Search the web', 'Search the web'],
  ['calendar_sync', ' Check   calendar', 'calendar_sync：Check calendar', 'Check calendar'],
  ['constructor', '', 'constructor', 'constructor'],
])('a call of %s for "%s" is "%s"', (name, purpose, whole, bare) => {
  const call = sampleCall({ name, purpose })
  expect(buildStepTitle(sampleStep(1), copy, call)).toBe(whole)
  expect(buildStepTitle(sampleStep(1), copy, call, true)).toBe(bare)
})

const using = (index: number, name: string, argumentsText = '') =>
  sampleStep(index, { calls: [sampleCall({ id: `call${index}`, name, argumentsText })] })
const skill = sampleStep(9, { kind: 'skill', calls: [], title: 'Minutes' })

test('a group has the picture of its tool', () => {
  expect(toolGlyphName([using(1, 'read'), using(2, 'read')])).toBe('duquwenjian')
  expect(toolGlyphName([using(1, 'read'), using(2, 'write')])).toBe('duogongjutiaoyong')
  expect(toolGlyphName([using(1, 'calendar_sync')])).toBe('tiaoyongjiekou')
  expect(toolGlyphName([using(1, 'read'), skill])).toBe('')
  expect(buildStepTitle(skill, copy)).toBe('Skill：Minutes')
})

const question = (id: string, changes: Partial<AgentInteraction> = {}) =>
  sampleInteraction({ id, ...changes })

const at = (minute: number) => `2026-03-05T09:0${minute}:00Z`
const silent = sampleStep(2, { kind: 'observation', calls: [] })
const atOnce = (step: AgentStep) => ({ ...step, index: 1 })
const secondStep = { ...using(2, 'read'), startedAt: at(4) }

test.each<[string, AgentStep[], AgentInteraction[], string[]]>([
  ['steps in a row', [using(2, 'read'), using(1, 'write')], [], ['step1 step2']],
  [
    'steps that began together',
    [using(2, 'read'), using(1, 'read')].map(atOnce),
    [],
    ['step1 step2'],
  ],
  ['nothing said', [using(1, 'read'), silent, using(3, 'read')], [], ['step1 step3']],
  ['something said', [using(1, 'read'), sampleThought(2, 'So.')], [], ['step1', 'So.']],
  [
    'a change',
    [using(1, 'read'), using(2, 'api_call', '{"method" : "post"}'), using(3, 'read')],
    [],
    ['step1', 'step2', 'step3'],
  ],
  [
    'a request that changes nothing',
    [using(1, 'read'), using(2, 'api_call', '{"method": "GET"}')],
    [],
    ['step1 step2'],
  ],
  [
    'a question of a step',
    [using(1, 'read'), using(2, 'read'), using(3, 'read')],
    [question('q', { toolCallId: 'call2' })],
    ['step1', 'step2', 'interaction:q', 'step3'],
  ],
  [
    'questions by their time',
    [using(1, 'read'), sampleThought(2, 'So.'), { ...secondStep, id: 'step3', index: 3 }],
    [
      question('late', { createdAt: at(5) }),
      question('undated'),
      question('b', { createdAt: at(2) }),
      question('a', { createdAt: at(2) }),
    ],
    [
      'step1',
      'So.',
      'interaction:a',
      'interaction:b',
      'step3',
      'interaction:undated',
      'interaction:late',
    ],
  ],
])('the way to an answer shows %s', (_, steps, questions, shown) => {
  const entries = buildProcessEntries(steps, questions).map((entry) => {
    if (entry.kind === 'interaction') return entry.id
    return entry.kind === 'thought' ? entry.text : entry.steps.map(({ id }) => id).join(' ')
  })
  expect(entries).toEqual(shown)
})

const withCalls = (...statuses: AgentStepStatus[]) => [
  sampleStep(1, { calls: statuses.map((status) => sampleCall({ status, name: 'read' })) }),
]

test.each<[AgentStepStatus[], AgentStepStatus, AgentStepStatus]>([
  [['failed', 'success'], 'success', 'success'],
  [['failed', 'running'], 'running', 'failed'],
  [['skipped', 'pending'], 'pending', 'pending'],
  [['running', 'waiting_user'], 'waiting_user', 'running'],
  [['skipped'], 'skipped', 'skipped'],
])('calls that are %j count as %s, afterwards as %s', (statuses, live, over) => {
  expect(processGroupStatus(withCalls(...statuses), true)).toBe(live)
  expect(processGroupStatus(withCalls(...statuses), false)).toBe(over)
})

test('what was under way when the task ended is told as interrupted or skipped', () => {
  const purpose = 'Read the transcript of the weekly meeting'
  const title = (status: AgentStepStatus, isLive: boolean) =>
    processGroupTitle(withCalls(status), isLive, copy)
  expect(title('running', true)).toBe(`Running: ${purpose}`)
  expect(title('running', false)).toBe(`Interrupted: ${purpose}`)
  expect(title('pending', false)).toBe(`Skipped: ${purpose}`)
  expect(title('success', false)).toBe(purpose)
  expect(processGroupTitle(withCalls('failed', 'failed'), false, copy)).toBe(
    'Failed: Execute 2 steps',
  )
})

test('the last call that runs is what the assistant does now', () => {
  const running = sampleStep(2, {
    status: 'running',
    calls: [sampleCall({ name: 'web_search', purpose: 'Venues', status: 'running' })],
  })
  expect(currentActionText([using(1, 'read'), running, silent], copy, true)).toBe(
    'Running: Search the web：Venues',
  )
  expect(currentActionText([using(1, 'read')], copy, false)).toBe(copy.processContinuing)
  expect(currentActionText([using(1, 'read')], copy, true)).toBe('')
  const talking = { ...sampleThought(3, 'Now then'), status: 'running' } as const
  expect(currentActionText([talking], copy, false)).toBe('')
})

test.each([
  [59_400, '59s'],
  [59_600, '1m0s'],
  [3_660_000, '61m0s'],
  [-5000, '0s'],
])('after %i ms it says %s', (passed, text) => {
  const task = sampleTask({ status: 'running', createdAt: at(0), finishedAt: '' })
  const now = Date.parse(at(0)) + passed
  expect(elapsedText(task, now)).toBe(text)
  expect(elapsedText({ ...task, status: 'success' }, now)).toBe('')
  const day = 86_400_000
  expect(elapsedText({ ...task, sentAt: Date.parse(at(0)) + day }, now + day)).toBe(text)
})

test('tokens are counted in thousands', () => {
  expect([999, 1500, 9999, 12_345].map(formatTokenCount)).toEqual(['999', '1.5k', '10.0k', '12k'])
})
