/*
 * Checks how an interaction is read from the service's fields and what the user may then do with
 * it. Most cases build a raw record, pass it through parseAgentInteraction by way of read, and
 * look at the outcome or ask isInteractionActionAllowed. Forms are also checked on their own, from
 * parseInteractionInput to validateInteractionAnswer. No state is shared but constant samples, so
 * the cases can run in any order.
 */
import { describe, expect, test } from 'vitest'
import type { AgentInteraction } from './agentInteractions'
import {
  optionalAnswerFiller,
  summariseInteractionAnswers,
  validateInteractionAnswer,
} from './interactionAnswers'
import { parseAgentInteraction, parseInteractionInput } from './interactionReader'
import { isInteractionActionAllowed } from './interactionRules'

type Source = { payload?: object; [field: string]: unknown }

/**
 * Throws on null, so that a sample that can't be read fails here and not in a later comparison.
 */
function read(source: Source): AgentInteraction {
  // The source is spread last: a case names only the fields in which it differs from a pending
  // confirmation.
  const told = { interaction_id: 'i1', kind: 'confirm', status: 'pending', ...source }
  const interaction = parseAgentInteraction(told, 'task1')
  if (!interaction) throw new Error('not read')
  return interaction
}

/**
 * Whatever is in `more` replaces the defaults, the mode included.
 */
const choice = (more: object = {}) => ({
  mode: 'single',
  options: [
    { option_id: 'a', label: 'Short' },
    { option_id: 'b', label: 'Long', recommended: true },
  ],
  ...more,
})
const question = (question_id: string, title = 'How long?') => ({
  question_id,
  title,
  input: choice(),
})

test.each([
  ['no id', { interaction_id: '' }],
  ['another task', { task_id: 'task2' }],
  ['a kind that nobody knows', { kind: 'dance' }],
  ['a state that nobody knows', { status: 'approved' }],
])('an interaction with %s is left out', (_what, source) => {
  // Built by hand because read would throw on the null that is expected here.
  const told = { interaction_id: 'i1', kind: 'confirm', status: 'pending', ...source }
  expect(parseAgentInteraction(told, 'task1')).toBeNull()
})

describe('a question', () => {
  test('is one by its payload, too', () => {
    // The record itself says "confirm", by the default in read; the kind in the payload has to win
    // over it.
    const payload = { kind: 'system_input', params: { field_label: 'Name?' }, input: choice() }
    expect(read({ payload })).toMatchObject({ kind: 'input', title: 'Name?', input: { max: 1 } })
  })

  // The nine questions have different ids, so it is their number that is refused and not a
  // repetition.
  test.each([
    ['one form and several', { input: choice(), questions: [question('q')] }],
    ['nine questions', { questions: [...'123456789'].map((id) => question(id)) }],
    ['the same question twice', { questions: [question('q'), question('q')] }],
    ['a question without a title', { questions: [question('q'), question('r', ' ')] }],
  ])('with %s can not be answered', (_what, payload) => {
    // The interaction is still read, but without a form, and isAnswerable is then false for it.
    const { input, questions } = read({ kind: 'input', payload })
    expect([input, questions]).toEqual([undefined, undefined])
  })

  const two = choice({ mode: 'multiple', min_choices: 1, max_choices: 2, allow_other: true })
  const text = { mode: 'text' }

  // Each row gives the form, the chosen ids, the words and the expected answer, null for a
  // refusal. Ids come back in the order of the form with "other" last, and words keep their outer
  // spaces. The character 𠮷 takes two units of a JavaScript string, so 4000 of them have a length
  // of 8000 and still fit: code points are counted.
  test.each([
    ['one choice', choice(), ['b'], '', { option_ids: ['b'] }],
    ['none of one', choice(), [], '', null],
    ['an option that is not there', choice(), ['c'], '', null],
    ['choices in any order', two, ['b', 'a'], '', { option_ids: ['a', 'b'] }],
    ['too many', two, ['a', 'b', 'other'], 'x', null],
    ['a choice twice', two, ['a', 'a'], '', null],
    ['another one without words', two, ['other', 'a'], ' ', null],
    ['another one', two, ['other', 'a'], 'x', { option_ids: ['a', 'other'], text: 'x' }],
    ['words', text, [], ' x ', { text: ' x ' }],
    ['no words', text, [], '', null],
    ['as many words as fit', text, [], '𠮷'.repeat(4000), { text: '𠮷'.repeat(4000) }],
    ['a word too many', text, [], '𠮷'.repeat(4001), null],
  ])('takes or refuses %s', (_what, form, ids, words, answer) => {
    const spec = parseInteractionInput(form, 'Which?')
    expect(validateInteractionAnswer(spec, ids, words)).toEqual(answer)
  })

  // The title alone makes a question optional, even with brackets that don't match. Left empty, it
  // is answered with the filler instead of being refused.
  test.each(['备注（选填）', 'Notes [ optional ）', 'Notes, optional', '備註選填'])(
    'may be left empty: %s',
    (title) => {
      const spec = parseInteractionInput(text, title)
      expect(validateInteractionAnswer(spec, [], '')).toEqual({ text: optionalAnswerFiller })
    },
  )

  test('shows its answers in their words', () => {
    const answers = [
      { question_id: 'q', option_ids: ['b', 'other'], text: ' longer ' },
      { question_id: 'n', option_ids: [], text: optionalAnswerFiller },
    ]
    // Option "b" becomes its label and "other" the trimmed words, joined to "Long、longer". The
    // filler is shown as an empty answer, so the user never reads it.
    const answered = read({
      kind: 'input',
      status: 'answered',
      payload: {
        questions: [question('q'), { question_id: 'n', title: 'Notes (optional)', input: text }],
      },
      answer: { answers },
    })
    expect(summariseInteractionAnswers(answered)).toEqual([
      { title: 'How long?', answer: 'Long、longer' },
      { title: 'Notes (optional)', answer: '' },
    ])
  })
})

