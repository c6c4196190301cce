/*
 * Turns raw service answers into interactions with the app's own `parseAgentInteraction`, so tests
 * see what the reader makes of them. `asked` adds what the samples have in common, and small
 * helpers build options, questions, summaries and mind map topics. The samples are parsed once,
 * when the module loads, and tests share the results. Helpers that are constants must therefore
 * stand above the samples that use them.
 */
import { parseAgentInteraction } from '@/common/agent/interactionReader'
import type { AgentInteraction } from '@/common/agent/agentInteractions'

// What the assistant might ask and propose, as the service tells it.

type Source = Record<string, unknown> & { payload?: object }

/**
 * The source is spread last, so it can replace any default: a sample that names neither kind nor
 * status is a pending confirmation. An answer the reader gives nothing for throws while the module
 * loads, so a broken sample shows at once and by its id.
 */
function asked(id: string, source: Source): AgentInteraction {
  const interaction_id = `sample-${id}`
  const known = { interaction_id, kind: 'confirm', status: 'pending', actions: proposal }
  const interaction = parseAgentInteraction({ ...known, ...source }, 'task1')
  if (!interaction) throw new Error(`${id} can't be read`)
  return interaction
}

/**
 * `asked` reads this when it is called, so it has to be set before the first sample below, though
 * not before the function.
 */
const proposal = ['approve', 'reject', 'revise']

/**
 * Ids are the positions as text, and the first option is recommended: 'Half a page' becomes option
 * '0', 'One page' option '1'.
 */
const choices = (...labels: string[]) =>
  labels.map((label, at) => ({ option_id: `${at}`, label, recommended: at === 0 }))

const single = { mode: 'single', options: choices('Half a page', 'One page', 'Two pages') }
const multiple = {
  mode: 'multiple',
  min_choices: 1,
  max_choices: 2,
  allow_other: true,
  options: choices('Decisions', 'Open questions', 'Who said what'),
}

const question = (title: string, input: object) => ({
  kind: 'input',
  actions: ['submit'],
  payload: { title, input },
})

/**
 * `several` carries a list under `questions`, each with its own `question_id`, where the others
 * have a single title and input. In `answered`, the option id '1' points to 'One page', so
 * reordering the labels of `single` changes what was answered.
 */
export const sampleQuestions = {
  single: asked('single', question('How long should the summary be?', single)),
  other: asked('other', question('How long should it be?', { ...single, allow_other: true })),
  multiple: asked('multiple', question('What should it cover?', multiple)),
  text: asked('text', question('Who is it for?', { mode: 'text' })),
  several: asked('several', {
    kind: 'input',
    actions: ['submit'],
    payload: {
      questions: [
        { question_id: 'length', title: 'How long should it be?', input: single },
        { question_id: 'content', title: 'What should it cover?', input: multiple },
        { question_id: 'notes', title: 'Notes (optional)', input: { mode: 'text' } },
        { question_id: 'file_name', title: 'What is the file called?', input: { mode: 'text' } },
      ],
    },
  }),
  answered: asked('answered', {
    ...question('How long should it be?', single),
    status: 'answered',
    answer: { option_ids: ['1'] },
  }),
}

const summary = (...lines: string[]) => ['# Weekly meeting', '', ...lines].join('\n')

/**
 * The misspelling in sentence 1 is what the `transcript` proposal corrects, so it has to stay.
 * Speaker 1 is missing from that sample's name map; only speaker 0 has a name there.
 */
const sentences = [
  {
    sentence_id: 1,
    text: 'The budged for the summer is settled.',
    begin_time: 3000,
    speaker_id: 0,
  },
  { sentence_id: 2, text: 'Then let us book the venue.', begin_time: 9000, speaker_id: 1 },
]

/**
 * Nested calls build the tree; without children a topic gets an empty list.
 */
const topic = (id: string, name: string, ...children: object[]) => ({ id, name, children })

