/*
 * Tries the store behind a record's page against a service, with one uploaded recording that the
 * tests share. They run in order on that record, so the texts and to-dos that one leaves behind
 * are there for the next, and counts are taken relative to what was found. Two stores opened side
 * by side play two users, or the same user on two phones. Single answers of the API are replaced
 * where a test needs a late, lost or refused one; a replacement that lasts is reset at the end of
 * its test, or the following ones would read it too.
 */
import { afterEach, beforeAll, expect, test, vi } from 'vitest'
import * as api from '@/common/detail/detailApi'
import { translate } from '@/common/i18n'
import { jsonField } from '@/common/json'
import { mapRemoteRecord } from '@/common/records/mapRemoteRecord'
import { apiRequest, type ApiResponse } from '@/common/request'
import { noteWrite } from '@/common/runningWrites'
import { uploadFiles } from '@/common/transfer/uploadTosManager'
import { readId } from '@/common/types/ids'
import { readAudioListItem } from '@/common/types/records'
import { userDataDir, writeFile } from '@/platform/files/files'
import { todoPeriodRange } from '@/common/todos/todoPeriods'
import { loseAnswer } from '@/testing/loseAnswer'
import { signIn } from '@/testing/signIn'
import { toneRecording } from '@/testing/tone'
import { cloudList } from '../cloudRecords/cloudList'
import { noteRecordChange } from '../cloudRecords/recordChanges'
import { createTodoStore } from '../todoStore'
import { effectiveAuthToken } from '../workspaceSession'
import { getCardEditorSession } from './cardEditorSession'
import { createDetailStore } from './detailRecordStore'
import type { DetailStoreHost, SyncTodoReminder } from './detailState'

// The functions keep working as they are and only have their calls recorded, so that a test can
// replace one answer and let the others reach the service.
vi.mock('@/common/detail/detailApi', { spy: true })
// Done here and not in the test itself, so that real timers are back even when it fails halfway.
afterEach(() => vi.useRealTimers())

const filePath = `${userDataDir}/talk.wav`
let recordId = ''
beforeAll(async () => {
  await signIn()
  await writeFile(filePath, toneRecording(60))
  const [sound] = await uploadFiles([{ filePath, name: 'Talk', id: '1', type: 'original' }])
  const data = { oss_key: sound?.key, source: 'upload', filename: 'talk.wav', lang: 'en' }
  const made = await apiRequest({ url: 'api/upload-v2', method: 'POST', data })
  recordId = readId(made.data)
  // Looks twice a second for up to 60 seconds. The hook may take 90, which leaves 30 for signing
  // in and uploading, and lets this wait fail with its own error first.
  await vi.waitUntil(
    async () => {
      const { data: detail } = await api.fetchRecordDetail(recordId, false)
      return jsonField(detail, 'task_status') === 'success'
    },
    { interval: 500, timeout: 60_000 },
  )
}, 90_000)

let phones = 0

/** The record's page, each on a phone of its own. */
async function openRecord(host: Partial<DetailStoreHost> = {}, id = recordId) {
  const phone = `phone ${++phones}`
  const store = createDetailStore({
    identity: () => phone,
    online: () => true,
    loggedIn: () => true,
    authorize: async () => true,
    denied: async () => false,
    notify: vi.fn<(text: string) => void>(),
    failedText: () => 'That didn’t work',
    ...host,
  })
  // The to-dos may still be loading when the record is there, and a test that began earlier could
  // find half a list.
  await store.enter(id, false)
  await vi.waitUntil(() => !store.state.todosLoading)
  return store
}

type Store = Awaited<ReturnType<typeof openRecord>>
const summaryOf = ({ state }: Store) => state.detail?.summary