describe('a comment', () => {
  // The second comment is a reply and lacks can_edit; the refusals below rest on both.
  const items = [
    { id: 1, content: 'Good', can_edit: true, mark_time: 62_000 },
    { id: 2, content: 'Yes', parent_id: 1 },
  ]
  const comment = (operation: string, patch: object) =>
    read({
      actions: ['approve'],
      payload: { resource_ref: 'audio:aud_1:comments', operation, patch, before_data: { items } },
    })

  // A mark_time of 0 is a real place and must not be taken for a missing one. The update names no
  // time, so it shows that of the comment it changes.
  test.each([
    ['create_comment', { content: 'New', mark_time: 0 }, { before: '', after: 'New', markTime: 0 }],
    ['create_comment', { content: 'No', parent_id: 1 }, { before: '', parentContent: 'Good' }],
    ['update_comment', { content: 'Bad', comment_id: 1 }, { before: 'Good', markTime: 62_000 }],
  ])('is shown before %s', (operation, patch, preview) => {
    const interaction = comment(operation, patch)
    expect(interaction.comment).toMatchObject(preview)
    expect(isInteractionActionAllowed(interaction, 'approve')).toBe(true)
  })

  // A field that the preview doesn't show, such as the author, blocks the approval: the user would
  // agree to something unseen.
  test.each([
    ['is too long', 'create_comment', { content: 'x'.repeat(5001) }],
    ['replies to a reply', 'create_comment', { content: 'No', parent_id: 2 }],
    ["is somebody else's", 'update_comment', { content: 'No', comment_id: 2 }],
    ['hides something', 'create_comment', { content: 'No', author: 'Mei' }],
  ])('can not be approved when it %s', (_what, operation, patch) => {
    expect(isInteractionActionAllowed(comment(operation, patch), 'approve')).toBe(false)
  })
})

describe('a transcript', () => {
  // Speaker 0 and channel 0 check that a zero id is not read as none. Sentence 8 has neither
  // speaker nor time, and both are then shown as "".
  const before_data = {
    speaker_name_map: [{ speaker_id: 0, name: ' Mei ' }],
    channels: [
      {
        channel_id: 0,
        sentences: [
          { sentence_id: 7, text: 'Helo', begin_time: 3_723_000, speaker_id: 0 },
          { sentence_id: 8, text: 'Bye' },
        ],
      },
    ],
  }
  // Editing is offered here, so its refusal below comes from the rule for transcripts and not from
  // a missing action.
  const correct = (sentences: object[]) =>
    read({
      actions: ['approve', 'edit_and_approve'],
      payload: {
        operation: 'update_sentences',
        resource_ref: 'audio:aud_1:transcript',
        patch: { channel_id: 0, sentences },
        before_data,
      },
    })

  test('shows its corrections among the other sentences', () => {
    const interaction = correct([{ sentence_id: 7, text: 'Hello' }])
    // The time is in milliseconds: 3,723,000 are 3,723 seconds, or 62 minutes and 3 seconds, and
    // minutes run on past the hour. A key joins the channel and the sentence.
    expect(interaction.transcript).toMatchObject({
      sentences: [{ id: 7, before: 'Helo', after: 'Hello' }],
      context: [
        { key: '0:7', speaker: 'Mei', time: '62:03' },
        { key: '0:8', speaker: '', time: '' },
      ],
    })
    expect(isInteractionActionAllowed(interaction, 'approve')).toBe(true)
    expect(isInteractionActionAllowed(interaction, 'edit_and_approve')).toBe(false)
  })

  test.each([
    ['a sentence that is not there', [{ sentence_id: 9, text: 'x' }]],
    ['a sentence twice', [7, 7].map((sentence_id) => ({ sentence_id, text: 'x' }))],
    ['nothing', []],
  ])('is not corrected in %s', (_what, sentences) => {
    expect(isInteractionActionAllowed(correct(sentences), 'approve')).toBe(false)
  })
})

test('what was changed before approval is what was approved', () => {
  const payload = { kind: 'system_summary_apply', before: 'Old', content: 'New' }
  const answer = { content: 'Newer' }
  expect(read({ payload })).toMatchObject({ before: 'Old', after: 'New' })
  // The content of the answer takes the place of the proposed one, while `before` is not touched
  // by it.
  expect(read({ payload, answer, status: 'answered' })).toMatchObject({ after: 'Newer' })
})

// Regenerating depends on can_regenerate and an outdated state, not on the offered actions: it is
// refused while pending though it is listed, and allowed when stale with an empty list. Other
// actions need a pending state and a place in the list.
test.each([
  ['an empty summary', 'approve', { payload: { kind: 'system_summary_apply' } }, false],
  ['what is not offered', 'skip', { actions: ['approve'] }, false],
  ['what only the web can do', 'approve', { kind: 'auth' }, false],
  ['to leave that', 'skip', { kind: 'auth' }, true],
  ['another version while there is one', 'retry_generation', { can_regenerate: true }, false],
  [
    'another version of an outdated one',
    'retry_generation',
    { can_regenerate: true, status: 'stale', actions: [] },
    true,
  ],
  ['an outdated one', 'approve', { status: 'stale', payload: { content: 'x' } }, false],
])('a reply: %s', (_what, action, source, isAllowed) => {
  const interaction = read({ actions: ['approve', 'skip', 'retry_generation'], ...source })
  expect(isInteractionActionAllowed(interaction, action)).toBe(isAllowed)
})
