/*
 * Feeds raw values, as the service would send them, to the readers of messages, files, recordings,
 * tool calls, tasks and stream events. The cases separate three outcomes: an odd field falls back
 * to a default, a record that cannot be used becomes null or is left out, and a contradictory or
 * unusable id or address throws. Local `read` helpers wrap a small valid input, so that a case
 * names just what differs from it.
 */
import { describe, expect, test } from 'vitest'
import { parseAgentConversation, parseAgentMessage } from './agentMessages'
import {
  parseAgentArtifacts,
  parseAgentAudioItem,
  parsePreviewUrl,
  toAgentAudioResource,
} from './agentResources'
import { isAskUserWaiting, parseAgentStep, parseAgentTask, parseTaskInput } from './agentTasks'
import { parseAgentToolCall } from './agentToolCalls'
import { readAgentPageItems } from './agentValues'
import { formatRedactedJson } from './redactedJson'
import { readTaskEvent } from './taskEvents'

describe('a message', () => {
  const message = { message_id: ' m1 ', role: 'user', content: 'Hello' }
  const read = (more: object) => parseAgentMessage({ ...message, ...more })

  test('needs an id and a role that the chat shows', () => {
    expect(read({})).toMatchObject({ id: 'm1', taskId: '', feedback: 0, resources: [] })
    // Each row breaks one condition of an otherwise valid message: a blank id, a role outside the
    // chat, a type shown elsewhere.
    const dropped = [{ message_id: ' ' }, { role: 'system' }, { message_type: 'task_reply' }]
    expect(dropped.map(read)).toEqual([null, null, null])
  })

  test('has what can be read of its fields', () => {
    // "", 2 and " " are skipped, and "Four" falls beyond the limit of three. The other odd values
    // have the wrong type, and each falls back on its own without spoiling the message.
    const suggested_questions = ['', 'One', 2, 'Two', ' ', 'Three', 'Four']
    const odd = read({ suggested_questions, feedback: '1', attachments_json: 'none', task_id: 7 })
    expect(odd).toMatchObject({ questions: ['One', 'Two', 'Three'], feedback: 0, taskId: '' })
  })

  test('refers to each recording and file once', () => {
    // Six entries leave three resources. The second "aud_1" is a duplicate, the null public_id
    // hides the usable ref "d2", and the bare text has no id. The title "main_audio" is a
    // placeholder, so the file name "Talk" takes its place.
    const attachments_json = [
      { type: 'audio', audio_public_id: 'aud_1', title: 'main_audio', file_name: 'Talk' },
      { type: 'audio', audio_public_id: 'aud_1', title: 'Again' },
      { type: 'document', ref: 'd1', filename: 'Plan.PDF' },
      { type: 'document', public_id: null, ref: 'd2' },
      { type: 'card', ref: 'c1', title: 'Notes', is_primary: true },
      'nothing',
    ]
    expect(read({ attachments_json })?.resources).toEqual([
      { id: 'aud_1', kind: 'audio', title: 'Talk', primary: false },
      {
        id: 'd1',
        kind: 'document',
        title: 'Plan.PDF',
        primary: false,
        mimeType: '',
        fileType: 'pdf',
        fileIcon: '/static/agent-files/pdf.png',
      },
      { id: 'c1', kind: 'card', title: 'Notes', primary: true },
    ])
    // The prefix "aud_" with nothing after it is no id, and one such recording makes the whole
    // message throw.
    const nameless = [{ type: 'audio', public_id: 'aud_' }]
    expect(() => read({ attachments_json: nameless })).toThrow('Missing audio public ID')
  })
})

// Type and icon are settled separately: "table.csv" has no fileType but still gets the icon for
// "excel". "a.b.JPEG" goes by its last extension in lower case. A chart outranks both the name
// "x.png" and its image type, and becomes an html document. A name without a sign of its type ends
// with the text icon.
test.each([
  [{ filename: 'a.b.JPEG' }, 'image', '', 'pic'],
  [{ filename: 'page', mime_type: 'text/HTML; charset=utf-8' }, 'document', 'html', 'html'],
  [
    { filename: 'x.png', artifact_type: 'chart', mime_type: 'image/png' },
    'document',
    'html',
    'html',
  ],
  [{ artifact_type: 'meeting_minutes' }, 'document', '', 'md'],
  [{ artifact_type: 'xlsx_file' }, 'document', 'xlsx', 'excel'],
  [{ content_type: 'application/msword' }, 'document', 'doc', 'word'],
  [{ filename: 'table.csv' }, 'document', '', 'excel'],
  [{ filename: 'what' }, 'document', '', 'text'],
])('the file %o is a %s of type "%s"', (file, kind, fileType, icon) => {
  const fileIcon = `/static/agent-files/${icon}.png`
  // The second entry repeats the id and the third has none, so one file must remain, with the
  // details of the first entry.
  const found = parseAgentArtifacts([{ artifact_id: 'f1', ...file }, { artifact_id: 'f1' }, {}])
  expect(found).toMatchObject([{ id: 'f1', kind, fileType, fileIcon }])
  expect(found).toHaveLength(1)
})