test('nobody’s text is replaced unasked, and the user keeps their own', async () => {
  const confirmOverwrite = vi.fn<(theirs: string) => Promise<boolean>>()
  const [mine, theirs] = [await openRecord({ confirmOverwrite }), await openRecord()]
  const editor = getCardEditorSession(mine.prepareCardEditor('summary')?.key ?? '')
  expect(await theirs.saveCard('summary', 'Theirs')).toBe(true)
  // Whatever the page has loaded meanwhile: the editor began with an older text.
  await mine.refresh()

  // A no leaves their text in place and also brings it onto this page, since saveCard shows what
  // it found before it asks.
  confirmOverwrite.mockResolvedValue(false)
  expect(await editor?.save('Mine')).toBe(false)
  expect(confirmOverwrite).toHaveBeenCalledExactlyOnceWith('Theirs')
  expect(summaryOf(mine)).toBe('Theirs')

  confirmOverwrite.mockResolvedValue(true)
  expect(await editor?.save('Mine')).toBe(true)
  await theirs.refresh()
  expect(summaryOf(theirs)).toBe('Mine')

  // Nobody is asked twice over: 'Both' replaces 'Mine', which the second phone has just read, and
  // the first phone then finds the very words that it wants to save.
  confirmOverwrite.mockClear()
  expect(await theirs.saveCard('summary', 'Both')).toBe(true)
  expect(await mine.saveCard('summary', 'Both')).toBe(true)
  expect(confirmOverwrite).not.toHaveBeenCalled()
})

test('who thinks about somebody else’s text is asked again when it changes meanwhile', async () => {
  const seen: string[] = []
  const mine = await openRecord({
    async confirmOverwrite(text) {
      seen.push(text)
      // During the first question somebody writes again, so the yes to 'First' doesn't cover
      // 'Second', and a second question has to follow. Questions one and two are answered with
      // yes, the third with no.
      if (seen.length === 1) {
        await write('Second')
        await api.saveRecordTodo(recordId, id, { deadline: later })
      }
      return seen.length < 3
    },
  })
  const summary = mine.state.detail?.cards.find(({ key }) => key === 'summary')
  // The callback above uses this, the date and the id before they are declared. That works because
  // it first runs when saveCard asks, and by then all of them are set.
  const write = (text: string) => api.updateCardContent(summary?.id ?? '', text)
  const later = '2031-01-01 10:00:00'
  const edit = { title: 'Paint', content: '', deadline: '2030-01-01 10:00:00' }
  expect(await mine.saveTodo('', edit)).toBe(true)
  const begun = mine.state.todos.find(({ title }) => title === 'Paint')
  const id = begun?.id ?? ''

  await write('First')
  expect(await mine.saveCard('summary', 'Mine')).toBe(true)
  expect(seen).toEqual(['First', 'Second'])

  // The user clears a deadline that was 2030 when they began, while the service already has 2031.
  // Both sides have changed the same field, so this is the third question, and the no keeps the
  // later date.
  expect(await mine.saveTodo(id, { ...edit, deadline: '' }, begun)).toBe(false)
  expect(seen.at(-1)).toContain('2031')
  expect(mine.state.todos.find((todo) => todo.id === id)?.deadline).toBe(later)
})

test('a saved text stands against the one that it replaced, not against newer ones', async () => {
  const store = await openRecord()
  const before = await api.fetchRecordDetail(recordId, false)
  expect(await store.saveCard('summary', 'Newer')).toBe(true)
  // One late answer, as from a service that still has the text from before the save. It equals the
  // replaced text, so the saved one goes on being shown.
  vi.mocked(api.fetchRecordDetail).mockResolvedValueOnce(before)
  await store.refresh()
  expect(summaryOf(store)).toBe('Newer')

  // This text is neither the saved one nor the one it replaced, so the page has to take it over.
  expect(await (await openRecord()).saveCard('summary', 'Newest')).toBe(true)
  await store.refresh()
  expect(summaryOf(store)).toBe('Newest')
})

test('a name just given stands against the one that it replaced, not against newer ones', async () => {
  const names = vi.mocked(api.fetchSpeakerNameMap)
  const answer = (name: string) => {
    const data = { speaker_name_map: [{ speaker_id: 0, name }] }
    names.mockResolvedValue({ code: 200, message: '', data })
  }
  answer('Old')
  const store = await openRecord()
  const shown = () => store.state.speakerNames[0]
  await vi.waitFor(() => expect(shown()).toBe('Old'))
  // The name is changed on the page alone; the service goes on answering 'Old'. Selecting the
  // speaker card reads the names again, and because 'Old' is the name that was replaced, 'Mine'
  // stays until 'Newer' comes.
  store.syncSpeakerNames({ 0: 'Mine' })
  await store.selectCard('speaker_summary')
  expect(shown()).toBe('Mine')
  answer('Newer')
  await store.selectCard('speaker_summary')
  await vi.waitFor(() => expect(shown()).toBe('Newer'))
  names.mockReset()
})

