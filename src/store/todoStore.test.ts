/*
 * Exercises the to-do store as its users meet it: several stores stand for several phones of one
 * account, and each test checks the list, the result of each action, and the toasts or reminders
 * that follow. Requests go through a spied `apiRequest`, so a test can hold back or replace a
 * single answer while the others take their usual way. The to-dos outlive a test, which is why all
 * of them are removed before each one.
 */
import { beforeAll, beforeEach, expect, test, vi } from 'vitest'
import { setAppLocale } from '@/common/i18n'
import type * as requests from '@/common/request'
import { apiRequest } from '@/common/request'
import { showAppToast } from '@/common/toast'
import { reminderSource } from '@/common/todos/calendarReminders'
import { todoPeriodRange, todayDateKey } from '@/common/todos/todoPeriods'
import { loseAnswer } from '@/testing/loseAnswer'
import { signIn } from '@/testing/signIn'
import { noteDeletedRecords, noteRecordChange } from './cloudRecords/recordChanges'
import { createTodoStore, type TodoStorePorts } from './todoStore'
import { effectiveAuthToken } from './workspaceSession'

// With `spy`, the real functions still run and their calls are recorded; `mockImplementationOnce`
// can then replace just the next call.
vi.mock('@/common/request', { spy: true })
vi.mock('@/common/toast', { spy: true })

const all = todoPeriodRange('', 'all')
const toasts = () => vi.mocked(showAppToast).mock.calls.map(([{ title }]) => title)

/** The to-dos tab of one of the user's phones. */
function openStore(ports: Partial<TodoStorePorts> = {}) {
  // Tests change this object in place. `context` copies it at each call and reads the token anew,
  // so a new range, scope or login counts from the next call on.
  const space = { scope: 1, loggedIn: true, enabled: true, range: all }
  const syncReminder = vi.fn<TodoStorePorts['syncReminder']>()
  const store = createTodoStore({
    context: () => ({ ...space, token: effectiveAuthToken() }),
    online: () => true,
    authorizeWrite: async () => true,
    denied: async () => false,
    syncReminder,
    reminderUnavailable: vi.fn<() => void>(),
    ...ports,
  })
  return { ...store, space, syncReminder }
}

type Store = ReturnType<typeof openStore>

const entriesOf = ({ state }: Store) => state.groups.flatMap(({ items }) => items)
/**
 * An empty ID is also what `save` takes for a new to-do, so a title that isn't loaded would create
 * one instead of changing it.
 */
const idOf = (store: Store, title: string) =>
  entriesOf(store).find((entry) => entry.title === title)?.id ?? ''

async function add(title: string) {
  const data = { audio_id: 0, title, content: 'As it was', status: 'in_progress' }
  await apiRequest({ url: 'api/todos', method: 'POST', data })
}

/** Without the store, which reads the list anew after each one. */
async function removeAll() {
  const store = openStore()
  await store.load(true)
  // Only what is loaded can be deleted: 32 to-dos go in rounds of 10, 10, 10 and 2, and a fifth
  // round finds none and ends the recursion.
  const ids = entriesOf(store).map(({ id }) => id)
  await Promise.all(ids.map((id) => apiRequest({ url: `api/todos/${id}`, method: 'DELETE' })))
  // There may be more than one page.
  if (ids.length) await removeAll()
}

beforeAll(() => signIn())
beforeEach(async () => {
  setAppLocale('en-US')
  vi.mocked(showAppToast).mockClear()
  await removeAll()
})

test('two phones can change the same to-do without undoing each other’s work', async () => {
  await add('Call')
  const [one, other] = [openStore(), openStore()]
  await Promise.all([one.load(true), other.load(true)])
  const id = idOf(one, 'Call')

  // Each phone sends just the field it changes. If it sent the whole to-do as it last saw it, the
  // second save would bring back the old content.
  expect(await one.save(id, '', { content: 'About the price' }, false)).toBe('saved')
  expect(await other.save(id, '', { deadline: '2026-03-05 09:00:00' }, false)).toBe('saved')
  expect(await one.toggle(id, false)).toBe('saved')
  await other.reload()
  const changed = { description: 'About the price', deadline: '2026-03-05 09:00:00', done: true }
  expect(entriesOf(other)).toEqual([{ id, title: 'Call', ...changed }])

  expect(await one.remove(id)).toBe('saved')
  // The result comes before the list has been renewed, so the entry's disappearance is waited for
  // below.
  expect(await other.toggle(id, true)).toBe('failed')
  expect(toasts()).toEqual(['This to-do has been deleted'])
  await vi.waitFor(() => expect(entriesOf(other)).toEqual([]))
})

