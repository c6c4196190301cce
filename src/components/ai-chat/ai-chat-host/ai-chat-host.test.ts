/*
 * Drives the chat in a real browser page through the controls a user would touch, and checks what
 * is shown and what the session holds. Each test opens its chat with openChat, which also hands
 * out the scripted assistant: say adds text to a running answer and finish ends it. Sending is
 * asynchronous, so tests wait for an entry in assistant.streams before they let it speak. The
 * first question of a chat is answered under the id task1. A few tests steer the session directly
 * or call redraw to change what the page passes in.
 */
import { expect, onTestFinished, test, vi } from 'vitest'
import { page } from 'vitest/browser'
import { parseAgentCitations } from '@/common/agent/agentCitations'
import { selectAgentTexts } from '@/common/agent/agentTexts'
import { translate } from '@/common/i18n'
import { outdate } from '@/common/whenOutdated'
import { buildAgentSession } from '@/store/agent/buildAgentSession'
import { middleOf, swipe } from '@/testing/touch'
import { openChat, startChatPage } from '../testing/openChat'

const copy = selectAgentTexts('en-US')

startChatPage()

/**
 * Exact, as one label can be part of another: the button that opens a row's menu is named after
 * both renaming and deleting, and a loose match for the delete button would find it too.
 */
const button = (name: string) => page.getByRole('button', { name, exact: true })
const field = page.getByRole('textbox')
/**
 * Looked up anew on each call, so no test holds on to a list element that a redraw has replaced.
 */
const list = () => document.querySelector('.ai-chat-messages .scroller') as HTMLElement
/**
 * Pixels hidden below the visible part: a scrollHeight of 1000, a clientHeight of 400 and a
 * scrollTop of 600 give 0, the very end.
 */
const distanceToEnd = () => {
  const { scrollHeight, clientHeight, scrollTop } = list()
  return scrollHeight - clientHeight - scrollTop
}
/**
 * Exact here as well, so that "Message 1" could not be taken for "Message 15".
 */
const shown = (text: string) => page.getByText(text, { exact: true })

test('a question stays the same row on its way, and its answer the same one from its first word on', async () => {
  const { assistant } = await openChat()
  await field.fill('What was decided?')
  await button(copy.send).click()
  const question = shown('What was decided?').last()
  await expect.element(question).toBeVisible()
  // The element itself is kept, not the locator. A locator would find a replacement just as well
  // and hide that the row had been drawn anew.
  const row = question.element()
  await vi.waitUntil(() => assistant.streams.size)
  assistant.say('task1', 'To wait.')
  await expect.element(shown('To wait.')).toBeVisible()
  const answer = shown('To wait.').element()
  // The copy button is absent until the answer is finished, so here and in later tests its absence
  // proves that the text is still coming in.
  await expect.element(button(copy.copy)).not.toBeInTheDocument()
  assistant.finish('task1')
  await expect.element(button(copy.copy)).toBeVisible()
  // An element that was replaced on the way would be detached, and its isConnected false.
  expect(row.isConnected && answer.isConnected).toBe(true)
})

test('an answer names its sources while it comes in', async () => {
  const { assistant, session } = await openChat()
  await field.fill('What was decided?')
  await button(copy.send).click()
  await vi.waitUntil(() => assistant.streams.size)
  const source = { id: 'c1', source_type: 'web', url: 'https://example.com/plan' }
  const { task } = session.state
  // The citations are set on the running task before the text arrives, so the marker [c1] has its
  // source from the start. The link is then named 1, by its number and not by its id.
  if (task) session.state.task = { ...task, citations: parseAgentCitations([source], task.id) }
  assistant.say('task1', 'To wait. [c1]')
  await page.getByRole('link', { name: '1' }).click()
  await expect.element(page.getByText('example.com').first()).toBeVisible()
  await expect.element(button(copy.copy)).not.toBeInTheDocument()
})

test('a stopped question says that it was stopped', async () => {
  const { session } = await openChat()
  // Sent through the session, without the composer. The assistant says nothing, so the question is
  // still open when it is stopped.
  await session.send('What was decided?')
  await button(copy.stop).click()
  await expect.element(shown(copy.cancelled)).toBeVisible()
})

/**
 * The empty line after each sentence makes it a paragraph of its own. From 30 with a count of 10
 * gives paragraphs 30 to 39.
 */
const paragraphs = (from: number, count: number) =>
  Array.from({ length: count }, (_, index) => `Paragraph ${from + index} of it.\n\n`).join('')

