import { expect, onTestFinished, test, vi } from 'vitest'
import { page } from 'vitest/browser'
import { h, nextTick, reactive } from 'vue'
import type { MarkItem } from '@/common/detail/markThreads'
import { setAppLocale } from '@/common/i18n'
import { selectDetailModuleTexts } from '@/common/i18n/detailModuleTexts'
import { resolveWorkspaceTheme } from '@/common/workspaceTheme'
import type { MarksState } from '@/store/detail/marksStore'
import { restartAt } from '@/platform/pages/pages'
import { pageOf, startPages } from '@/testing/pages'
import { coverPage } from '@/testing/softKeyboard'
import DetailComments from './detail-comments.vue'

const comment = (id: number): MarkItem => ({
  id: `m${id}`,
  authorId: '7',
  name: 'Lena',
  avatar: '',
  date: '5/1 09:05',
  content: `Comment ${id}`,
  time: null,
  timeLabel: '',
  canManage: true,
  replies: [],
})

/**
 * Shared by all tests and changed by them. The first test removes "m2", so the later ones start
 * with four comments at most.
 */
const state = reactive<MarksState>({
  status: 'ready',
  items: [1, 2, 3, 4, 5].map(comment),
  refreshing: false,
  loadingMore: false,
  hasMore: false,
  busy: [],
})

let created = ''

/** Somebody else deletes what is answered here. */
function create(text: string, parent: string | null, done: (isSaved: boolean) => void) {
  // The text is recorded first, then the parent vanishes, then the save is refused. With a null
  // parent no item matches, and the list keeps its comments.
  created = text
  state.items = state.items.filter(({ id }) => id !== parent)
  done(false)
}

/**
 * A variable, so a test can hold back or count the calls. The component below reads it at each
 * call, so a swap works on a page that is already rendered.
 */
let onCreate = create

/** What the comment that is changed says by now. */
let wordsNow = 'From the other phone'

function edit(_id: string, text: string, done: (isSaved: boolean) => void) {
  wordsNow = text
  done(true)
}

let onEdit = edit

const Comments = () =>
  h(DetailComments, {
    state,
    theme: resolveWorkspaceTheme('personal'),
    common: selectDetailModuleTexts('en-US'),
    locale: 'en-US',
    active: true,
    readOnly: false,
    contextKey: 'lena:r1',
    recordId: 'r1',
    bottomInset: 0,
    playingTime: null,
    // Answers with the words as they stand at that moment, which lets a test play the part of
    // another phone by setting `wordsNow`.
    look: async () => ({ text: wordsNow }),
    onCreate: (...given: Parameters<typeof create>) => onCreate(...given),
    onEdit: (...given: Parameters<typeof edit>) => onEdit(...given),
  })
await startPages([pageOf('/comments', Comments, { isEntry: true })])

/**
 * Looked up anew at each call, because a restart of the page or a change of the list replaces the
 * elements.
 */
const answers = () => [...document.querySelectorAll<HTMLInputElement>('.comment-thread input')]
const composer = () => document.querySelector<HTMLInputElement>('.composer input')

function type(field: HTMLInputElement | null | undefined, text: string) {
  if (!field) throw new Error('there is no field')
  // Setting the value from code fires no event, so the input event is sent by hand for the
  // component to notice the text.
  field.value = text
  field.dispatchEvent(new Event('input', { bubbles: true }))
}

test('an answer to a comment that was deleted meanwhile is not lost', async () => {
  await vi.waitFor(() => expect(answers()).toHaveLength(5))
  const answer = answers()[1]
  type(answer, 'A long answer')
  // The submit is part of the retry: one that comes before the component is ready is simply
  // repeated until the answer has moved to the main field.
  await vi.waitFor(() => {
    answer?.form?.requestSubmit()
    expect(composer()?.value).toBe('A long answer')
  })
  expect(document.body.textContent).not.toContain('Comment 2')
})