/**
 * Most of these pair the state before with a patch that refers to it by id, so the two must be
 * changed together. In `mindmap`, the patch adds a topic under '3', which is 'Music', and renames
 * '12' from 'Sponsors' to 'Sponsors and donations'. `invalid` breaks this rule: its tree holds
 * only 'root', while the patch renames 'gone'. `stale` replaces the pending status and can be
 * regenerated.
 */
export const sampleProposals = {
  summary: asked('summary', {
    payload: {
      kind: 'system_summary_apply',
      resource_ref: 'audio:aud_1:summary',
      before: summary('- The budget was discussed.', '- Mara books a venue.'),
      content: summary(
        '- The **budget** for the summer is settled: 4,000 euros.',
        '- Mara books a venue by Friday.',
        '- Jonas asks the choir.',
      ),
    },
  }),
  mindmap: asked('mindmap', {
    payload: {
      kind: 'system_module_apply',
      resource_ref: 'audio:aud_1:mindmap',
      operation: 'batch_nodes',
      before_data: topic(
        'root',
        'Summer party',
        topic('1', 'Budget', topic('11', 'Four thousand euros'), topic('12', 'Sponsors')),
        topic('2', 'Venue', topic('21', 'By the sea', topic('211', 'Needs a permit'))),
        topic('3', 'Music'),
      ),
      patch: {
        operations: [
          { operation: 'add_node', patch: { parent_id: '3', text: 'A choir of thirty' } },
          { operation: 'rename_node', patch: { node_id: '12', text: 'Sponsors and donations' } },
        ],
      },
    },
  }),
  todos: asked('todos', {
    payload: {
      kind: 'system_module_apply',
      resource_ref: 'audio:aud_1:todos',
      operation: 'append_todos',
      before_data: { items: [] },
      patch: {
        items: [
          { title: 'Book the venue', assignee: 'Mara', deadline: '2026-03-13', priority: 'high' },
          { title: 'Ask the choir', content: 'Thirty people, two hours', status: 'pending' },
        ],
      },
    },
  }),
  deletion: asked('deletion', {
    payload: {
      kind: 'system_module_apply',
      resource_ref: 'audio:aud_1:todos',
      operation: 'delete_todo',
      before_data: { items: [{ id: 7, title: 'Call the bank', status: 'done' }] },
      patch: { todo_id: 7 },
    },
  }),
  transcript: asked('transcript', {
    payload: {
      resource_ref: 'audio:aud_1:transcript',
      operation: 'update_sentences',
      before_data: {
        channels: [{ channel_id: 0, sentences }],
        speaker_name_map: [{ speaker_id: 0, name: 'Mara' }],
      },
      patch: {
        channel_id: 0,
        sentences: [{ sentence_id: 1, text: 'The budget for the summer is settled.' }],
      },
    },
  }),
  comment: asked('comment', {
    payload: {
      resource_ref: 'audio:aud_1:comments',
      operation: 'create_comment',
      before_data: { items: [{ id: 1, content: 'Which budget is it?' }] },
      patch: { content: 'That of the summer party.', parent_id: 1, mark_time: 3000 },
    },
  }),
  invalid: asked('invalid', {
    payload: {
      kind: 'system_module_apply',
      resource_ref: 'audio:aud_1:mindmap',
      operation: 'rename_node',
      before_data: topic('root', 'Summer party'),
      patch: { node_id: 'gone', text: 'Sponsors' },
    },
  }),
  stale: asked('stale', {
    status: 'stale',
    can_regenerate: true,
    payload: { kind: 'system_summary_apply', before: 'Old', content: 'New' },
  }),
}

/**
 * `plain` names no kind in its payload and keeps the default actions. `web` replaces both the
 * interaction's kind and its actions, which leaves skipping as the only one.
 */
export const sampleConfirmations = {
  plain: asked('plain', {
    payload: {
      title: 'Rename the recording',
      before: 'Recording 12',
      content: 'Weekly meeting of the summer party',
    },
  }),
  web: asked('web', {
    kind: 'auth',
    actions: ['skip'],
    payload: { title: 'Connect the calendar', params: { calendar: 'Work', token: 'secret' } },
  }),
}