test('a record’s page and its card share what either learns', async () => {
  const store = await openRecord()
  // The address of the file is known to the list only. It has to survive when the page hands over
  // a new title.
  const card = { public_id: recordId, ai_title: 'Talk', file_url: 'https://files.test/1.wav' }
  cloudList.value = [mapRemoteRecord(readAudioListItem(card))]
  const data = { title: 'Theirs' }
  await apiRequest({ url: `api/audio-update/${recordId}`, method: 'PUT', data })
  await store.refreshAfterAgentWrite('title')
  expect(cloudList.value).toMatchObject([{ name: 'Theirs', file_url: card.file_url }])
  // The other direction: a change noted for the list reaches the open page. Nothing is sent, so
  // the service still has 'Theirs', which the next steps rely on.
  noteRecordChange(recordId, { title: 'Ours' })
  expect(store.state.detail?.title).toBe('Ours')

  // A write that runs may be newer than what is read meanwhile.
  let end = () => {}
  // Plays a write that runs until end() is called. The page opened meanwhile reads 'Theirs', but
  // the list keeps 'Ours'; once the write is over, the title from the service goes into the list.
  noteWrite(`record:${recordId}`, new Promise<void>((resolve) => (end = resolve)))
  await openRecord()
  expect(cloudList.value).toMatchObject([{ name: 'Ours' }])
  end()
  await vi.waitFor(() => expect(cloudList.value).toMatchObject([{ name: 'Theirs' }]))

  const gone = { code: 404, message: '', data: null }
  // A record that the service no longer knows also leaves the list.
  vi.mocked(api.fetchRecordDetail).mockResolvedValueOnce(gone)
  await store.refresh()
  expect(cloudList.value).toEqual([])
})

test('an editor belongs to the record that it was opened from', async () => {
  const store = await openRecord()
  const first = store.prepareCardEditor('ai_notes')
  const second = store.prepareCardEditor('summary')
  // Preparing a second editor ends the first, whose key then finds nothing.
  expect(getCardEditorSession(first?.key ?? '')).toBeNull()
  const editor = getCardEditorSession(second?.key ?? '')
  expect(editor).toMatchObject({ audioId: recordId, kind: 'summary' })

  // Entering anew ends the visit that the editor came from, even though it is the same record.
  await store.enter(recordId, false)
  // The spies are shared by the whole file, so calls from earlier tests have to be forgotten
  // before none can be expected.
  vi.mocked(api.updateCardContent).mockClear()
  expect(await editor?.save('Too late')).toBe(false)
  expect(api.updateCardContent).not.toHaveBeenCalled()
})

test('what was being written when the app ended is there again, and replaces nothing unasked', async () => {
  const confirmOverwrite = vi.fn<(theirs: string) => Promise<boolean>>(async () => true)
  const open = (store: Store) => getCardEditorSession(store.prepareCardEditor('summary')?.key ?? '')
  const store = await openRecord()
  // Kept as a draft without being saved. The save that follows goes past the editor and leaves the
  // draft alone.
  open(store)?.keep('Half a sen')
  expect(await store.saveCard('summary', 'Meanwhile')).toBe(true)

  // A new store takes the place of the app after its next start. The draft is found for the
  // summary that it was written for, and not for the notes.
  const later = await openRecord({ confirmOverwrite })
  expect(getCardEditorSession(later.prepareCardEditor('ai_notes')?.key ?? '')?.draft).toBeNull()
  const editor = open(later)
  expect(editor).toMatchObject({ content: 'Meanwhile', draft: 'Half a sen' })
  expect(await editor?.save('Half a sentence')).toBe(true)
  // The editor was opened on 'Meanwhile', yet the user is asked, because the draft was begun on an
  // older text and they may not have seen this one.
  expect(confirmOverwrite).toHaveBeenCalledExactlyOnceWith('Meanwhile')
  // Once its text is saved, the draft is gone.
  expect(open(later)?.draft).toBeNull()
})

