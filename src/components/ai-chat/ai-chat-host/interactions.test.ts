/*
 * Drives the chat in a browser and checks how the things that the assistant asks of the user are
 * shown, answered and replaced. A test begins with askedBy, which opens the chat, sends a message
 * and puts interactions into assistant.asked, from where the session loads them. What the user
 * does on the page ends up in assistant.replies, and the tests compare that list with what was
 * tapped or typed. Calling tell again stands for a later state of the same task.
 */
import { expect, test, vi } from 'vitest'
import { page } from 'vitest/browser'
import { doubleTap, middleOf } from '@/testing/touch'
import { openChat, startChatPage } from '../testing/openChat'

startChatPage()

const button = (name: string) => page.getByRole('button', { name, exact: true })
const heading = (name: string) => page.getByRole('heading', { name, exact: true })

const choices = [
  { option_id: 'a', label: 'Short' },
  { option_id: 'b', label: 'Long' },
]
const single = { mode: 'single', options: choices }
/**
 * The payload given replaces the single choice as a whole, so a question with several parts has no
 * input of its own at the top.
 */
const question = (id: string, title: string, payload: object = { input: single }) => ({
  interaction_id: id,
  kind: 'input',
  status: 'pending',
  actions: ['submit'],
  created_at: id,
  payload: { title, ...payload },
})
/**
 * The changes come last, so a test can give the same id another status or further fields.
 */
const proposal = (id: string, content: string, changes: object = {}) => ({
  interaction_id: id,
  kind: 'confirm',
  status: 'pending',
  actions: ['approve', 'reject', 'revise'],
  payload: { kind: 'system_summary_apply', before: 'Old', content },
  ...changes,
})

type Asked = { interaction_id: string }

/**
 * Each call of tell replaces the whole list of task1 before the session loads it. An earlier
 * interaction that should still be known has to be passed again.
 */
async function askedBy(interactions: Asked[], props: object = {}) {
  const chat = await openChat(props)
  const { assistant, session } = chat
  await session.send('Improve it')
  const tell = async (...asked: Asked[]) => {
    assistant.asked.set('task1', asked)
    await session.loadInteractions('task1')
  }
  await tell(...interactions)
  return { ...chat, tell }
}

test('questions come one after the other, each by itself only once', async () => {
  const { assistant } = await askedBy([question('1', 'How long?'), question('2', 'How much?')])
  await expect.element(heading('How long?')).toBeVisible()
  await expect.element(page.getByText('1/2')).toBeVisible()
  await page.getByRole('radio', { name: 'Long' }).click()
  await expect.element(heading('How much?')).toBeVisible()
  // "Long" is option b. There is one reply only, so the question that came up next wasn't answered
  // by the same click.
  expect(assistant.replies).toEqual([{ action: 'submit', payload: { option_ids: ['b'] } }])

  // Going back closes the second question without an answer. It doesn't come up by itself again,
  // but a button with its title opens it.
  history.back()
  await expect.element(heading('How much?')).not.toBeInTheDocument()
  await button('How much?').click()
  await expect.element(heading('How much?')).toBeVisible()
})

test('several questions are answered as one, and none is left out', async () => {
  const questions = [
    { question_id: 'length', title: 'How long?', input: single },
    { question_id: 'name', title: 'Its name?', input: { mode: 'text' } },
    { question_id: 'notes', title: 'Notes (optional)', input: { mode: 'text' } },
  ]
  const { assistant, session } = await askedBy([question('1', 'Plan', { questions })])
  await page.getByRole('radio', { name: 'Short' }).click()
  await expect.element(heading('Its name?')).toBeVisible()
  // Two buttons are called "Next". With the name still empty the last one is disabled, while the
  // first can be pressed and says what is missing.
  await expect.element(button('Next').last()).toBeDisabled()
  await button('Next').first().click()
  await expect.element(page.getByText('Check the required fields', { exact: false })).toBeVisible()
  // Goes past the unanswered name by way of the draft, so that "Submit" can be pressed while an
  // answer is missing.
  session.updateInteractionDraft({
    taskId: 'task1',
    interactionId: '1',
    patch: { currentQuestionId: 'notes' },
  })
  await button('Submit').click()
  await expect
    .element(page.getByText('Please answer every question before submitting.'))
    .toBeVisible()
  // The failed "Submit" has led back to the name: what is typed here arrives as the answer to that
  // question, not to the notes.
  await page.getByPlaceholder('Enter additional information').fill('Weekly')
  await button('Next').last().click()
  await button('Submit').click()
  await vi.waitUntil(() => assistant.replies.length)
  // Fields that aren't listed may be there too, but the lengths of the arrays must fit: one reply
  // with three answers, the empty notes among them.
  expect(assistant.replies).toMatchObject([
    {
      payload: {
        answers: [
          { question_id: 'length', option_ids: ['a'] },
          { question_id: 'name', text: 'Weekly' },
          { question_id: 'notes' },
        ],
      },
    },
  ])
})

