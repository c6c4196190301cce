import { beforeAll, beforeEach, expect, test, vi } from 'vitest'
import { apiRequest } from '@/common/request'
import { todoPeriodRange, todayDateKey } from '@/common/todos/todoPeriods'
import { signIn } from '@/testing/signIn'
import { createTodoStore, type TodoStorePorts } from './todoStore'
import { effectiveAuthToken } from './workspaceSession'

const all = todoPeriodRange('', 'all')

/** The to-dos tab of one of the user's phones. */
function openStore(ports: Partial<TodoStorePorts> = {}) {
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
const idOf = (store: Store, title: string) =>
  entriesOf(store).find((entry) => entry.title === title)?.id ?? ''

async function add(title: string) {
  const data = { audio_id: 0, title, content: 'As it was', status: 'in_progress' }
  await apiRequest({ url: 'api/todos', method: 'POST', data })
}

beforeAll(() => signIn())
beforeEach(async () => {
  const store = openStore()
  await store.load(true)
  // There may be more than one page.
  await vi.waitUntil(async () => {
    for (const { id } of entriesOf(store)) await store.remove(id)
    return !entriesOf(store).length
  })
})

test('two phones can change the same to-do without undoing each other’s work', async () => {
  await add('Call')
  const [one, other] = [openStore(), openStore()]
  await Promise.all([one.load(true), other.load(true)])
  const id = idOf(one, 'Call')

  expect(await one.save(id, '', { content: 'About the price' }, false)).toBe('saved')
  expect(await other.save(id, '', { deadline: '2026-03-05 09:00:00' }, false)).toBe('saved')
  expect(await one.toggle(id, false)).toBe('saved')
  await other.reload()
  const changed = { description: 'About the price', deadline: '2026-03-05 09:00:00', done: true }
  expect(entriesOf(other)).toEqual([{ id, title: 'Call', ...changed }])

  expect(await one.remove(id)).toBe('saved')
  expect(await other.toggle(id, true)).toBe('failed')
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
  await searching.search()
  expect(searching.state).toMatchObject({ groups: { length: 33 }, hasMore: false })

  await store.load()
  const untouched = store.state.groups[0]
  expect(await store.toggle(idOf(store, 'Thing 20'), false)).toBe('saved')
  expect(store.state.groups).toHaveLength(20)
  expect(store.state.groups[0]).toBe(untouched)
  await vi.waitFor(() => expect(store.state.summary?.done).toBe(1))

  expect(await store.remove(idOf(store, 'Thing 30'))).toBe('saved')
  expect(store.state.groups.length).toBeGreaterThanOrEqual(20)
  while (store.state.hasMore) await store.load()
  expect(new Set(entriesOf(store).map(({ title }) => title)).size).toBe(32)
})

test('a new to-do stands first, and its reminder is asked for with what was saved', async () => {
  const store = openStore()
  const fields = { title: 'Buy bread', content: '', deadline: '2026-03-05 09:00:00' }
  expect(await store.save('', '', { ...fields, title: '  ' }, true)).toBe('denied')
  const saving = store.save('', '', fields, true)
  expect(await store.save('', '', fields, true)).toBe('denied')
  expect(await saving).toBe('saved')
  const [entry] = entriesOf(store)
  expect(entry).toMatchObject({ title: 'Buy bread', deadline: fields.deadline })
  expect(store.syncReminder).toHaveBeenCalledExactlyOnceWith(null, entry, '', true)
})

test('what belongs to another period or space is dropped', async () => {
  await add('Call')
  const store = openStore()
  await store.load(true)
  const saving = store.save(idOf(store, 'Call'), '', { title: 'Write' }, true)
  const loading = store.load(true)
  store.space.range = todoPeriodRange(todayDateKey(), 'week')
  store.reset()
  expect(await saving).toBe('stale')
  await loading
  expect(store.state).toMatchObject({ groups: [], ready: false, busy: '' })
  expect(store.syncReminder).not.toHaveBeenCalled()
})

test('without a network the list stays; without a login it goes', async () => {
  await add('Call')
  let isOnline = true
  const store = openStore({ online: () => isOnline })
  await store.load(true)
  isOnline = false
  await store.reload()
  expect(await store.toggle(idOf(store, 'Call'), false)).toBe('failed')
  expect(store.state).toMatchObject({ error: 'offline', writeError: 'offline', loading: false })
  expect(entriesOf(store)).toHaveLength(1)

  isOnline = true
  await store.retry()
  expect(store.state.error).toBe('')
  store.space.loggedIn = false
  await store.load(true)
  expect(store.state).toMatchObject({ error: 'login', groups: [] })
})