test('the list follows an answer until the user looks back, and comes back with a tap', async () => {
  const { assistant } = await openChat()
  await field.fill('Tell me all')
  await button(copy.send).click()
  await vi.waitUntil(() => assistant.streams.size)
  assistant.say('task1', paragraphs(0, 30))
  await expect.element(shown('Paragraph 29 of it.')).toBeInViewport()
  // Polled, as the list may still be scrolling when the last paragraph comes into view. A few
  // pixels are allowed because scrollTop can be a fraction while the two heights are rounded.
  await expect.poll(distanceToEnd).toBeLessThan(3)

  const middle = middleOf(list())
  // The finger moves down by 150 pixels, which takes the list back towards earlier text.
  await swipe(middle, { y: middle.y + 150 })
  const { scrollTop } = list()
  assistant.say('task1', paragraphs(30, 10))
  // Only in the document, not in view: the new text has to arrive below without pulling the list
  // along.
  await expect.element(shown('Paragraph 39 of it.')).toBeInTheDocument()
  // At most the old position rather than exactly that, so a swipe that is still running out
  // upwards doesn't fail the test.
  expect(list().scrollTop).toBeLessThanOrEqual(scrollTop)
  await button(copy.latest).click()
  await expect.element(shown('Paragraph 39 of it.')).toBeInViewport()
  await expect.element(button(copy.latest)).not.toBeInTheDocument()

  // As a key or a screen reader does, without touching it.
  ;(shown('Paragraph 39 of it.').element() as HTMLElement).click()
  assistant.say('task1', paragraphs(40, 10))
  await expect.element(shown('Paragraph 49 of it.')).toBeInTheDocument()
  // That the button is back shows that the click alone has ended the following: with ten more
  // paragraphs below, the list has stayed where it was.
  await expect.element(button(copy.latest)).toBeVisible()
})

test('a screen reader reads out an answer, but not word by word', async () => {
  const { assistant } = await openChat()
  await field.fill('What was decided?')
  await button(copy.send).click()
  await vi.waitUntil(() => assistant.streams.size)
  // The same words inside the live region, apart from the visible answer.
  const readOut = page.getByRole('status').getByText('To wait.')
  assistant.say('task1', 'To wait.')
  // The visible text has to be there first. Without this wait the next check would pass simply
  // because nothing had arrived yet.
  await expect.element(shown('To wait.')).toBeVisible()
  await expect.element(readOut).not.toBeInTheDocument()
  assistant.finish('task1')
  await expect.element(readOut).toBeInTheDocument()
})

test('older messages come above those that are being read', async () => {
  const { assistant, session } = await openChat()
  // Even numbers are the user's and odd ones the assistant's, so the talk ends with Message 24, a
  // question.
  const messages = Array.from({ length: 25 }, (_, index) => ({
    message_id: `m${index}`,
    task_id: '',
    role: index % 2 ? 'assistant' : 'user',
    content: `Message ${index}`,
  }))
  assistant.conversations.set('long', { title: 'Long talk', messages })
  await session.loadHistory()
  await session.selectConversation('long')
  await expect.element(shown('Message 24')).toBeInViewport()
  // The first load has to be over before the list is moved, or its end could shift the position
  // that is measured below.
  await expect.poll(() => page.getByText(copy.loading).query()).toBeNull()

  // Tells the list that the user is scrolling up. An event sent by a script moves nothing by
  // itself, so scrollTo does the moving.
  list().dispatchEvent(new WheelEvent('wheel', { deltaY: -1, bubbles: true }))
  // At the very top, they would come by themselves.
  list().scrollTo({ top: 5 })
  // The first row of the page loaded so far: messages 15 to 24 are ten, and one more page makes
  // the 20 expected below.
  const first = shown('Message 15')
  await expect.element(first).toBeInViewport()
  // Where the row stands before the older ones arrive. It has to be within two pixels of this
  // afterwards.
  const { top } = first.element().getBoundingClientRect()
  await expect.element(button(copy.earlier)).toBeVisible()
  await session.loadMessages(true)
  expect(session.state.messages).toHaveLength(20)
  // Up from 5: the older rows really take up room above, and the list has moved on by their
  // height.
  await expect.poll(() => list().scrollTop).toBeGreaterThan(100)
  await expect
    .poll(() => Math.abs(first.element().getBoundingClientRect().top - top))
    .toBeLessThan(2)
})