test('a record is followed until it is ready, and the connection may come and go', async () => {
  const done = await api.fetchRecordDetail(recordId, false)
  // A true answer with nothing but the status changed, so that the rest of the page loads as
  // usual.
  const underWay = { ...done, data: { ...(done.data as object), task_status: 'processing' } }
  // Only timeouts are held back, as the rounds of looking depend on them. Date and the other
  // timers go on as they are.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })
  const loads = vi.mocked(api.fetchRecordDetail)
  loads.mockResolvedValue(underWay)
  let isOnline = true
  const store = await openRecord({ online: () => isOnline })
  loads.mockClear()

  // Without a connection the round passes without a request, but it must not be the last one: five
  // seconds after the connection is back, exactly one load follows.
  isOnline = false
  await vi.advanceTimersByTimeAsync(5000)
  expect(loads).not.toHaveBeenCalled()
  isOnline = true
  await vi.advanceTimersByTimeAsync(5000)
  expect(loads).toHaveBeenCalledTimes(1)

  // Paused, even 20 seconds bring no load, so the count stays at one until the page resumes.
  store.pause()
  await vi.advanceTimersByTimeAsync(20_000)
  expect(loads).toHaveBeenCalledTimes(1)
  store.resume()
  loads.mockResolvedValue(done)
  await vi.advanceTimersByTimeAsync(5000)
  expect(store.state.detail?.taskStatus).not.toBe('processing')
  // The second load found the record ready, which ends the rounds: 20 more seconds add nothing to
  // the two.
  await vi.advanceTimersByTimeAsync(20_000)
  expect(loads).toHaveBeenCalledTimes(2)
  loads.mockReset()
})

test('what the assistant has changed is read after the write that runs', async () => {
  const store = await openRecord()
  // Not awaited on purpose, so that the assistant's change comes while this write is still
  // running.
  const saving = store.saveCard('summary', 'By hand')
  await store.refreshAfterAgentWrite('summary')
  // The call has returned while the save still runs, under the name that saveCard gives it. The
  // reading comes after it, hence the wait for refreshing below.
  expect(store.state.busy).toEqual(['card:summary'])
  await saving
  await vi.waitUntil(() => !store.state.refreshing)

  // Another phone plays the assistant here. No write of this page is running now, so the new text
  // is there as soon as the call returns.
  expect(await (await openRecord()).saveCard('summary', 'By the assistant')).toBe(true)
  await store.refreshAfterAgentWrite('summary')
  expect(summaryOf(store)).toBe('By the assistant')
})

test('two to-dos that are edited at once keep what each user changed', async () => {
  const [mine, theirs] = [await openRecord(), await openRecord()]
  const edit = { title: 'Call', content: 'As it was', deadline: '' }
  expect(await mine.saveTodo('', edit)).toBe(true)
  // Has the other phone know the to-do as it was first written, so that both edits begin from the
  // same text.
  await theirs.refreshTodos()
  const id = mine.state.todos.find(({ title }) => title === 'Call')?.id ?? ''
  expect(await theirs.saveTodo(id, { ...edit, content: 'About the price' })).toBe(true)
  // This edit still carries 'As it was', but that is what the user began with and so is no change
  // of theirs. The title alone is theirs, and 'About the price' survives.
  expect(await mine.saveTodo(id, { ...edit, title: 'Call today' })).toBe(true)
  const saved = { title: 'Call today', description: 'About the price' }
  expect(mine.state.todos.find((todo) => todo.id === id)).toMatchObject(saved)
})

test('who comes back to the page finds the to-dos that others wrote meanwhile', async () => {
  const [mine, theirs] = [await openRecord(), await openRecord()]
  const edit = { title: 'Order the tents', content: '', deadline: '' }
  expect(await theirs.saveTodo('', edit)).toBe(true)
  // Nothing has told this page about the new to-do, so it can only come from the service.
  await mine.catchUpTodos()
  expect(mine.state.todos.map(({ title }) => title)).toContain('Order the tents')
})

