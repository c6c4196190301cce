/*
 * Checks how a recording left behind by a kill or crash is found and closed. Two tests go the
 * whole way: they write sound files and records, plant the marks, call `recoverStaleRecording` as
 * at app launch and poll the list until the records have settled. The table at the end asks only
 * `decideStaleRecovery`, setting one state per case and comparing its answer. All of them share
 * the storage marks and the recording state, which are therefore reset before each test.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import { openFiles, readFile, writeFile } from '@/platform/files/files'
import { mediaDuration } from '@/platform/media/soundTrack'
import { RecordManager } from '@/platform/plugins/ts-record'
import { mendSoundFile } from '@/platform/recorder/soundFile'
import { wavHeader } from '@/platform/recorder/wav'
import { readStorage, writeStorage } from '@/platform/storage'
import { createLocalRecord, findLocalRecord, LocalListStore } from '../listStore'
import { rememberRecorderScope } from '../localRecords/recorderScope'
import { decideStaleRecovery, recoverStaleRecording } from './recordingRecovery'
import { isJsSessionReady, recordingStatus, startInProgress } from './recordingState'

// Spied on, the module keeps its real behaviour, so files are really mended except where a test
// makes one call fail.
vi.mock('@/platform/recorder/soundFile', { spy: true })

const marks = {
  session: 'recorder:session',
  crash: 'app:recording_abnormal_exit',
}

beforeEach(() => {
  vi.restoreAllMocks()
  recordingStatus.value = 'idle'
  isJsSessionReady.value = startInProgress.value = false
  for (const key of Object.values(marks)) writeStorage(key, '')
})

test('after a kill, all sound has its record and its duration; a record without sound has failed', async () => {
  const path = '/user/recordings/1000.wav'
  // 2.5 × 32,000 = 80,000 bytes of samples, which count as 2.5 seconds; the record keeps whole
  // seconds, so 2 is expected below.
  const sound = new Blob([wavHeader(), new Uint8Array(2.5 * 32_000)])
  await writeFile(path, sound)
  // This one was killed before it had a record.
  const latePath = '/user/recordings/2000.wav'
  await writeFile(latePath, sound)
  await openFiles()
  const left = { status: 'recording', source: 'recording' } as const
  const killed = await createLocalRecord({ ...left, name: 'killed', origin_path: path })
  const silent = await createLocalRecord({ ...left, name: 'silent' })
  const soundless = '/user/recordings/3000.wav'
  await writeFile(soundless, new Blob([wavHeader()]))
  const short = await createLocalRecord({ ...left, name: 'short', origin_path: soundless })
  const creation_scope = JSON.stringify({ account: 'u1', teamId: '', server: '' })
  rememberRecorderScope(creation_scope)
  writeStorage(marks.session, latePath)
  writeStorage(marks.crash, 'crash')

  recoverStaleRecording('app_onLaunch')
  // Recovery doesn't wait for the records to be closed, so their results have to be polled.
  await expect.poll(() => findLocalRecord(killed.id)?.duration).toBe(2)
  expect(findLocalRecord(killed.id)?.status).not.toBe('recording')
  // Filtering, not finding, also proves that the file got exactly one record. Its time comes from
  // the file name, its scope from the one remembered above.
  const late = LocalListStore.list.filter(({ origin_path }) => origin_path === latePath)
  expect(late).toMatchObject([{ source: 'recording', time: '2000', creation_scope }])
  await expect.poll(() => late[0]?.duration).toBe(2)
  for (const { id } of [silent, short]) {
    await expect.poll(() => findLocalRecord(id)?.status).toBe('failed')
  }
  expect(await mediaDuration(await readFile(path))).toBe(2.5)
  expect(Object.values(marks).map(readStorage)).toEqual(['', ''])
})

test('a killed recording whose file can’t be completed goes out with its duration', async () => {
  vi.mocked(mendSoundFile).mockRejectedValueOnce(new Error('the recorder did not load'))
  const origin_path = '/user/recordings/4000.wav'
  await writeFile(origin_path, new Blob([wavHeader(), new Uint8Array(2.5 * 32_000)]))
  const left = { status: 'recording', source: 'recording', name: 'unfinished' } as const
  const { id } = await createLocalRecord({ ...left, origin_path })
  // No mark is set here: the launch source alone is enough to have open records closed.
  recoverStaleRecording('app_onLaunch')
  await expect.poll(() => findLocalRecord(id)?.status).not.toBe('recording')
  expect(findLocalRecord(id)?.duration).toBe(2)
})

interface Case {
  isNative?: boolean
  isReady?: boolean
  status?: 'recording' | 'paused' | 'stopped'
  isStarting?: boolean
  marked?: (keyof typeof marks)[]
  reason: string
}

// The first matching check decides, so combinations matter: a crash mark alone is only cleared,
// but together with a session mark it leads to recovery.
test.each<Case>([
  { reason: 'no_stale_signal' },
  { status: 'stopped', marked: ['crash'], reason: 'session_ending_skip' },
  { isNative: true, isStarting: true, reason: 'session_starting_skip' },
  {
    isNative: true,
    isReady: true,
    status: 'paused',
    marked: ['crash'],
    reason: 'healthy_session_skip',
  },
  { isReady: true, reason: 'stale_js_session_after_silent_stop' },
  { marked: ['session', 'crash'], reason: 'abnormal_js:crash' },
  { marked: ['crash'], reason: 'abnormal_mark_only_clear' },
  { status: 'recording', reason: 'frontend_active_native_stopped' },
  { isNative: true, reason: 'native_active_js_not_ready' },
  { marked: ['session'], reason: 'persisted_active_js_not_ready' },
])('$reason', ({ isNative = false, isReady, status, isStarting, marked = [], reason }) => {
  vi.spyOn(RecordManager, 'isNativeRecordingActive').mockReturnValue(isNative)
  recordingStatus.value = status ?? 'idle'
  isJsSessionReady.value = isReady ?? false
  startInProgress.value = isStarting ?? false
  for (const mark of marked) writeStorage(marks[mark], 'crash')
  // The expectation is read from the reason's wording: `healthy_session_skip` gives false,
  // `stale_js_session_after_silent_stop` true. A new reason that doesn't recover must match this
  // pattern.
  const shouldRecover = !/skip|only_clear|no_stale/.test(reason)
  expect(decideStaleRecovery('app_onShow')).toEqual({ shouldRecover, reason })
})