test('who is signed out is asked to sign in, and a blocked chat says why', async () => {
  const { session, redraw, onLogin } = await openChat({ loggedIn: false })
  // Signed out, the tap only asks for the login. The same tap fills the composer once loggedIn is
  // true.
  await button('To-dos?').click()
  expect(onLogin).toHaveBeenCalledOnce()
  redraw({ loggedIn: true })
  await button('To-dos?').click()
  await expect.element(field).toHaveValue('What are the to-dos?')

  // The suggestion is still in the composer, so there is something to send and only the block can
  // hold it back.
  redraw({ sendBlockedText: 'Not transcribed yet' })
  await button(copy.send).click()
  await expect.element(shown('Not transcribed yet')).toBeVisible()
  expect(session.state.messages).toEqual([])
})

test('a new chat doesn’t say that it is offline once it can ask again', async () => {
  const { assistant } = await openChat()
  // Leaves the connection restored but the note still showing, so that each caller can check what
  // takes the note away.
  const askOffline = async () => {
    assistant.cut()
    await field.fill('Why?')
    await button(copy.send).click()
    await expect.element(shown(copy.offline)).toBeVisible()
    assistant.reconnect()
  }
  await askOffline()
  await button(copy.refresh).click()
  await expect.element(shown(copy.offline)).not.toBeInTheDocument()
  await askOffline()
  // The second way to lose the note, this time without a new chat.
  outdate('service')
  await expect.element(shown(copy.offline)).not.toBeInTheDocument()
  // The question that could not be sent is still there to be sent again.
  await expect.element(field).toHaveValue('Why?')
})

test('a suggestion leaves what the user is writing', async () => {
  const questions = ['Who?', 'When?'].map((prompt) => ({ label: prompt, prompt }))
  const { assistant, redraw } = await openChat({ questions })
  await field.fill('My own question')
  await button('Who?').click()
  // The second suggestion takes the place of the first, while the user's own line above it stays.
  await button('When?').click()
  await expect.element(field).toHaveValue('My own question\nWhen?')

  // With a recording open it is clear what a suggestion is about, so it is sent at once and never
  // enters the composer.
  redraw({ currentAudioId: 'aud_1' })
  await field.fill('My own question')
  await button('Who?').click()
  await vi.waitUntil(() => assistant.streams.size)
  expect(assistant.tasks.get('task1')?.input_text).toBe('Who?')
  assistant.finish('task1')
  await expect.element(field).toHaveValue('My own question')
})

test('a pasted question that is too long stays whole and says so, and can be sent once it is cut', async () => {
  const { assistant } = await openChat()
  // Ten characters over the limit, and the counter shows all 4010: nothing is cut off silently.
  await field.fill('x'.repeat(4010))
  await expect.element(shown('4010/4000')).toBeVisible()
  // Marked through aria-disabled, so the attribute is checked rather than the disabled state.
  await expect.element(button(copy.send)).toHaveAttribute('aria-disabled', 'true')
  // The limit itself is still allowed.
  await field.fill('x'.repeat(4000))
  await expect.element(shown('4000/4000')).toBeVisible()
  await button(copy.send).click()
  await vi.waitUntil(() => assistant.streams.size)
})

test('a question on its way is back in the composer after a restart, unless it had arrived', async () => {
  const { assistant, session: first, redraw } = await openChat()
  // A promise that never settles keeps the question on its way for the rest of the test.
  assistant.world.authorize = () => new Promise(() => {})
  first.attachResource({ id: 'aud_1', kind: 'audio', title: 'Budget' })
  first.attachResource({ id: 'file_1', kind: 'document', title: 'Plan.pdf' })
  await field.fill('Why?')
  await button(copy.send).click()
  await expect.element(field).toHaveValue('')

  // Stands for the restart: a second chat is opened while the first question still hangs, and its
  // session has to bring back both the text and the attached files.
  const { session } = await openChat()
  await expect.element(field).toHaveValue('Why?')
  const files = session.state.resources.map(({ id, kind, title }) => [id, kind, title].join(' '))
  expect(files).toEqual(['aud_1 audio Budget', 'file_1 document Plan.pdf'])
  session.state.resources = []
  session.state.draft = ''
  await expect.element(field).toHaveValue('')
  await field.fill('When?')

  const again = buildAgentSession({ kind: 'global' }, assistant.hooks)
  assistant.ask('c1', 'When?')
  await again.loadHistory()
  await again.selectConversation('c1')
  redraw({ session: again })
  await expect.element(shown('When?')).toBeVisible()
  expect(again.state.draft).toBe('')
})