test('a to-do that somebody else reworded is not replaced unasked', async () => {
  const confirmOverwrite = vi.fn<(text: string) => Promise<boolean>>()
  const [mine, theirs] = [await openRecord({ confirmOverwrite }), await openRecord()]
  const edit = { title: 'Bake', content: '', deadline: '' }
  expect(await mine.saveTodo('', edit)).toBe(true)
  await theirs.refreshTodos()
  const begun = mine.state.todos.find(({ title }) => title === 'Bake')
  const id = begun?.id ?? ''
  expect(await theirs.saveTodo(id, { ...edit, title: 'Bake bread' })).toBe(true)
  await mine.refreshTodos()
  const titleNow = () => mine.state.todos.find((todo) => todo.id === id)?.title

  const deadline = '2030-01-01 10:00:00'
  // The page already shows 'Bake bread', while the edit still says 'Bake'. Compared with the to-do
  // that the user began with, the title is unchanged, so the date is saved without a question.
  expect(await mine.saveTodo(id, { ...edit, deadline }, begun)).toBe(true)
  expect(titleNow()).toBe('Bake bread')
  expect(confirmOverwrite).not.toHaveBeenCalled()

  // Now both sides have changed the title 'Bake'. A no leaves 'Bake bread' standing, and the yes
  // in the second round replaces it.
  for (const isSure of [false, true]) {
    confirmOverwrite.mockResolvedValue(isSure)
    expect(await mine.saveTodo(id, { ...edit, title: 'Bake a cake' }, begun)).toBe(isSure)
    expect(confirmOverwrite).toHaveBeenLastCalledWith('Bake bread')
    expect(titleNow()).toBe(isSure ? 'Bake a cake' : 'Bake bread')
  }
})

test('the home page doesn’t replace what was written on the page of the record unasked', async () => {
  const confirmOverwrite = vi.fn<(text: string) => Promise<boolean>>(async () => false)
  const context = { scope: 1, loggedIn: true, enabled: true, range: todoPeriodRange('', 'all') }
  const home = createTodoStore({
    context: () => ({ ...context, token: effectiveAuthToken() }),
    online: () => true,
    authorizeWrite: async () => true,
    denied: async () => false,
    syncReminder: () => {},
    reminderUnavailable: () => {},
    confirmOverwrite,
  })
  const store = await openRecord()
  const edit = { title: 'Bring chairs', content: '', deadline: '' }
  expect(await store.saveTodo('', edit)).toBe(true)
  const id = store.state.todos.find(({ title }) => title === edit.title)?.id ?? ''
  // The home page has to read 'Bring chairs' before the record's page changes it, or it would have
  // nothing outdated to save from.
  await home.load(true)
  expect(await store.saveTodo(id, { ...edit, title: 'Bring tables' })).toBe(true)

  const save = () => home.save(id, recordId, { title: 'Bring tents' }, false)
  expect(await save()).toBe('denied')
  expect(confirmOverwrite).toHaveBeenCalledExactlyOnceWith('Bring tables')
  // The callback would still say no, so 'saved' together with a single question shows that the
  // second attempt didn't ask. The user has seen 'Bring tables' by then.
  expect(await save()).toBe('saved')
  await store.refreshTodos()
  expect(store.state.todos.find((todo) => todo.id === id)?.title).toBe('Bring tents')
})

test('a to-do that somebody else deleted goes, and its reminder with it', async () => {
  const syncTodoReminder = vi.fn<SyncTodoReminder>()
  const [mine, theirs] = [await openRecord({ syncTodoReminder }), await openRecord()]
  // Each way gets a to-do of its own, made and deleted again within its round.
  const ways: ((id: string) => Promise<boolean>)[] = [
    mine.deleteTodo,
    mine.toggleTodo,
    (id) => mine.saveTodo(id, { title: 'Other', content: '', deadline: '' }),
  ]
  for (const [at, act] of ways.entries()) {
    expect(await mine.saveTodo('', { title: 'Gone', content: '', deadline: '' })).toBe(true)
    const todo = mine.state.todos.find(({ title }) => title === 'Gone')
    await theirs.refreshTodos()
    expect(await theirs.deleteTodo(todo?.id ?? '')).toBe(true)
    // Deleting what is already gone has reached its goal and counts as done, which is the first
    // way. A tick or an edit has nothing left to change and fails.
    expect(await act(todo?.id ?? '')).toBe(at === 0)
    expect(syncTodoReminder).toHaveBeenLastCalledWith(todo, null)
    expect(mine.state.todos).not.toContainEqual(todo)
  }
})