test('a change leaves as many to-dos as there were, and the rest can still be loaded', async () => {
  const titles = Array.from({ length: 33 }, (_, index) => `Thing ${index}`)
  for (const title of titles) await add(title)
  const store = openStore()
  await store.load(true)
  expect(store.state).toMatchObject({ hasMore: true, summary: { total: 33, done: 0, pending: 33 } })
  const searching = openStore()
  await searching.load(true)
  // One page of ten is shown by now. For a search, pages hold 100, so `known` is floor(10 / 100) *
  // 100 = 0 and `wanted` is 100: the list is read from its start and all 33 fit.
  await searching.search()
  expect(searching.state).toMatchObject({ groups: { length: 33 }, hasMore: false })

  await store.load()
  const untouched = store.state.groups[0]
  expect(await store.toggle(idOf(store, 'Thing 20'), false)).toBe('saved')
  expect(store.state.groups).toHaveLength(20)
  // The same object, not just an equal one: a tick further down leaves this group alone.
  expect(store.state.groups[0]).toBe(untouched)
  await vi.waitFor(() => expect(store.state.summary?.done).toBe(1))

  expect(await store.remove(idOf(store, 'Thing 30'))).toBe('saved')
  // With one to-do gone, the next moves up, so the 20 places stay filled; more may come back, but
  // not fewer.
  expect(store.state.groups.length).toBeGreaterThanOrEqual(20)
  while (store.state.hasMore) await store.load()
  // Counts distinct titles: a to-do skipped where two pages meet would leave fewer than 32.
  expect(new Set(entriesOf(store).map(({ title }) => title)).size).toBe(32)
})

test('when another phone deletes some, the list still holds all others', async () => {
  for (let index = 0; index < 13; index++) await add(`Thing ${index}`)
  const store = openStore()
  await store.load(true)
  // Both stand on the page that is already loaded. Once they are gone, those at places 11 and 12
  // move up to 9 and 10, so the second page alone would miss them.
  for (const { id } of entriesOf(store).slice(0, 2)) {
    await apiRequest({ url: `api/todos/${id}`, method: 'DELETE' })
  }
  await store.load()
  expect(entriesOf(store)).toHaveLength(11)
  // A further page asks for the counts only when the list had to be read anew, and doesn't wait
  // for them.
  await vi.waitFor(() => expect(store.state.summary?.total).toBe(11))
})

test('a new to-do stands first, and its reminder is asked for with what was saved', async () => {
  const store = openStore()
  const fields = { title: 'Buy bread', content: '', deadline: '2026-03-05 09:00:00' }
  expect(await store.save('', '', { ...fields, title: '  ' }, true)).toBe('denied')
  // The second press comes before the first is answered: both report success, yet only one to-do
  // and one reminder come of it.
  const presses = [store.save('', '', fields, true), store.save('', '', fields, true)]
  expect(await Promise.all(presses)).toEqual(['saved', 'saved'])
  const [entry, ...others] = entriesOf(store)
  expect(others).toEqual([])
  expect(entry).toMatchObject({ title: 'Buy bread', deadline: fields.deadline })
  expect(store.syncReminder).toHaveBeenCalledExactlyOnceWith(null, entry, reminderSource(), true)
})

test('who goes to another period or space has changed what they changed, with its reminder', async () => {
  for (const title of ['Call', 'Post', 'Pay']) await add(title)
  const store = openStore()
  await store.load(true)
  const changes = [
    store.toggle(idOf(store, 'Call'), false),
    store.save(idOf(store, 'Post'), '', { title: 'Write' }, true),
  ]
  // Neither the changes nor this load are awaited before the reset. The changes still finish with
  // their reminders, while the load finds itself outdated and leaves the fresh state as it is.
  const loading = store.load(true)
  store.space.range = todoPeriodRange(todayDateKey(), 'week')
  store.reset()
  expect(await Promise.all(changes)).toEqual(['saved', 'saved'])
  await loading
  expect(store.state).toMatchObject({ groups: [], ready: false })
  expect(store.syncReminder).toHaveBeenCalledTimes(2)

  await store.load(true)
  // The space changes while the answer is on its way. The result is `stale`, but the change was
  // accepted, so its reminder is still passed on: the third call.
  vi.mocked(apiRequest).mockImplementationOnce(async () => {
    store.space.scope = 2
    return { code: 200, message: '', data: null }
  })
  expect(await store.toggle(idOf(store, 'Pay'), false)).toBe('stale')
  expect(store.syncReminder).toHaveBeenCalledTimes(3)
})