test('a prompt of the page is asked once, as soon as the session takes it', async () => {
  const { assistant, session, redraw, onPromptConsumed } = await openChat()
  // Keeps the session busy, so the prompt that follows has to wait for its turn.
  await session.send('First')
  redraw({ pendingPrompt: 'Second' })
  expect(onPromptConsumed).not.toHaveBeenCalled()
  // Does what a page does: it drops the prompt once told that it was taken, so the same text isn't
  // offered again when the second answer ends.
  onPromptConsumed.mockImplementation(() => redraw({ pendingPrompt: '' }))
  await vi.waitUntil(() => assistant.streams.size)
  assistant.finish('task1')
  await vi.waitUntil(() => assistant.tasks.size === 2)
  // Compares all the calls, so a prompt that was consumed twice would fail here.
  expect(onPromptConsumed.mock.calls).toEqual([['Second']])
  expect([...assistant.tasks.values()].map(({ input_text }) => input_text)).toEqual([
    'First',
    'Second',
  ])
})

/**
 * Stores one conversation per title, each with a single question, and opens the history. The title
 * also serves as the id of the conversation and of its message, which is why tests can compare
 * conversationId with a title.
 */
async function openWithHistory(...titles: string[]) {
  const chat = await openChat()
  for (const title of titles) {
    chat.assistant.conversations.set(title, {
      title,
      messages: [{ message_id: title, task_id: '', role: 'user', content: `About the ${title}` }],
    })
  }
  await button(copy.history).click()
  return chat
}

test('a conversation of before opens from the history, and another one while it loads', async () => {
  const { assistant, session } = await openWithHistory('Market', 'Budget')
  // So long that Market is still loading when the test ends. The delay is lifted only just before
  // Budget is chosen.
  assistant.world.takes = { messages: 1_000_000 }
  await shown('Market').click()
  await expect.element(shown(copy.loading).first()).toBeVisible()
  await button(copy.history).click()
  await button(copy.cancel).click()
  await expect.element(shown('Budget')).not.toBeInTheDocument()

  await button(copy.history).click()
  assistant.world.takes = {}
  await shown('Budget').click()
  await expect.element(shown('About the Budget')).toBeVisible()
  // The load of Market is still pending here and must not have claimed the chat.
  expect(session.state).toMatchObject({ title: 'Budget', conversationId: 'Budget' })
})

test('the deletion of a conversation shows that it works', async () => {
  const { assistant } = await openWithHistory('Market', 'Budget')
  // Long enough for the note that something is under way to be seen before the row goes.
  assistant.world.takes = { remove: 1000 }
  await button(`${copy.rename}, ${copy.delete}`).first().click()
  await page.getByRole('menuitem', { name: copy.delete }).click()
  // The menu item only asks. This button, of the same name but another role, confirms the
  // deletion.
  await button(copy.delete).click()
  await expect.element(shown(translate('public.requestLoading'))).toBeVisible()
  await expect.element(shown('Market')).not.toBeInTheDocument()
  await expect.element(shown('Budget')).toBeVisible()
})

test('who no longer waits for a new name can give another one, and hears what was not saved', async () => {
  const { assistant } = await openWithHistory('Market', 'Budget')
  // Three times matter: the dialog is closed after 8000 ms, the next one is opened after 9000, and
  // the rename is due after 10,000, while that second dialog is open.
  assistant.world.takes = { rename: 10_000 }
  assistant.world.loses = { rename: 'question' }
  await button(`${copy.rename}, ${copy.delete}`).first().click()
  await page.getByRole('menuitem', { name: copy.rename }).click()
  const name = page.getByRole('textbox', { name: copy.rename })
  await name.fill('Harbour')
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })
  // Also runs when an assertion fails. Otherwise the faked timers would stay on and later tests
  // could wait forever.
  onTestFinished(() => void vi.useRealTimers())
  await button(copy.confirm).click()
  await vi.advanceTimersByTimeAsync(8000)
  await button('Close').click()
  await vi.advanceTimersByTimeAsync(1000)
  await expect.element(name).not.toBeInTheDocument()
  await button(`${copy.rename}, ${copy.delete}`).last().click()
  await page.getByRole('menuitem', { name: copy.rename }).click()
  // The name of the other conversation, not the "Harbour" that was typed for the first.
  await expect.element(name).toHaveValue('Budget')
  // The rename that is still under way must not lock the field of this one.
  expect(name.element()).not.toHaveAttribute('readonly')
  // In steps: the note would go again with the time that passes.
  for (let step = 0; step < 100 && !shown(copy.failed).query(); step++) {
    // Since 9000 ms have passed, about ten steps reach the end of the rename. The hundred allowed
    // leave plenty of room.
    await vi.advanceTimersByTimeAsync(100)
  }
  await expect.element(shown(copy.failed)).toBeVisible()
})
