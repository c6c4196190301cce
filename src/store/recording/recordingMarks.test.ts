/*
 * Checks how comments are written into a recording: when they are added, changed or refused, and
 * what then stands in the stored record. Each test starts with a fresh local record and the
 * workspace of user 7.
 */
import { beforeEach, expect, test } from 'vitest'
import { setAppLocale } from '@/common/i18n'
import { createLocalRecord, findLocalRecord } from '../listStore'
import { userInfo } from '../userInfo'
import { markLocalId, saveRecordingMarks, upsertRecordingMark } from './recordingMarks'
import { recordingWorkspace, resetRecordingSession } from './recordingSession'
import { liveMarks, recordId, recordTime } from './recordingState'

// The fallback name "Me" expected below is the English one.
setAppLocale('en-US')

beforeEach(async () => {
  Object.assign(userInfo, { user_id: '7', nickname: 'Ada', avatar: 'ada.png' })
  resetRecordingSession()
  // Asked for while user 7 is signed in; the last test then changes the user under this workspace.
  recordingWorkspace()
  liveMarks.value = []
  recordId.value = (await createLocalRecord({ name: 'Talk', status: 'recording' })).id
})

/**
 * Looks the record up anew on each call, so the checks see what was saved and not just the live
 * list.
 */
const stored = () => findLocalRecord(recordId.value)?.marks

test('a comment belongs to the moment and to who wrote it, also once it is changed', async () => {
  // The clock counts seconds and marks count milliseconds, so 65 is stored as 65,000.
  recordTime.value = 65
  expect(await upsertRecordingMark('  Ask Ben ')).toBe(true)
  const author = { nickname: 'Ada', avatar: 'ada.png' }
  expect(stored()).toMatchObject([{ ...author, mark_time: 65_000, content: 'Ask Ben' }])
  const [before] = liveMarks.value
  // Neither the later time nor the emptied nickname may reach the changed comment. Only the new
  // one after it takes them up.
  recordTime.value = 90
  userInfo.nickname = ''
  await upsertRecordingMark('Ask Leon', before?.local_id)
  expect(stored()).toEqual([{ ...before, content: 'Ask Leon' }])
  await upsertRecordingMark('Me again')
  expect(liveMarks.value[1]?.nickname).toBe('Me')
})

test('nothing is added without words, without a record or to a comment that is gone', async () => {
  expect(await upsertRecordingMark(' \n')).toBe(false)
  // An id that matches no comment must not turn the change into a new comment.
  expect(await upsertRecordingMark('Late', 'gone')).toBe(false)
  recordId.value = 0
  expect(await upsertRecordingMark('Early')).toBe(false)
  expect(liveMarks.value).toEqual([])
})

test('a comment without an id gets one for good', async () => {
  liveMarks.value = [{ mark_time: 0, content: 'Old' }]
  const [old] = liveMarks.value
  // The id handed out here has to be the one that is saved, or later changes wouldn't find the
  // comment.
  const id = old && markLocalId(old)
  expect(id).toMatch(/^legacy-comment:\d+$/)
  await saveRecordingMarks(liveMarks.value)
  expect(stored()).toEqual([{ mark_time: 0, content: 'Old', local_id: id }])
})

test('nobody else writes into the recording', async () => {
  userInfo.user_id = '8'
  // A changed user is an error that rejects, unlike the refusals above, which resolve to false.
  await expect(upsertRecordingMark('Mine')).rejects.toMatchObject({ kind: 'stale' })
  expect(stored()).toEqual([])
})