test('a recording goes by one id', () => {
  const base = { id: 'aud_1', kind: 'audio' as const, title: '' }
  // The negative duration is raised to 0, and the blank title of the base gives way to the name.
  expect(toAgentAudioResource({ duration: -3, name: 'Talk' }, base)).toMatchObject({
    title: 'Talk',
    durationSeconds: 0,
  })
  // Two different valid ids contradict each other; below, "x" is no recording id at all, so none
  // is left. The list reader answers the same "x" with null, because it checks the id before
  // building anything.
  expect(() => toAgentAudioResource({ public_id: 'aud_2' }, base)).toThrow('Mismatched')
  expect(() => toAgentAudioResource({}, { ...base, id: 'x' })).toThrow('Invalid Agent audio')
  expect(parseAgentAudioItem({ public_id: 'x' })).toBeNull()
})

describe('what a tool has found', () => {
  // Text is passed on as it is and anything else as JSON, so both forms of a result can be tried.
  // `more` is laid over the outer source, next to the call and not inside the result.
  const read = (name: string, result: unknown, more = {}) => {
    const call = { function: { name, arguments: '{"q":1}' } }
    const source = { call, result: typeof result === 'string' ? result : JSON.stringify(result) }
    return parseAgentToolCall({ ...source, ...more }, 'step:0', 'success')
  }

  // The order of preference shows from row to row: filled content wins over details; with blank
  // content the error is told as stage and message, without its code; then come the details,
  // indented; and with nothing at all the text is empty.
  test.each([
    ['plain words', 'plain words'],
    [{ a: 1 }, '{\n  "a": 1\n}'],
    [{ content: 'Found it', details: { a: 1 } }, 'Found it'],
    [{ content: ' ', error: { stage: 'fetch', code: 404, message: 'gone' } }, 'fetch · gone'],
    [{ content: '', details: { a: 1 } }, '{\n  "a": 1\n}'],
    [{ content: '' }, ''],
  ])('%j reads as %j', (result, text) => expect(read('read', result).resultText).toBe(text))

  test('is summed up by its tool', () => {
    // The emoji takes two UTF-16 units, so a cut after 40 units would split it. The expected text
    // ends after the 39 letters, with an ellipsis.
    const long = `${'x'.repeat(39)}🎉`
    // Null and lists are passed over, and the first four plain values make up the text: a, long,
    // yes and n. `fifth` comes too late, and `hits` has a field of its own.
    const details = { a: 'b', none: null, list: [1], long, yes: true, n: 0, fifth: 5, hits: 7 }
    expect(read('api_search', { details }).summary).toEqual({
      text: `a b · long ${'x'.repeat(39)}… · yes true · n 0`,
      hits: 7,
    })
    expect(read('api_search', {}).summary.hits).toBe(0)
    expect(read('bash', { stdout_len: 3, outputs: [1] }).summary).toMatchObject({
      stdoutBytes: 3,
      outputCount: 1,
    })
    const result = { sample: [{ id: 4, name: 'Talk' }] }
    expect(read('api_call', { result }).summary.samples).toEqual([{ id: '4', title: 'Talk' }])
  })

  test('is a failure when anybody says so', () => {
    // The status "success" handed in is overruled by is_error inside the result, and in the next
    // case by an error beside the call. That call has no id, so it goes by the one handed in.
    expect(read('read', { is_error: true }).status).toBe('failed')
    expect(read('read', 'fine', { error: { message: 'no' } })).toMatchObject({
      status: 'failed',
      error: 'no',
      id: 'step:0',
      argumentsText: '{\n  "q": 1\n}',
    })
    expect(read('read', 'fine').status).toBe('success')
  })
})

test('a task has its steps in order, and drops what it cannot name', () => {
  const step = { step_id: 's', status: 'running' }
  // The step with status "odd" is dropped although it has an id, and so is the empty one. The
  // steps arrive as b, a and must come out by index. A plan item is treated more gently: without
  // an index it takes its position, and the unknown status "new" becomes "pending".
  const task = parseAgentTask({
    task_id: 't1',
    status: 'running',
    resources: [{ resource_role: 'input' }, { resource_role: 'auto_main', public_ref: 'aud_9' }],
    plan: {
      steps: [
        { hint: 'Look', status: 'completed' },
        { index: 5, status: 'new' },
      ],
    },
    steps: [
      {
        ...step,
        step_id: 'b',
        index: 2,
        tool: { calls: [{ call: { function: { name: 'bash' } } }] },
      },
      { ...step, step_id: 'a', index: 1, skill: { name: 'sum up' }, body: { kind: 'odd' } },
      { ...step, status: 'odd' },
      {},
    ],
    result_json: {},
  })
  // The call without an id is named after its step and position, "b:0", and takes over the status
  // of the step.
  expect(task).toMatchObject({
    autoAudioRef: 'aud_9',
    plan: [
      { index: 0, title: 'Look', status: 'completed' },
      { index: 5, title: '', status: 'pending' },
    ],
    steps: [
      { id: 'a', capability: 'sum up', kind: 'tool', calls: [] },
      { id: 'b', capability: 'bash', calls: [{ id: 'b:0', status: 'running' }] },
    ],
  })
  // The key itself must be missing: mergeAgentTask spreads the newer task over the older, and a
  // key holding undefined would wipe out known citations.
  expect(task).not.toHaveProperty('citations')
  expect([{ task_id: 't' }, { status: 'success' }].map(parseAgentTask)).toEqual([null, null])
})