test('who writes offline goes on when the comments load at last', async () => {
  const { items } = state
  // The list is put back whatever the outcome, as the following tests need comments to work on.
  onTestFinished(() => void Object.assign(state, { status: 'ready', items }))
  // While idle there is no field to write in yet; offline there must be one.
  for (const status of ['idle', 'offline'] as const) {
    Object.assign(state, { status, items: [] })
    await nextTick()
    expect(composer() !== null).toBe(status === 'offline')
  }
  const field = composer()
  field?.focus()
  state.status = 'loading'
  await nextTick()
  // The same element has to stay through the change to loading. A newly created field would have
  // lost the focus and with it the keyboard.
  expect(field).not.toBeNull()
  expect(document.activeElement).toBe(field)
})

test('an answer stays in sight above the keyboard', async () => {
  await vi.waitFor(() => expect(answers()).not.toHaveLength(0))
  // Takes the lowest answer field within the window, which covering the lower half would hide
  // unless the page moves.
  const lowest = answers().findLast((field) => field.getBoundingClientRect().bottom < innerHeight)
  lowest?.focus()
  onTestFinished(() => coverPage(0))
  coverPage(innerHeight / 2)
  await vi.waitFor(() => {
    const { top = 0, bottom = innerHeight } = lowest?.getBoundingClientRect() ?? {}
    expect(top).toBeGreaterThan(0)
    expect(bottom).toBeLessThan(innerHeight / 2)
  })
})

test('a comment that was on its way when its page closed looks sent, and goes once it has arrived', async () => {
  let answer: (isSaved: boolean) => void = () => {}
  // Only stores `done` instead of calling it, so the comment stays on its way until the test
  // answers.
  const send = vi.fn<typeof create>((_text, _parent, done) => (answer = done))
  onCreate = send
  onTestFinished(() => void (onCreate = create))
  type(composer(), 'Agreed')
  await vi.waitFor(() => expect(composer()?.value).toBe('Agreed'))
  composer()?.form?.requestSubmit()
  expect(send).toHaveBeenCalledOnce()
  await restartAt('/comments')
  // Two rounds: the first send is refused, so the text stays and the last submit sends it again.
  // The second is accepted, so the field is emptied and the last submit has nothing to send.
  // Submits while the field is read-only do not count, which leaves two calls in all.
  for (const isSaved of [false, true]) {
    await vi.waitFor(() =>
      expect([composer()?.value, composer()?.readOnly]).toEqual(['Agreed', true]),
    )
    composer()?.form?.requestSubmit()
    answer(isSaved)
    await vi.waitFor(() => expect(composer()?.readOnly).toBe(false))
    expect(composer()?.value).toBe(isSaved ? '' : 'Agreed')
    composer()?.form?.requestSubmit()
  }
  expect(send).toHaveBeenCalledTimes(2)
})

test('while a comment takes long to send, its writer writes on, and keeps that', async () => {
  let answer: (isSaved: boolean) => void = () => {}
  onCreate = (_text, _parent, done) => (answer = done)
  onTestFinished(() => void (onCreate = create))
  // Only the timeouts are faked, so the test can skip seconds while everything else in the browser
  // runs on.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })
  onTestFinished(() => void vi.useRealTimers())
  const [reply] = answers()
  for (const field of [composer(), reply]) {
    type(field, 'Agreed')
    await nextTick()
    field?.form?.requestSubmit()
    await nextTick()
    expect(field?.readOnly).toBe(true)
    // After eight seconds without an answer the field must accept text again, although the first
    // comment is still unanswered.
    await vi.advanceTimersByTimeAsync(8000)
    expect(field?.readOnly).toBe(false)
    field?.focus()
    type(field, 'And another thing')
    // The late success belongs to "Agreed" and must neither clear the newer text nor take the
    // focus away.
    answer(true)
    await nextTick()
    await nextTick()
    expect(field?.value).toBe('And another thing')
    expect(document.activeElement).toBe(field)
    // Emptied so that no leftover text reaches the next test.
    type(field, '')
  }
})