test('the phone doesn’t remind of a to-do that was deleted just before its page closed', async () => {
  const syncTodoReminder = vi.fn<SyncTodoReminder>()
  const store = await openRecord({ syncTodoReminder })
  expect(await store.saveTodo('', { title: 'Soon gone', content: '', deadline: '' })).toBe(true)
  const todo = store.state.todos.find(({ title }) => title === 'Soon gone')
  // Closes the page at the moment the request goes out. The replacement holds for one call, so the
  // call inside it is the real one and the to-do is really deleted.
  vi.mocked(api.deleteRecordTodo).mockImplementationOnce((id) => {
    store.invalidate()
    return api.deleteRecordTodo(id)
  })
  await store.deleteTodo(todo?.id ?? '')
  expect(syncTodoReminder).toHaveBeenLastCalledWith(todo, null)
})

test('a reminder moves to the new date of a to-do although its page closed meanwhile', async () => {
  const syncTodoReminder = vi.fn<SyncTodoReminder>()
  const store = await openRecord({ syncTodoReminder })
  const edit = { title: 'Call', content: '', deadline: '2030-01-01 10:00:00' }
  expect(await store.saveTodo('', edit)).toBe(true)
  const todo = store.state.todos.find(({ title }) => title === 'Call')
  const deadline = '2030-01-02 10:00:00'
  vi.mocked(api.saveRecordTodo).mockImplementationOnce((...change) => {
    store.invalidate()
    return api.saveRecordTodo(...change)
  })
  // The page is closed before the answer comes. The reminder still has to be told of the old and
  // the new to-do, or the phone would go on reminding on the first date.
  await store.saveTodo(todo?.id ?? '', { ...edit, deadline })
  expect(syncTodoReminder).toHaveBeenLastCalledWith(todo, { ...todo, deadline }, undefined)
})

const noAnswer: ApiResponse = { code: -1, message: '', data: null }

test('a change of a to-do whose answer got lost has been made, once', async () => {
  const notify = vi.fn<(text: string) => void>()
  const store = await openRecord({ notify })
  const edit = { title: 'Only once', content: '', deadline: '' }
  const found = () => store.state.todos.filter(({ title }) => title === edit.title)
  // The request arrives and only its answer is lost. The store has to look for the to-do before it
  // reports anything; sending it again would leave two in the list.
  loseAnswer('POST', 'api/todos')
  expect(await store.saveTodo('', edit)).toBe(true)
  expect(found()).toHaveLength(1)
  const id = found()[0]?.id ?? ''

  loseAnswer('PUT', `api/todos/${id}`)
  expect(await store.toggleTodo(id)).toBe(true)
  expect(found()).toMatchObject([{ done: true }])
  // The tick from before must outlast this edit, which changes the content alone.
  loseAnswer('PUT', `api/todos/${id}`)
  expect(await store.saveTodo(id, { ...edit, content: 'Really' })).toBe(true)
  expect(found()).toMatchObject([{ description: 'Really', done: true }])
  loseAnswer('DELETE', `api/todos/${id}`)
  expect(await store.deleteTodo(id)).toBe(true)
  expect(found()).toEqual([])
  expect(notify).not.toHaveBeenCalled()

  // Nothing arrived, and nobody can tell.
  vi.mocked(api.saveRecordTodo).mockResolvedValueOnce(noAnswer)
  // The look that follows the lost save gets no answer either, so the store can't tell what
  // happened and says so.
  vi.mocked(api.fetchRecordTodos).mockResolvedValueOnce(noAnswer)
  expect(await store.saveTodo('', edit)).toBe(false)
  expect(notify).toHaveBeenCalledExactlyOnceWith(translate('menu.unclear'))
  // The save before was never sent, so this one makes the only to-do of that title.
  expect(await store.saveTodo('', edit)).toBe(true)
  expect(found()).toHaveLength(1)
})

