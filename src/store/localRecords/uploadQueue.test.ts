/*
 * Drives phone records through the whole upload path, from the first look of the queue to the
 * hand-over to the service, and checks what happens when answers are lost, refused or late. A test
 * makes records with `recorded`, may replace the answer of an endpoint through `ways`, and starts
 * the work with `send`, `checkLocalUpload` or `uploadLocalRecordById`. Much of that work goes on
 * in the background, so results are mostly polled: a record is gone, or its status has settled.
 * Counts of submissions, uploads and toasts then show that nothing was done or said twice.
 */
import { expect, test, vi } from 'vitest'
import { page } from 'vitest/browser'
import { openLogin } from '@/common/account/loginHost'
import { setAppLocale } from '@/common/i18n'
import { apiRequest } from '@/common/request'
import { createTeam } from '@/common/team/teamSpaces'
import { fileExists, userDataDir, writeFile } from '@/platform/files/files'
import { upload } from '@/platform/http/upload'
import { isConnected } from '@/platform/plugins/ts-networkInfo'
import { audioLanguages } from '../appStore'
import { keepDraftText, newInSpace, readDraftText } from '../drafts'
import {
  checkLocalUpload,
  mayBeSentAgain,
  submittedCleanupVersion,
  successorOf,
  updateRecord,
  uploadLocalRecordById,
  uploadProgressMap,
} from '../listStore'
import { imagePathOf } from '../recording/recordingImages'
import { cloudList } from '../userListStore'
import { noteRefusal, storedUserToken, workspaceBoot } from '../workspaceSession'
import {
  atService,
  becomes,
  isGone,
  noAnswer,
  recorded,
  send,
  startEmpty,
  staysUnclear,
  submissions,
  toasts,
  uploads,
  ways,
} from './testing/uploads'
import { isIdle } from './uploadQueue'
import { confirmSubmissions } from './uploadSubmission'

// With `spy: true` the real modules keep running while their calls are recorded, so a test
// replaces just the functions it needs to.
vi.mock('@/common/account/loginHost', { spy: true })
vi.mock('@/common/request', { spy: true })
vi.mock('@/common/toast', { spy: true })
vi.mock('@/platform/http/upload', { spy: true })
vi.mock('@/platform/plugins/ts-networkInfo', { spy: true })

startEmpty()

/**
 * `time_point` is also the number that `imagePathOf` takes, so a test has to write the picture's
 * file under the same one.
 */
const pictureAt = (time_point: number) => ({ oss_key: '', time_point })

test('what is recorded or imported becomes one record of the service, with its sound', async () => {
  // The counter is module state that other tests raise too, hence the comparison with its value at
  // the start.
  const before = submittedCleanupVersion.value
  const talks = await Promise.all([1, 2, 3].map(() => recorded({ status: 'waiting' })))
  // What nobody has ended yet may still get more sound.
  const open = await recorded({ status: 'recording' })
  // Whoever looks again does not send them twice.
  checkLocalUpload('check')
  // The two scans start 300 ms and 1000 ms later. The second passes over a record that is in
  // `uploadingRecordIds` or already `create_pending`, and `settleInterrupted` leaves `recording`
  // as it is.
  checkLocalUpload('launch')
  for (const record of talks) {
    await isGone(record)
    const [item, ...others] = await atService(record)
    expect(others).toEqual([])
    expect((await fetch(item?.file_url ?? '')).headers.get('content-length')).toBe('32044')
    expect(fileExists(record.file_path)).toBe(false)
  }
  // The counter grows once per call of `removeHandedOver`, not per record: three records handed
  // over one by one add 3, while three found together by one look would add 1.
  expect(submittedCleanupVersion.value).toBe(before + 3)
  expect(open.status).toBe('recording')
  await expect.poll(() => uploadProgressMap.size).toBe(0)
})