// The comment on the page and `wordsNow` differ from the start, so the first save must ask.
// Declining keeps both texts as they are; only "Replace" lets `edit` overwrite `wordsNow`.
test('what another phone has made of a comment is replaced only when its user says so', async () => {
  setAppLocale('en-US')
  await page.getByRole('button', { name: 'More' }).first().click()
  await page.getByRole('menuitem', { name: 'Edit' }).click()
  const field = page.getByRole('textbox', { name: 'Edit comment' })
  await field.fill('From this phone')
  await page.getByRole('button', { name: 'Save' }).click()
  await expect.element(page.getByText('From the other phone')).toBeVisible()
  await page.getByRole('button', { name: 'Not now' }).click()
  await expect.element(field).toHaveValue('From this phone')
  expect(wordsNow).toBe('From the other phone')
  await page.getByRole('button', { name: 'Save' }).click()
  await page.getByRole('button', { name: 'Replace' }).last().click()
  await expect.element(field).not.toBeInTheDocument()
  expect(wordsNow).toBe('From this phone')
})

test('a comment that is saved late closes no other one that is changed by then', async () => {
  setAppLocale('en-US')
  let answer: (isSaved: boolean) => void = () => {}
  const save = vi.fn<typeof edit>((_id, _text, done) => (answer = done))
  onEdit = save
  onTestFinished(() => void (onEdit = edit))
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })
  onTestFinished(() => void vi.useRealTimers())
  const field = page.getByRole('textbox', { name: 'Edit comment' })
  async function open(at: number) {
    await page.getByRole('button', { name: 'More' }).nth(at).click()
    await page.getByRole('menuitem', { name: 'Edit' }).click()
    // Sets the current words to what the editor shows, so saving meets no difference and no
    // question about replacing gets in the way.
    wordsNow = ((await field.findElement()) as HTMLTextAreaElement).value
  }
  await open(0)
  await field.fill('Slow')
  await page.getByRole('button', { name: 'Save' }).click()
  await vi.waitUntil(() => save.mock.calls.length === 1)
  // Lets the slow save run past the wait, so that its editor can be closed while the answer is
  // still outstanding.
  await vi.advanceTimersByTimeAsync(8000)
  await page.getByRole('button', { name: 'Close' }).click()
  await vi.advanceTimersByTimeAsync(1000)
  vi.useRealTimers()
  await open(1)
  // This answers the first save while the second comment is being edited. Filling and saving
  // afterwards works only if that editor is still open.
  answer(true)
  await field.fill('Next')
  await page.getByRole('button', { name: 'Save' }).click()
  await vi.waitUntil(() => save.mock.calls.length === 2)
  // By now `answer` is the callback of the second save, and this one must close the editor.
  answer(true)
  await expect.element(field).not.toBeInTheDocument()
})

test('a comment that is too long stays whole until its writer has cut it', async () => {
  type(composer(), 'a'.repeat(4995))
  const answer = answers()[0]
  type(answer, 'An answer')
  // The answer's parent is deleted, so its text joins the draft: 4995 characters, one separator
  // and the 9 of "An answer" make 5005.
  await vi.waitFor(() => {
    answer?.form?.requestSubmit()
    expect(composer()?.value).toHaveLength(5005)
  })
  await expect.element(page.getByText('5005/5000')).toBeVisible()
  composer()?.form?.requestSubmit()
  // Still the earlier answer: the submit of 5005 characters must not have reached `create`.
  expect(created).toBe('An answer')

  // Exactly 5000 is allowed, so the counter's warning goes and the text is sent whole.
  type(composer(), 'b'.repeat(5000))
  await expect.element(page.getByText('5005/5000')).not.toBeInTheDocument()
  composer()?.form?.requestSubmit()
  expect(created).toHaveLength(5000)
})