test('to-dos that are ticked one right after the other all count, also when the page closes', async () => {
  const syncTodoReminder = vi.fn<SyncTodoReminder>()
  const store = await openRecord({ syncTodoReminder })
  const titles = ['Sweep', 'Wash', 'Dry']
  for (const title of titles) await store.saveTodo('', { title, content: '', deadline: '' })
  const ids = titles.map((title) => store.state.todos.find((one) => one.title === title)?.id ?? '')
  // All three start without waiting for each other, and the page closes before their answers are
  // in.
  const ticks = ids.map(store.toggleTodo)
  store.invalidate()
  expect(await Promise.all(ticks)).toEqual([true, true, true])
  // Three saves and three ticks make six, so closing the page has cost none of them.
  expect(syncTodoReminder).toHaveBeenCalledTimes(6)
  // Entering again reads the list from the service, which shows that the ticks have arrived there
  // and were not just shown.
  await store.enter(recordId, false)
  await vi.waitFor(() => {
    const done = store.state.todos.filter((todo) => todo.done).map(({ title }) => title)
    expect(done).toEqual(expect.arrayContaining(titles))
  })
})

test('a tick shows at once, a second tap takes it back, and one that was refused goes', async () => {
  const store = await openRecord()
  await store.saveTodo('', { title: 'Iron', content: '', deadline: '' })
  const id = store.state.todos.find(({ title }) => title === 'Iron')?.id ?? ''
  // What the user sees: a tick under way lies over the stored to-do. Without one, nothing is
  // spread over it and the stored value counts.
  const isDone = () =>
    ({ ...store.state.todos.find((one) => one.id === id), ...store.state.todoTicks.get(id) }).done
  const taps = [store.toggleTodo(id)]
  // Looked at before anything is awaited, since the tick has to show before the service answers.
  expect(isDone()).toBe(true)
  taps.push(store.toggleTodo(id))
  expect(isDone()).toBe(false)
  expect(await Promise.all(taps)).toEqual([true, true])
  // With both answers in, no tick may be left over to hide the stored to-do.
  expect([isDone(), store.state.todoTicks.size]).toEqual([false, 0])

  vi.mocked(api.setRecordTodoStatus).mockResolvedValueOnce({ code: 400, message: '', data: null })
  const refused = store.toggleTodo(id)
  expect(isDone()).toBe(true)
  expect(await refused).toBe(false)
  expect(isDone()).toBe(false)
})

test('of a long list, all to-dos are copied, and none is left out when somebody deletes others', async () => {
  const store = await openRecord()
  // Earlier tests have left to-dos on this record, so the lengths below are counted from here.
  const before = store.state.todos.length
  const titles = Array.from({ length: 110 }, (_, index) => `Thing ${index}`)
  await Promise.all(titles.map((title) => api.saveRecordTodo(recordId, '', { title })))
  await store.refreshTodos()
  expect(store.state.todosHasMore).toBe(true)
  expect(await store.allTodos()).toHaveLength(before + 110)

  // These are whole to-dos in spite of the name, limited to the ones made here, since the list
  // holds others too.
  const ids = (await store.allTodos())?.filter(({ title }) => titles.includes(title)) ?? []
  const [deleted, rest] = [ids.slice(0, 5), ids.slice(5)]
  await Promise.all(deleted.map(({ id }) => api.deleteRecordTodo(id)))
  // Five to-dos from the page's list are gone, so the rest has moved up by five places. Going on
  // where the first load ended would skip five; before + 105 shows that none is missing.
  await store.refreshTodos(true)
  expect(store.state.todos).toHaveLength(before + 105)
  await Promise.all(rest.map(({ id }) => api.deleteRecordTodo(id)))
})