test('a step waits for the user when it has asked them', () => {
  const call = { call: { function: { name: 'ask_user' } } }
  const waits = (step: object) => {
    const read = parseAgentStep({ step_id: 's', ...step })
    return read && isAskUserWaiting(read)
  }
  // Calling ask_user is not enough; either the step or the call itself must be waiting. The call
  // may stand directly under `tool` or in its list of calls.
  expect(waits({ status: 'running', tool: call })).toBe(false)
  expect(waits({ status: 'waiting_user', tool: call })).toBe(true)
  const calls = [{ ...call, status: 'waiting_user' }]
  expect(waits({ status: 'running', tool: { calls } })).toBe(true)
})

test('what led to an answer can be asked again only if all of it can be read', () => {
  const file = { resource_type: 'image', public_id: 'i1' }
  // Its type cannot be read, but as an output it is no part of the question, so it is ignored
  // instead of making the input unusable.
  const made = { resource_type: 'odd', relation_type: 'output' }
  expect(parseTaskInput({ input_text: ' Why? ', resources: [file, made] })).toEqual({
    text: 'Why?',
    resources: [{ id: 'i1', kind: 'image', title: '', primary: false }],
  })
  // No text, no text with an empty list, an unknown kind, and a recording whose id is not valid.
  // One bad input refuses the whole, by null and not by a throw.
  const unusable = [
    {},
    { resources: [] },
    { input_text: 'Why?', resources: [{ ...file, resource_type: 'video' }] },
    { input_text: 'Why?', resources: [{ resource_type: 'audio', public_id: 'i1' }] },
  ]
  expect(unusable.map(parseTaskInput)).toEqual([null, null, null, null])
})

test('events of a stream are read for its own task', () => {
  // Text goes in unchanged, which allows the broken JSON "{" below and an answer whose leading
  // space must survive.
  const read = (type: string, data: unknown) => {
    const text = typeof data === 'string' ? data : JSON.stringify(data)
    return readTaskEvent({ type, data: text, lastEventId: '7' }, 't1')
  }
  const step = { step_id: 's', status: 'running' }
  expect(read('answer', ' a')).toEqual({ id: '7', kind: 'answer', text: ' a' })
  expect(read('step', step)).toMatchObject({ kind: 'step', taskId: 't1', step: { id: 's' } })
  // A payload without a task id is taken to belong to the stream's own task, "t1"; one that names
  // "t2" is ignored.
  expect(read('task', { status: 'running' })).toMatchObject({ kind: 'task', task: { id: 't1' } })
  const ignored = [
    read('ping', ''),
    read('step', '{'),
    read('step', { ...step, task_id: 't2' }),
    read('task', { status: 'running', task_id: 't2' }),
  ]
  expect(ignored).toEqual([null, null, null, null])
})

test('pages, conversations and addresses are read or refused', () => {
  expect(readAgentPageItems({ list: [1] })).toEqual([1])
  // `items` is present but no list, so the page is refused although `list` would be readable.
  expect(() => readAgentPageItems({ items: {}, list: [] })).toThrow('Invalid Agent page')
  const row = { conversation_id: 'c', created_at: 'then', last_message_at: '' }
  expect(parseAgentConversation(row)).toEqual({ id: 'c', title: '', updatedAt: 'then' })
  expect(() => parsePreviewUrl({ url: 'javascript:alert(1)' })).toThrow('Invalid Agent preview URL')
})

// Text that is no JSON comes back unchanged, leading space included. In JSON the secret keys
// vanish with their values, at the top and inside lists, whether written "accessToken" or
// "api-key".
test.each([
  ['hello', 'hello'],
  [' {not json', ' {not json'],
  [undefined, ''],
  [
    '{"accessToken":"x","b":[{"api-key":1,"c":2}]}',
    '{\n  "b": [\n    {\n      "c": 2\n    }\n  ]\n}',
  ],
])('%j is shown without its secrets', (value, text) => expect(formatRedactedJson(value)).toBe(text))