test('a comment and a question that were begun while recording are in the record’s fields for them', async () => {
  const talk = await recorded()
  keepDraftText(['recording comment', String(talk.id)], 'Ask for the slides')
  keepDraftText(['recording question', String(talk.id)], 'Who was late?')
  keepDraftText(['recording question', String(talk.id), 'files'], '[]')
  await send(talk)
  await isGone(talk)
  // `successorOf` answers "" while the record is still on the phone, so this waits for a real id.
  // `removeHandedOver` notes the successor and moves the drafts before it deletes the record.
  const record = await vi.waitUntil(() => successorOf(talk.id))
  const question = newInSpace('question', record)
  const places = [['comment', record], question, [...question, 'files']]
  expect(places.map(readDraftText)).toEqual(['Ask for the slides', 'Who was late?', '[]'])
})

test('a recording that a kill left raw goes out as sound that plays', async () => {
  const record = await recorded()
  // With just `origin_path` left, `sendRecord` has to go through `convertRecordAudio` before it
  // can upload anything.
  await updateRecord(record.id, { origin_path: record.file_path, file_path: '' })
  await send(record)
  await isGone(record)
  expect(await atService(record)).toHaveLength(1)
})

test('an answer that is lost makes no second record', async () => {
  ways.set('api/upload-v2', async (reach) => {
    // The request gets through and the service makes its record, but the phone hears nothing.
    // `confirmSubmissions` then has no id to look for and recognises the record by the key of its
    // file.
    await reach()
    return noAnswer
  })
  const record = await recorded()
  await send(record)
  await isGone(record)
  expect(await atService(record)).toHaveLength(1)
  expect(cloudList.value.map(({ name }) => name)).toContain(record.name)

  // Nor when the list can't be read at once.
  ways.set('api/audio-list', async () => noAnswer)
  const later = await recorded()
  await send(later)
  await expect.poll(toasts).toEqual([expect.stringContaining('unconfirmed')])
  expect(later.status).toBe('create_pending')
  // However long that lasts, nobody reads that it has failed.
  await updateRecord(later.id, { submitted_at: Date.now() - 60_000 })
  // Age alone is not enough. 60 000 ms does reach `requestPatience`, but a record gets into
  // `missing` only after a look that could read the list to its end.
  expect(mayBeSentAgain(later)).toBe(false)
  ways.delete('api/audio-list')
  checkLocalUpload('launch')
  await isGone(later)
  expect(await atService(later)).toHaveLength(1)
  // One request for each of the two records: the later look found the second without asking again.
  expect(submissions()).toHaveLength(2)
})

// Three answers that settle nothing: none at all, a 502, and a 200 that names no record. Each must
// leave the record `create_pending`, since the service may have made it.
test.each([noAnswer, { ...noAnswer, code: 502 }, { ...noAnswer, code: 200, data: {} }])(
  'a request that may have been lost is sent again when the user asks: %o',
  async (answer) => {
    // `reach` is not called, so the service gets no request and no look can find the record.
    ways.set('api/upload-v2', async () => answer)
    const record = await recorded()
    await send(record)
    await becomes(record, 'create_pending')
    await expect.poll(toasts).toHaveLength(1)

    ways.clear()
    // This comes too early: the request is younger than a minute, so the user is told that its
    // outcome is uncertain and nothing is sent.
    await uploadLocalRecordById(record.id, 'retry')
    expect(submissions()).toHaveLength(1)
    expect(toasts()).toHaveLength(2)

    // Moving the time back by a minute stands for waiting. The look that precedes the retry then
    // finds the request overdue and notes the record as missing, which allows a second one.
    await updateRecord(record.id, { submitted_at: Date.now() - 60_000 })
    await uploadLocalRecordById(record.id, 'retry')
    await isGone(record)
    expect(await atService(record)).toHaveLength(1)
    // The key of the uploaded file is kept, so only the request is repeated, not the upload.
    expect(uploads()).toHaveLength(1)
  },
)