test('a list that was read before a tick does not take it back', async () => {
  await add('Call')
  const store = openStore()
  await store.load(true)
  const { apiRequest: ask } = await vi.importActual<typeof requests>('@/common/request')
  let answer = () => {}
  const answered = new Promise<void>((resolve) => (answer = resolve))
  // Takes the first request of the reload: its answer is read at once, with the to-do still open,
  // but handed over only after the tick is saved.
  vi.mocked(apiRequest).mockImplementationOnce(async (call) => {
    const early = await ask(call)
    await answered
    return early
  })
  const loading = store.reload()
  expect(await store.toggle(idOf(store, 'Call'), false)).toBe('saved')
  answer()
  // The load sees that a write overlapped it, drops the early answer and reads again; it ends only
  // after that.
  await loading
  expect(entriesOf(store)).toMatchObject([{ title: 'Call', done: true }])
  expect(store.state.loading).toBe(false)
})

test('whatever is done without an answer is done once', async () => {
  const store = openStore()
  await store.load(true)
  const fields = { title: 'Call', content: '', deadline: '' }
  loseAnswer('POST', 'api/todos')
  expect(await store.save('', '', fields, false)).toBe('saved')
  // A blind second POST after one that had reached the service would give two.
  expect(entriesOf(store)).toHaveLength(1)
  const id = idOf(store, 'Call')
  loseAnswer('PUT', `api/todos/${id}`)
  expect(await store.save(id, '', { title: 'Write' }, false)).toBe('saved')
  loseAnswer('PUT', `api/todos/${id}`)
  expect(await store.toggle(id, false)).toBe('saved')
  expect(entriesOf(store)).toMatchObject([{ title: 'Write', done: true }])
  loseAnswer('DELETE', `api/todos/${id}`)
  expect(await store.remove(id)).toBe('saved')
  expect(entriesOf(store)).toEqual([])
  expect(showAppToast).not.toHaveBeenCalled()
})

test('who writes where somebody else did is asked, also for a to-do without a recording', async () => {
  await add('Call')
  const answers = [false, true]
  const confirmOverwrite = vi.fn<(theirs: string) => Promise<boolean>>()
  confirmOverwrite.mockImplementation(async () => answers.shift() ?? false)
  const [one, other] = [openStore(), openStore({ confirmOverwrite })]
  await Promise.all([one.load(true), other.load(true)])
  const id = idOf(one, 'Call')
  // Taken before the other phone's save, so it still says 'Call': this is what the user had seen
  // when they began to write.
  const begun = entriesOf(other)[0]
  await one.save(id, '', { title: 'Ring' }, false)

  expect(await other.save(id, '', { title: 'Phone' }, false, begun)).toBe('denied')
  expect(confirmOverwrite).toHaveBeenLastCalledWith('Ring')
  expect(entriesOf(other)).toMatchObject([{ title: 'Ring' }])
  // With the same `begun`, 'Ring' is again unknown to the user and they are asked again, this time
  // with yes as the answer.
  expect(await other.save(id, '', { title: 'Phone' }, false, begun)).toBe('saved')
  await one.reload()
  expect(entriesOf(one)).toMatchObject([{ title: 'Phone' }])
})

test('without a network the list stays; without a login it goes', async () => {
  await add('Call')
  let isOnline = true
  const store = openStore({ online: () => isOnline })
  await store.load(true)
  isOnline = false
  await store.reload()
  expect(await store.toggle(idOf(store, 'Call'), false)).toBe('failed')
  expect(store.state).toMatchObject({ error: 'offline', loading: false })
  // One toast for two failures: the reload leaves its own in `state.error`.
  expect(toasts()).toEqual(['You are offline. Reconnect and try again.'])
  expect(entriesOf(store)).toHaveLength(1)

  isOnline = true
  await store.retry()
  expect(store.state.error).toBe('')
  // No request is needed for this: the missing login is found before one goes out, and the refusal
  // empties the list.
  store.space.loggedIn = false
  await store.load(true)
  expect(store.state).toMatchObject({ error: 'login', groups: [] })
})

test('the to-dos of a recording stand under its new title, and go with it', async () => {
  await add('Call')
  const store = openStore()
  await store.load(true)
  const [own] = store.state.groups
  const entry = { id: 'tdo_1', title: 'Paint', description: '', deadline: '', done: false }
  const ofRecord = { key: 'audio:aud_1', audioId: 'aud_1', title: 'Talk', source: 'upload' }
  const known = { durationSeconds: null, createdAt: '', items: [entry] }
  // The state is only shallowly reactive, so a new array is assigned instead of changing the old
  // one. This group exists on the screen alone.
  if (own) store.state.groups = [{ ...ofRecord, ...known }, own]
  noteRecordChange('aud_1', { title: 'Plans' })
  expect(store.state.groups).toMatchObject([{ title: 'Plans' }, { title: '' }])
  noteDeletedRecords(['aud_1'])
  expect(store.state.groups).toEqual([own])
})