test('a load that a tick overtakes does not take it back', async () => {
  const store = await openRecord()
  await store.saveTodo('', { title: 'Iron', content: '', deadline: '' })
  const todo = () => store.state.todos.find(({ title }) => title === 'Iron')
  // Read before the tick and handed over after it, so it still has the to-do as open.
  const old = await api.fetchRecordTodos(recordId, false, 1)
  let answer: (reply: ApiResponse) => void = () => {}
  vi.mocked(api.fetchRecordTodos).mockReturnValueOnce(new Promise((done) => (answer = done)))
  const load = store.refreshTodos()
  expect(await store.toggleTodo(todo()?.id ?? '')).toBe(true)
  answer(old)
  await load
  expect(todo()?.done).toBe(true)
})

test('a failed record is processed again once, and a card is deleted, although no answer came', async () => {
  const notify = vi.fn<(text: string) => void>()
  const store = await openRecord({ notify })
  const detail = await api.fetchRecordDetail(recordId, false)
  const change = (changes: object) => ({ ...detail, data: { ...Object(detail.data), ...changes } })
  const loads = vi.mocked(api.fetchRecordDetail)
  loads.mockResolvedValue(change({ task_status: 'failed', retry: 0 }))
  await store.refresh()
  // The request has arrived although its answer is lost: from now on the record reads as
  // processing with one retry, which is all the store has to go by.
  vi.mocked(api.retryRecordTranscript).mockImplementationOnce(async () => {
    loads.mockResolvedValue(change({ task_status: 'processing', retry: 1 }))
    return noAnswer
  })
  expect(await store.retry()).toBe(true)

  const card = { public_id: 'crd_1', kind: 'user', title: 'Mine', content: 'Text', status: 'done' }
  loads.mockResolvedValue(change({ cards: [card] }))
  await store.refresh()
  // From here the record comes without the card. Not finding 'crd_1' in it is how deleteCard
  // learns that the deletion has been made.
  vi.mocked(api.deleteUserCard).mockImplementationOnce(async () => {
    loads.mockResolvedValue(detail)
    return noAnswer
  })
  expect(await store.deleteCard('user:crd_1')).toBe(true)
  expect(notify).not.toHaveBeenCalled()
  store.invalidate()
  loads.mockReset()
})

test('an answer to suggestions that may have got lost is only repeated as it was', async () => {
  const notify = vi.fn<(text: string) => void>()
  const store = await openRecord({ notify })
  // More than one is needed, because the second attempt below leaves out the first suggestion and
  // must still have something to send.
  await vi.waitUntil(() => store.state.todoSuggestions.length > 1)
  const ids = store.state.todoSuggestions.map(({ id }) => id)
  const accept = vi.mocked(api.acceptTodoSuggestionBatch)
  accept.mockResolvedValueOnce({ code: -1, message: '', data: null })
  expect(await store.resolveTodoSuggestions(ids, true)).toBe(0)
  expect(store.state.todoSuggestionRetry).toBe(true)
  // While the first answer is open, a different choice isn't sent: it might contradict one that
  // has arrived. The two calls counted below are the first and its repetition.
  expect(await store.resolveTodoSuggestions(ids.slice(1), true)).toBe(0)
  expect(notify).not.toHaveBeenCalled()

  await store.retryTodoSuggestion()
  expect(accept.mock.calls[1]).toEqual(accept.mock.calls[0])
  expect(accept).toHaveBeenCalledTimes(2)
  expect(store.state).toMatchObject({ todoSuggestionRetry: false, todoSuggestions: [] })
  // An accepted suggestion becomes a to-do under the same id.
  expect(store.state.todos.map(({ id }) => id)).toEqual(expect.arrayContaining(ids))
})

test('a card that is still loading says so to who comes back to it', async () => {
  const store = await openRecord()
  const { state } = store
  let answer: (reply: ApiResponse) => void = () => {}
  // Keeps this one load waiting until the test answers it, while the user goes to the notes and
  // comes back.
  vi.mocked(api.fetchCardContent).mockReturnValueOnce(new Promise((done) => (answer = done)))
  const loading = store.selectCard('speaker_summary', true)
  await store.selectCard('ai_notes')
  // Coming back finds the load still running, so it starts no second one and just shows the
  // loading sign again. The single answer then ends it.
  void store.selectCard('speaker_summary')
  expect(state.cardLoading).toBe('speaker_summary')
  answer({ code: 200, message: '', data: { content: 'Read' } })
  await loading
  expect(state.cardLoading).toBe('')
})
