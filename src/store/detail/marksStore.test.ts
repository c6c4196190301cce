/*
 * Plays the store of a record's comments against a service kept in memory, so lost answers,
 * colleagues' changes and a closing page can be staged in the middle of a call. serve() puts that
 * service behind apiRequest, and open() makes a store whose host reads user and network from a
 * plain object the test may change. The tests call both first, then enter(), since a store without
 * a record refuses to write. Results are judged by what the store shows, what the user was told
 * and how often the service was posted to.
 */
import { expect, test, vi } from 'vitest'
import { translate } from '@/common/i18n'
import { apiRequest, type ApiRequestOptions } from '@/common/request'
import { createMarksStore } from './marksStore'

// No factory is given here, so serve() has to supply the answers before a store asks for anything.
vi.mock('@/common/request')

/** A service that keeps comments. Its answers get lost, to new comments or all, while it is told so. */
function serve() {
  const service = {
    marks: [] as Record<string, unknown>[],
    posted: vi.fn<(mark: unknown) => void>(),
    loses: '' as '' | 'request' | 'POST' | 'all',
  }
  vi.mocked(apiRequest).mockImplementation(async ({ method, data }: ApiRequestOptions) => {
    // Read anew for each request: a test can replace the marks or change what gets lost between
    // two calls, or during one.
    const { marks, posted, loses } = service
    // Lost on the way there: nothing is stored. The check further down loses just the answer,
    // after the comment was kept.
    if (method === 'POST' && loses === 'request') return { code: -1, message: '', data: null }
    if (method === 'POST') {
      posted(data)
      // The newest comes first, as m0, m1 and so on by how many there were before. The user_id 7
      // matches the user of open(); the store looks for a lost comment only among those its user
      // can manage.
      marks.unshift({ public_id: `m${marks.length}`, user_id: 7, ...Object(data) })
    }
    if (loses === 'all' || loses === method) return { code: -1, message: '', data: null }
    // Page 1 ends at 50 and takes 0 to 49, page 2 takes 50 to 99. A POST has no page, so the end
    // is NaN and the slice is empty.
    const end = Object(data).page * 50
    const page = { marks: marks.slice(end - 50, end), total: marks.length }
    return { code: 200, message: '', data: page }
  })
  return service
}

/**
 * Each store gets a user of its own, so nothing that is kept by identity outside the store passes
 * from one test to the next.
 */
let users = 0

function open() {
  const page = { identity: `user ${++users}`, online: true, told: [] as string[] }
  const store = createMarksStore({
    identity: () => page.identity,
    online: () => page.online,
    loggedIn: () => true,
    authorize: async () => true,
    denied: async () => false,
    notify: (text) => void page.told.push(text),
    failedText: () => 'failed',
    userId: () => '7',
    teamToken: () => '',
    playbackTime: () => null,
    playbackRequiredText: () => 'play first',
  })
  return { store, page }
}

/**
 * Comments at the top level only; answers to them are in the replies of each item.
 */
const contentsOf = ({ state }: ReturnType<typeof createMarksStore>) =>
  state.items.map(({ content }) => content)

test('a comment whose answer was lost is saved when the list has it', async () => {
  const service = serve()
  const { store, page } = open()
  await store.enter('r1', false)
  service.loses = 'POST'
  // The service has kept m0 although its answer was lost. The store reads the list, finds its own
  // words under an id it didn't know, and takes that as saved.
  expect(await store.create('Well done')).toBe(true)
  expect(contentsOf(store)).toEqual(['Well done'])
  expect(page.told).toEqual([])
})

test('a comment is not written twice when the list couldn’t be read, either', async () => {
  const service = serve()
  const { store, page } = open()
  await store.enter('r1', false)

  service.loses = 'all'
  // The spaces are trimmed before the write gets its name, so the next try, without them, counts
  // as the same one.
  expect(await store.create(' Well done ')).toBe(false)
  expect(page.told).toEqual([translate('menu.unclear')])
  service.loses = ''
  expect(await store.create('Well done')).toBe(true)
  expect(contentsOf(store)).toEqual(['Well done'])
  // Said once more on purpose, it is another comment.
  expect(await store.create('Well done')).toBe(true)
  expect(contentsOf(store)).toEqual(['Well done', 'Well done'])
  // The first and the third call were posted. The second found the first one's comment in the list
  // and sent nothing.
  expect(service.posted).toHaveBeenCalledTimes(2)
})

