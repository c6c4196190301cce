/*
 * Plays through deletions and renames of a recording whose upload is still open or has ended
 * without a clear answer. The handlers in `ways` stand in for the answers to single requests, and
 * calling `reach` lets a request get through to the service first. Each test brings a recording
 * into such a state, changes it on the phone, and then compares what the service holds with what
 * the phone shows. Once `ways` is cleared, checkLocalUpload starts the pass in which a remembered
 * change is applied.
 */
import { expect, test, vi } from 'vitest'
import { fileExists } from '@/platform/files/files'
import { sleep } from '@/platform/sleep'
import { checkLocalUpload, LocalListStore, successorOf, uploadLocalRecordById } from '../listStore'
import { cloudList, initUserList } from '../userListStore'
import {
  asked,
  atService,
  become,
  becomes,
  isGone,
  noAnswer,
  recorded,
  send,
  startEmpty,
  staysUnclear,
  submissions,
  toasts,
  ways,
} from './testing/uploads'

// With `spy` the real modules keep running while their calls can be watched or answered
// differently.
vi.mock('@/common/request', { spy: true })
vi.mock('@/common/toast', { spy: true })
vi.mock('@/platform/http/upload', { spy: true })
vi.mock('@/platform/plugins/ts-networkInfo', { spy: true })

startEmpty()

/** The service has made a record of it, and the phone doesn't know. */
async function takenUnheard() {
  ways.set('api/upload-v2', async (reach) => {
    await reach()
    return noAnswer
  })
  // The list stays silent as well, or the phone could find the new record there and settle the
  // upload.
  ways.set('api/audio-list', async () => noAnswer)
  const record = await recorded()
  await send(record)
  await staysUnclear(record)
  ways.clear()
  return record
}

test('a record that is deleted during its upload ends in silence', async () => {
  let release = () => {}
  const held = new Promise<void>((resolve) => (release = resolve))
  // `reach` is not called, so the service never gets this recording.
  ways.set('api/upload-v2', async () => {
    await held
    return noAnswer
  })
  const record = await recorded()
  await send(record)
  // The deletion has to fall into the open request, not before it.
  await expect.poll(submissions).toHaveLength(1)
  await uploadLocalRecordById(record.id, 'delete')
  release()
  await expect.poll(() => fileExists(record.file_path)).toBe(false)
  // The failed request must neither bring the record back nor show a message about it.
  expect([LocalListStore.list, toasts()]).toEqual([[], []])
})

test('a recording that is deleted or renamed while the service takes it is so there, too', async () => {
  let release = () => {}
  ways.set('api/upload-v2', async (reach) => {
    // The service has its record before the phone hears anything, so the deletion on the phone has
    // to be repeated there.
    await reach()
    await new Promise<void>((resolve) => (release = resolve))
    return noAnswer
  })
  const inFlight = await recorded()
  await send(inFlight)
  await expect.poll(() => atService(inFlight)).toHaveLength(1)
  await uploadLocalRecordById(inFlight.id, 'delete')
  release()
  await expect.poll(() => atService(inFlight)).toEqual([])

  // Without a look at the list, only the next start finds them.
  ways.set('api/upload-v2', async (reach) => {
    await reach()
    return noAnswer
  })
  ways.set('api/audio-list', async () => noAnswer)
  const [unwanted, misnamed, kept] = [await recorded(), await recorded(), await recorded()]
  for (const record of [unwanted, misnamed, kept]) {
    await send(record)
    await staysUnclear(record)
  }
  await uploadLocalRecordById(unwanted.id, 'delete')
  // Copied before the rename, so that the service is asked by the values the recording was sent
  // with.
  const before = { ...misnamed }
  await uploadLocalRecordById(misnamed.id, 'rename', 'Budget')
  ways.clear()
  checkLocalUpload('launch')
  await isGone(kept)
  await expect.poll(() => atService(unwanted)).toEqual([])
  await expect.poll(async () => (await atService(before))[0]?.ai_title).toBe('Budget')
  // The untouched recording shows that the pass changes only those with a remembered change.
  expect(await atService(kept)).toHaveLength(1)
  expect(successorOf(kept.id)).toBe((await atService(kept))[0]?.public_id)
})

test('the name that a recording is sent with is not undone by an earlier one', async () => {
  let release = () => {}
  ways.set('api/upload-v2', async () => {
    await new Promise<void>((resolve) => (release = resolve))
    // A clear refusal, unlike no answer: the recording goes back to waiting and will be sent
    // again.
    return { code: 403, message: 'Not now', data: null }
  })
  const record = await recorded()
  await send(record)
  await expect.poll(submissions).toHaveLength(1)
  await uploadLocalRecordById(record.id, 'rename', 'Early')
  release()
  await becomes(record, 'waiting')
  // The status is no longer create_pending, and there noteLateChange forgets the remembered
  // "Early" rather than adding a change; the next upload carries "Late" itself.
  await uploadLocalRecordById(record.id, 'rename', 'Late')
  ways.clear()
  checkLocalUpload('check')
  await isGone(record)
  checkLocalUpload('check')
  // That something does not happen can't be polled for, so a late request gets time to show up.
  await sleep(1500)
  expect(asked.filter(({ url }) => url.startsWith('api/audio-update'))).toEqual([])
})

test('who sees a record beside the phone’s copy deletes only the copy', async () => {
  const record = await takenUnheard()
  await initUserList()
  // The condition of this case: the user has the service's record in view next to the local one,
  // so deleting the copy says nothing about the other.
  expect(cloudList.value.map(({ name }) => name)).toContain(record.name)
  await uploadLocalRecordById(record.id, 'delete')
  checkLocalUpload('launch')
  await sleep(1500)
  expect(await atService(record)).toHaveLength(1)
})

test('whoever deletes somebody else’s copy on this phone deletes nothing in their account', async () => {
  const record = await takenUnheard()
  // noteLateChange compares the account in the record's creation_scope with the one signed in, and
  // remembers nothing when they differ.
  await become('13800000010')
  await uploadLocalRecordById(record.id, 'delete')
  // Changes are applied only in the space they belong to, so a deletion remembered by mistake
  // would not show under the other account.
  await become('13800000004')
  checkLocalUpload('launch')
  await sleep(1500)
  expect(await atService(record)).toHaveLength(1)
})