test.each(['personal', 'team'])(
  'a record that somebody has deleted at the service is sent again when its user asks: %s space',
  async (space) => {
    if (space === 'team') await createTeam('Crew', '')
    // An empty list counts as read to its end, as 0 rows are fewer than a page of 100. The record
    // is made and its id is known, yet the hand-over can't find it.
    ways.set('api/audio-list', async () => ({ code: 200, message: '', data: { list: [] } }))
    const record = await recorded()
    await send(record)
    await staysUnclear(record)
    const { public_id = '' } = record
    const look = async () => {
      await updateRecord(record.id, { submitted_at: Date.now() - 60_000 })
      await confirmSubmissions()
    }
    // Pages of a list that changes may pass it over.
    await look()
    // `findDeletedRecords` asks for the record itself and drops the id only on a 404. While the id
    // stands, the record can't be sent again, however long the list leaves it out.
    expect([record.public_id, mayBeSentAgain(record)]).toEqual([public_id, false])

    await apiRequest({ url: `api/audio-delete/${public_id}`, method: 'DELETE' })
    ways.clear()
    await look()
    expect(mayBeSentAgain(record)).toBe(true)
    await uploadLocalRecordById(record.id, 'retry')
    await isGone(record)
    expect(await atService(record)).toHaveLength(1)
    expect(toasts()).toEqual([])
  },
)

test('a refused record waits with what is uploaded, and goes on with the next look', async () => {
  ways.set('api/upload-v2', async () => ({ code: 403, message: 'Not now', data: null }))
  const record = await recorded()
  await send(record)
  await expect.poll(toasts).toEqual(['Not now'])
  // A first request that is refused falls back to `waiting`, which the next scan takes up. A
  // repeated one would stay `create_pending`.
  expect(record.status).toBe('waiting')
  // Who knows why hears it again only after a try of their own.
  checkLocalUpload('check')
  await expect.poll(submissions).toHaveLength(2)
  // The request is counted before its answer has been dealt with. Without this wait a wrong toast
  // could come after the check, and the next try would be dropped because the record is still in
  // `uploadingRecordIds`.
  await expect.poll(() => isIdle(record)).toBe(true)
  expect(toasts()).toHaveLength(1)
  await uploadLocalRecordById(record.id, 'sync')
  expect(toasts()).toHaveLength(2)
  ways.clear()
  checkLocalUpload('check')
  await isGone(record)
  // Four requests have gone out by now, all for the same uploaded file.
  expect(uploads()).toHaveLength(1)
})

test('files that the service has lost are uploaded again, pictures too', async () => {
  const attach = [{ oss_key: 'app/attach/lost.jpg', time_point: 1000 }]
  const record = await recorded({ file_path_oss_key: 'app/original/lost.wav', attach })
  // The picture must still be on the phone, for once the keys are dropped it has to be uploaded
  // from there.
  await writeFile(imagePathOf(1000, record.id), 'picture')
  await send(record)
  await expect.poll(() => record.file_path_oss_key).toBe('')
  await expect.poll(() => record.status).toBe('waiting')
  await uploadLocalRecordById(record.id, 'sync')
  await isGone(record)
  const [item] = await atService(record)
  expect(item?.attachments.map(({ time_point }) => time_point)).toEqual([1000])
})

test('a file without sound is not sent again', async () => {
  const data = { error: '文件中不包含音频流' }
  ways.set('api/upload-v2', async () => ({ code: 400, message: 'No sound', data }))
  const record = await recorded()
  await send(record)
  // `failed` is final: `isSendable` passes over it and `handleUpload` returns at once, even when
  // the user asks.
  await becomes(record, 'failed')
  await uploadLocalRecordById(record.id, 'retry')
  checkLocalUpload('launch')
  await expect.poll(toasts).toEqual(['No sound'])
  expect(submissions()).toHaveLength(1)
})