test('a double tap answers one question, not the next one as well', async () => {
  const questions = ['How long?', 'How much?'].map((title) => {
    // Both questions have the same options, so a second tap at the same place could choose "Long"
    // in the next question as well.
    return { question_id: title, title, input: single }
  })
  const { assistant } = await askedBy([question('1', 'Plan', { questions })])
  const long = page.getByRole('radio', { name: 'Long' })
  // Waits until the sheet has come to rest.
  await long.hover()
  await doubleTap(middleOf(long.element()))
  await expect.element(heading('How much?')).toBeVisible()
  await expect.element(long).not.toBeChecked()
  // The second question is still open, so nothing has been sent. The click below answers it and
  // sends the reply.
  expect(assistant.replies).toEqual([])
  await long.click()
  await vi.waitUntil(() => assistant.replies.length)
})

test('a newer proposal takes the place of the one that the user wanted changed', async () => {
  const { assistant, tell } = await askedBy([proposal('1', 'New')])
  await expect.element(page.getByText('New', { exact: true })).toBeVisible()
  await button('View summary details').click()
  const wish = page.getByPlaceholder('Suggest a change')
  // Text beyond the limit is kept and counted, not cut off. The next wish is short, and its outer
  // blanks are gone in the reply.
  await wish.fill('x'.repeat(4010))
  await expect.element(page.getByText('4010/4000')).toBeVisible()
  await wish.fill(' Shorter ')
  await button('Request changes').click()
  await vi.waitUntil(() => assistant.replies.length)
  expect(assistant.replies).toEqual([{ action: 'revise', payload: { text: 'Shorter' } }])
  // The first proposal is passed again under its own id, now as superseded, next to the one that
  // replaces it.
  await tell(proposal('1', 'New', { status: 'superseded' }), proposal('2', 'Newer'))
  await expect.element(page.getByText('Newer', { exact: true })).toBeVisible()
  await button('Apply changes').click()
  await vi.waitUntil(() => assistant.replies.length === 2)
  await expect.element(button('Apply changes')).not.toBeInTheDocument()
})

test('an outdated proposal can only be made anew', async () => {
  const { assistant, tell } = await askedBy([proposal('1', 'New')])
  await expect.element(button('Apply changes')).toBeEnabled()
  await tell(proposal('1', 'New', { status: 'stale', can_regenerate: true }))
  await expect.element(page.getByText('Source changed').last()).toBeVisible()
  await expect.element(button('Apply changes')).not.toBeInTheDocument()
  await button('Regenerate').click()
  await vi.waitUntil(() => assistant.replies.length)
  expect(assistant.replies).toEqual([{ action: 'retry_generation' }])
})

test('a reply that may have arrived is only sent again as it was', async () => {
  const { assistant } = await askedBy([proposal('1', 'New')])
  // While this is set, the page can't tell whether the reply has arrived. It then offers to repeat
  // that reply, but no longer to cancel.
  assistant.world.loses = { reply: 'question' }
  await button('Apply changes').click()
  await expect
    .element(page.getByText('Outcome unknown. Refresh status first.').last())
    .toBeVisible()
  await expect.element(button('Cancel')).not.toBeInTheDocument()
  // Replies get through again. The list below holds a single approval, so the lost attempt isn't
  // in it.
  assistant.world.loses = {}
  await button('Retry original reply').click()
  await vi.waitUntil(() => assistant.replies.length)
  expect(assistant.replies).toEqual([{ action: 'approve' }])
})

test('nothing opens by itself where nothing can be asked', async () => {
  const { redraw } = await askedBy([question('1', 'How long?')], { sendBlockedText: 'Too early' })
  await expect.element(button('How long?')).toBeVisible()
  // query() looks once and doesn't wait. That the button was visible before shows that the
  // question had already been drawn by then.
  expect(heading('How long?').query()).toBeNull()
  redraw({ sendBlockedText: '' })
  await expect.element(heading('How long?')).toBeVisible()
})