test('so is one on a moment, while the player goes on', async () => {
  const service = serve()
  const { store } = open()
  await store.enter('r1', false)
  service.loses = 'all'
  expect(await store.create('Important', null, 12_000)).toBe(false)
  service.loses = ''
  // The player is 22 seconds further on, within the 60 that count as another try, so the store
  // goes on with the moment of the first: 12 seconds.
  expect(await store.create('Important', null, 34_000)).toBe(true)
  expect(service.posted).toHaveBeenCalledTimes(1)
  expect(store.state.items.map(({ time }) => time)).toEqual([12_000])
})

test('an old comment that says the same is not taken for one that got lost', async () => {
  const service = serve()
  const { store, page } = open()
  // Number 55 is on the second page, which the store hasn't read. It can't know that this one is
  // old, so it must search no further than page 1.
  service.marks = Array.from({ length: 60 }, (_, id) => ({
    public_id: `old${id}`,
    user_id: 7,
    content: id === 55 ? 'Done' : '',
  }))
  await store.enter('r1', false)
  service.loses = 'request'
  expect(await store.create('Done')).toBe(false)
  expect(page.told).toEqual(['failed'])
})

test('one that never arrived is sent again', async () => {
  const service = serve()
  const { store } = open()
  await store.enter('r1', false)
  service.loses = 'all'
  await store.create('Well done')
  service.loses = ''
  // The first try was posted and kept; emptying the list makes it look as if it had never arrived.
  service.marks.length = 0
  expect(await store.create('Well done')).toBe(true)
  expect(service.posted).toHaveBeenCalledTimes(2)
})

test('an empty list can be written to while it is read again', async () => {
  serve()
  const { store } = open()
  await store.enter('r1', false)
  const again = store.refresh()
  // Checked before the answer is awaited: the status must not fall back to loading just because
  // there are no items.
  expect(store.state).toMatchObject({ status: 'ready', refreshing: true })
  await again
})

test('who has read far down misses nothing that colleagues change, and keeps their place', async () => {
  const service = serve()
  const { store } = open()
  const colleague = (id: number) => ({ public_id: `c${id}`, user_id: 8, content: `${id}` })
  service.marks = Array.from({ length: 170 }, (_, id) => colleague(id))
  await store.enter('r1', false)
  await store.refresh(true)
  // On page 2 of the two that are shown. The new comment put in front then moves it from place 70
  // to 71.
  service.marks.splice(70, 1, { ...colleague(70), content: 'Changed' })
  service.marks.unshift(colleague(-1))

  const catchingUp = store.catchUp()
  // Catching up passes no sign to the load, so neither flag shows that it runs.
  expect(store.state).toMatchObject({ status: 'ready', refreshing: false })
  await catchingUp
  expect(contentsOf(store)).toHaveLength(100)
  expect(contentsOf(store)).toMatchObject({ 0: '-1', 71: 'Changed' })

  // Nor does who reads on before that has ended.
  service.marks.shift()
  void store.catchUp()
  // This load overtakes the one that catches up. The pages are still marked as outdated, so it
  // reads 1 to 3 anew, 150 comments, and not just the third.
  await store.refresh(true)
  expect(contentsOf(store)).toEqual(service.marks.slice(0, 150).map(({ content }) => content))

  // An answer to a comment far down leaves it on the screen.
  expect(await store.create('I agree', 'c140')).toBe(true)
  expect(contentsOf(store)).toContain('140')
})

test('what colleagues delete lets no comment fall between two pages', async () => {
  const service = serve()
  const { store } = open()
  service.marks = Array.from({ length: 60 }, (_, id) => ({ public_id: `m${id}`, content: `${id}` }))
  await store.enter('r1', false)
  // Now m50 to m52 have moved up to page 1, which was read before. Page 2 alone would start at m53
  // and leave them out.
  service.marks = service.marks.slice(3)
  await store.refresh(true)
  expect(contentsOf(store)).toEqual(service.marks.map(({ content }) => content))
})