test('a recording session that has ended holds no recording back', async () => {
  const data = { error_code: 'RECORDING_SESSION_NOT_FOUND' }
  ways.set('api/upload-v2', async (reach) => {
    // The request is already counted when its answer is made, so the first one gets the 404 and
    // the second goes through. Both belong to a single `send`.
    return submissions().length === 1 ? { code: 404, message: '', data } : reach()
  })
  const record = await recorded({ recording_session_id: 's1' })
  await send(record)
  await isGone(record)
  expect(submissions().map(({ data: body }) => body)).toEqual([
    expect.objectContaining({ recording_session_id: 's1' }),
    expect.objectContaining({ recording_session_id: undefined }),
  ])
})

test('without network or login a record waits without a word', async () => {
  const record = await recorded()
  vi.mocked(isConnected).mockReturnValue(false)
  await updateRecord(record.id, { status: 'waiting' })
  await uploadLocalRecordById(record.id, 'retry')
  expect(toasts()).toEqual(['Check network'])
  // `runAlone` returns before it touches the record, so the status stays `waiting` instead of
  // turning into `error`.
  expect([record.status, uploads()]).toEqual(['waiting', []])
})

test('what is recorded before the team is entered goes nowhere else', async () => {
  workspaceBoot.status = 'postponed'
  const record = await recorded({ status: 'waiting' })
  await uploadLocalRecordById(record.id, 'sync')
  expect([record.status, uploads()]).toEqual(['waiting', []])
  workspaceBoot.status = 'ready'
  await uploadLocalRecordById(record.id, 'sync')
  await isGone(record)
})

test('what was recorded before the phone knew a language goes out in that of the app', async () => {
  setAppLocale('ja-JP')
  audioLanguages.value = []
  // Only a recording gets its language from `findLanguage`; for any other source it returns at
  // once. The order here is that of the bodies expected below.
  for (const source of ['recording', 'upload'] as const) {
    const record = await recorded({ source })
    await send(record)
    await isGone(record)
  }
  expect(submissions().map(({ data }) => data)).toEqual([
    expect.objectContaining({ lang: 'ja' }),
    // Files come from anywhere.
    expect.objectContaining({ lang: 'zh,en' }),
  ])
})

test.each(['ended', 'holds'])(
  'once the service has refused the login, a try of the user finds out whether it %s',
  async (outcome) => {
    vi.mocked(openLogin).mockClear().mockReturnValue()
    const record = await recorded({ status: 'error' })
    // The refusal only puts the login in doubt. Whether it has ended is settled by `api/userinfo`
    // when the user tries.
    noteRefusal(401, `Bearer ${storedUserToken()}`)
    if (outcome === 'ended') {
      ways.set('api/userinfo', async () => ({ code: 401, message: '', data: null }))
    }
    await uploadLocalRecordById(record.id, 'retry')
    expect(vi.mocked(openLogin).mock.calls).toHaveLength(outcome === 'ended' ? 1 : 0)
    expect(uploads()).toHaveLength(outcome === 'ended' ? 0 : 1)
  },
)

test('a try of the user that is the first to find their login ended asks them to sign in', async () => {
  vi.mocked(openLogin).mockClear().mockReturnValue()
  const record = await recorded({ status: 'error' })
  const token = storedUserToken()
  ways.set('api/tos/post-form-data', async () => {
    // Here the doubt arises in the middle of the try, so it is the failure handling of `runAlone`
    // that asks whether the login has ended.
    noteRefusal(401, `Bearer ${token}`)
    return { code: 401, message: '', data: null }
  })
  ways.set('api/userinfo', async () => ({ code: 401, message: '', data: null }))
  await uploadLocalRecordById(record.id, 'retry')
  expect(openLogin).toHaveBeenCalledOnce()
  // The general message about a failed upload must not come on top: `runAlone` passes the failure
  // on as already known when the login is over.
  expect(toasts()).toEqual(['Your login session has expired. Please log in again.'])
})

test('a start takes up what the last one left in the middle', async () => {
  const cut = await recorded({ network_platform: 'youtube', file_path: '' })
  // Only the second file is named by a record, through its `origin_path`; the first belongs to
  // nobody.
  const [forgotten, known] = ['a', 'b'].map((name) => `${userDataDir}/_files/media/${name}.mp4`)
  await Promise.all([forgotten, known].map((path) => writeFile(path ?? '', 'film')))
  const record = await recorded({ status: 'recording', origin_path: known })
  // `upload` with nothing at work on it is what a killed app leaves behind. The scan at launch
  // turns it into `waiting` and sends it in the same run.
  await updateRecord(record.id, { status: 'upload' })
  checkLocalUpload('launch')
  // This can be checked at once, because forgotten media are dropped within the call itself, ahead
  // of the timer for the scan.
  expect([forgotten, known].map((path) => fileExists(path ?? ''))).toEqual([false, true])
  await isGone(record)
  await becomes(cut, 'error')
  await uploadLocalRecordById(cut.id, 'retry', '', true)
  expect(toasts()).toEqual(['Link expired, paste again'])
})

test('pictures go along, and one that can’t be sent holds the recording back', async () => {
  const record = await recorded({ attach: [1000, 2000].map(pictureAt) })
  const pictures = [1000, 2000].map((time) => imagePathOf(time, record.id))
  for (const path of pictures) await writeFile(path, 'picture')
  let isBroken = true
  ways.set('api/tos/post-form-data', async (reach) => (isBroken ? noAnswer : reach()))
  await send(record)
  await becomes(record, 'error')
  // `handleUpload` throws before it submits unless all files are up, so the service gets no record
  // that lacks its pictures.
  expect(submissions()).toEqual([])
  isBroken = false
  await uploadLocalRecordById(record.id, 'retry')
  const [item] = await atService(record)
  expect(item?.attachments.map(({ time_point }) => time_point)).toEqual([1000, 2000])
  expect(pictures.map(fileExists)).toEqual([false, false])
})

test('a picture that the storage never takes is left out once the user agrees', async () => {
  const { upload: post } =
    await vi.importActual<typeof import('@/platform/http/upload')>('@/platform/http/upload')
  let statusCode = 413
  vi.mocked(upload).mockImplementation(async (wanted) => {
    if (!wanted.path.includes('/attach/')) return post(wanted)
    return { answered: true, statusCode, data: '' }
  })
  const withPicture = async (more: object = {}) => {
    const record = await recorded({ attach: [{ ...pictureAt(1000), ...more }] })
    await writeFile(imagePathOf(1000, record.id), 'picture')
    return record
  }

  const large = await withPicture()
  await send(large)
  await page.getByRole('button', { name: 'Not now' }).click()
  await becomes(large, 'error')
  expect(submissions()).toEqual([])
  // Not awaited yet, because the retry waits for the answer to the dialog that the next line
  // clicks.
  const retry = uploadLocalRecordById(large.id, 'retry')
  await page.getByRole('button', { name: 'Upload without' }).click()
  await retry
  await isGone(large)
  expect((await atService(large)).map(({ attachments }) => attachments)).toEqual([[]])
  expect(fileExists(imagePathOf(1000, large.id))).toBe(false)

  // The storage may only have a bad day.
  statusCode = 400
  const unread = await withPicture()
  await send(unread)
  await becomes(unread, 'error')
  // The same 400 leads to the question only for a picture that was refused in an earlier start
  // too. The one before just ends in `error`, to be tried again.
  const again = await withPicture({ refused_in: 'an earlier start' })
  await send(again)
  await page.getByRole('button', { name: 'Upload without' }).click()
  await isGone(again)
  expect(unread.status).toBe('error')
  vi.mocked(upload).mockImplementation(post)
})