test('comments stay on the screen without a network, and go with another user', async () => {
  serve()
  const { store, page } = open()
  await store.enter('r1', false)
  await store.create('Well done')
  page.online = false
  await store.refresh()
  // Without a network the load ends before it touches the items; only the status changes.
  expect(store.state).toMatchObject({ status: 'offline', items: [{ content: 'Well done' }] })

  page.online = true
  const late = store.refresh()
  // The refresh is still waiting. When its answer arrives, its run is no longer current, and it
  // must leave the emptied state alone.
  page.identity = 'marco'
  store.invalidate()
  await late
  expect(store.state).toMatchObject({ status: 'idle', items: [], refreshing: false })
})

test('who answers a comment that is gone sees the others, and can go on writing', async () => {
  const service = serve()
  const { store, page } = open()
  await store.enter('r1', false)
  await store.create('Well done')
  await store.create('Thanks')
  // Takes away m1, the newest. The store still shows it, so the answer to it passes the store's
  // own check and is sent.
  service.marks.shift()
  const answerNormally = vi.mocked(apiRequest).getMockImplementation()
  vi.mocked(apiRequest).mockImplementation(async (request) =>
    request.method === 'GET' && answerNormally
      ? answerNormally(request)
      : { code: 404, message: 'gone', data: null },
  )

  expect(await store.create('Welcome', 'm1')).toBe(false)
  expect(page.told).toEqual(['gone'])
  // A 404 makes the write wait for the list to be read again, so the missing comment has left the
  // screen when create() ends.
  expect(store.state).toMatchObject({ status: 'ready', items: [{ content: 'Well done' }] })

  service.marks.shift()
  // The service answers 404 here, too, but a deletion has then reached its aim and counts as done.
  expect(await store.remove('m0')).toBe(true)
  expect(store.state.items).toEqual([])
})

test('what was confirmed is sent although the page closes, and told when it fails', async () => {
  const service = serve()
  const { store, page } = open()
  await store.enter('r1', false)
  const [first, second] = [store.create('One'), store.create('Two')]
  store.invalidate()
  expect(await Promise.all([first, second])).toEqual([true, true])
  // They went out in the order they were written: the service puts the later one in front.
  expect(service.marks).toMatchObject([{ content: 'Two' }, { content: 'One' }])

  // Closing has emptied the store, and edit() needs m0 in its list.
  await store.enter('r1', false)
  const answerNormally = vi.mocked(apiRequest).getMockImplementation()
  vi.mocked(apiRequest).mockResolvedValue({ code: 400, message: 'Too rude', data: null })
  const edit = store.edit('m0', 'Three')
  store.invalidate()
  expect(await edit).toBe(false)
  expect(page.told).toEqual(['Too rude'])

  if (answerNormally) vi.mocked(apiRequest).mockImplementation(answerNormally)
  await store.enter('r1', false)
  const late = store.create('Elsewhere')
  page.identity = 'somebody'
  expect(await late).toBe(false)
  // The user changed before the comment went out, so it was not sent in another one's name.
  expect(service.marks).toHaveLength(2)
})

test('who writes without a network is told so', async () => {
  const { posted } = serve()
  const { store, page } = open()
  await store.enter('r1', false)
  page.online = false
  expect(await store.create('Well done')).toBe(false)
  expect(page.told).toEqual(['failed'])
  // The failed write has the list read again, and that finds no network.
  expect(store.state.status).toBe('offline')
  expect(posted).not.toHaveBeenCalled()
})

test('what can’t be written is refused without a request', async () => {
  const { posted } = serve()
  const { store, page } = open()
  await store.enter('r1', false)
  expect(await store.create('  ')).toBe(false)
  expect(await store.create('x'.repeat(5001))).toBe(false)
  expect(await store.create('An answer', 'gone')).toBe(false)
  expect(await store.createTimed('Now')).toBe(false)
  expect(await store.edit('gone', 'New')).toBe(false)
  // Only the comment on a moment explains itself, as nothing is playing; the other refusals are
  // silent.
  expect(page.told).toEqual(['play first'])
  await store.enter('r1', true)
  expect(await store.create('A guest')).toBe(false)
  expect(posted).not.toHaveBeenCalled()
})
