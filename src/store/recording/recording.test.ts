/*
 * Drives whole recordings through the store's own functions and checks the local records, the
 * requests, the toasts and the open pages. The mocked modules are spies that run as usual until a
 * test overrides a call. Pages, permissions and the signed-in account are set up once for all
 * tests, while recording, local records and answers are reset before each. Recorder and service
 * answer in their own time, so most results are polled for.
 */
import { beforeEach, expect, onTestFinished, test, vi } from 'vitest'
import { watch } from 'vue'
import { hostFor } from '@/common/hosts'
import { setAppLocale } from '@/common/i18n'
import { jsonString } from '@/common/json'
import { apiRequest, type ApiRequestOptions, type ApiResponse } from '@/common/request'
import { reopenTeam } from '@/common/team/teamEntry'
import { createTeam } from '@/common/team/teamSpaces'
import { showAppToast } from '@/common/toast'
import { fileSize, readFile } from '@/platform/files/files'
import { mediaDuration } from '@/platform/media/soundTrack'
import { openPage, openPages } from '@/platform/pages/pages'
import { pressBack } from '@/platform/pages/pressBack'
import { openPermissions } from '@/platform/permissions'
import { isConnected } from '@/platform/plugins/ts-networkInfo'
import { RecordManager } from '@/platform/plugins/ts-record'
import { pageOf, startPages } from '@/testing/pages'
import { signIn } from '@/testing/signIn'
import { fetchAudioLanguages } from '../appStore'
import { deleteLocalRecords, LocalListStore } from '../listStore'
import { userInfo } from '../userInfo'
import { getUserInfo, resetUser } from '../userStore'
import {
  beginWorkspaceBoot,
  replaceTeamToken,
  storedUserToken,
  workspaceBoot,
  writeLoginToken,
} from '../workspaceSession'
import { pauseLiveRecording, resumeLiveRecording } from './pauseAndResume'
import { isPauseResumeBusy } from './pauseResumeGuard'
import { cleanupRecording, completelyEnd, stopRecordingNow } from './recordingEnd'
import { recordingToken, sendLeaseHeartbeat } from './recordingSession'
import { initRecording } from './recordingStart'
import {
  interruptionCause,
  isSocketUp,
  liveSentences,
  partialSentence,
  recorderManager,
  recordId,
  recordingEnding,
  recordingInterrupted,
  recordingStatus,
  recordName,
  recordTime,
  sessionId,
  setRecordTime,
  wsManager,
} from './recordingState'

// With spy the modules keep their behaviour, and their calls can be counted or overridden one at a
// time.
vi.mock('@/common/request', { spy: true })
vi.mock('@/common/toast', { spy: true })
vi.mock('@/platform/plugins/ts-networkInfo', { spy: true })

/**
 * The request without the spy. The mock below passes calls on to it, where calling the spied one
 * would call itself without end. Tests also use it for requests that must not appear in the list
 * of those asked.
 */
const { apiRequest: ask, whenTeamTokenHasEnded } =
  await vi.importActual<typeof import('@/common/request')>('@/common/request')
whenTeamTokenHasEnded(reopenTeam)

/** The first recorder of a busy machine takes its time. */
const start = { timeout: 60_000 }
// Has to leave room for a slow first start, which alone may take 60 seconds, and for the polls
// after it.
vi.setConfig({ testTimeout: 180_000 })

/**
 * The tests look at routes only, so the pages need no content.
 */
const blank = { render: () => null }
await startPages([
  pageOf('/pages/index/index', blank, { isEntry: true }),
  pageOf('/pages/recording/index', blank),
  pageOf('/pages/keywords/index', blank),
])
await openPermissions()
await signIn()
await getUserInfo()
await fetchAudioLanguages()
// Needs the user id, so the account must have been fetched before. The status is then set by hand,
// as if the workspace had been entered.
beginWorkspaceBoot(userInfo.user_id)
workspaceBoot.status = 'ready'

// Toasts are compared with their English texts below.
setAppLocale('en-US')

const sessions = 'api/recording-sessions'

/** How the service answers a start of a session; by default as it does. */
let answerSession: (() => Promise<ApiResponse>) | undefined
const asked: ApiRequestOptions[] = []

beforeEach(async () => {
  answerSession = undefined
  asked.length = 0
  vi.mocked(showAppToast).mockClear()
  vi.mocked(isConnected).mockReturnValue(true)
  vi.mocked(apiRequest).mockImplementation((call) => {
    asked.push(call)
    // Only the exact address of a start can be answered by a test. Stops, heartbeats and the
    // sessions of a team have other addresses and go through.
    return call.url === sessions && answerSession ? answerSession() : ask(call)
  })
  // The test before may have left while its recording was still ending; the flag must not reach
  // the next one.
  recordingEnding.value = false
  cleanupRecording('cancel_delete')
  const ids = LocalListStore.list.map(({ id }) => id)
  if (ids.length) await deleteLocalRecords(ids)
})

async function record(seconds: number) {
  await initRecording()
  await expect.poll(() => recordingStatus.value, start).toBe('recording')
  await expect.poll(() => recordTime.value).toBeGreaterThanOrEqual(seconds)
}

/** Without the net that catches a recorder which never says "stop". */
function stopByRecorderAlone() {
  // Swallows the next timer: its callback never runs. The count below shows that the stop sets
  // exactly one timer at once, so it was the net that was caught. The spy is taken off right away,
  // because polling needs timers too.
  const net = vi.spyOn(window, 'setTimeout').mockReturnValueOnce(0 as never)
  stopRecordingNow()
  expect(net).toHaveBeenCalledOnce()
  net.mockRestore()
}

/** What the service had been asked for when the sound was safe. */
function askedBeforeSaved() {
  let urls: string[] | undefined
  const stop = watch(
    () => LocalListStore.list[0]?.status,
    (status) => {
      // The first 'waiting' fixes the list. With the sync flush it is copied at the very moment of
      // the change, before a later request can get into it.
      if (status === 'waiting') urls ??= asked.map(({ url }) => url)
    },
    { flush: 'sync' },
  )
  onTestFinished(stop)
  return () => urls
}

/**
 * Words count as soon as they are partial; a finished sentence does as well.
 */
const heard = () => partialSentence.value?.text || liveSentences.value[0]?.text
const routes = () => openPages().map(({ route }) => route)

test('what is said is one record with its sound, length and words, and without the pause', async () => {
  await openPage('/pages/recording/index')
  await record(1)
  recordName.value = 'Interview'
  await expect.poll(heard).toBeTruthy()
  pauseLiveRecording()
  // The second call finds the guard held and must change nothing.
  pauseLiveRecording()
  await expect.poll(() => recordingStatus.value).toBe('paused')
  const atPause = recordTime.value
  // A resume while the guard is still held would be skipped, so the status 'paused' alone is not
  // enough.
  await expect.poll(isPauseResumeBusy).toBe(false)
  resumeLiveRecording()
  await expect.poll(() => recordTime.value).toBeGreaterThanOrEqual(atPause + 2)

  const askedBefore = askedBeforeSaved()
  stopByRecorderAlone()
  await expect.poll(askedBefore).toBeTruthy()
  // The sound is stored before the session is told to stop. The stop itself is looked for further
  // down, once the status is idle.
  expect(askedBefore()).not.toContainEqual(expect.stringMatching(/\/stop$/))
  const [item] = LocalListStore.list
  const sound = await mediaDuration(await readFile(item?.origin_path ?? ''))
  // The length comes from the stored file and is rounded down: 4.7 seconds of sound give 4. A
  // pause that had been counted would make it longer than the sound.
  expect(item).toMatchObject({ duration: Math.floor(sound), file_path: '', lang: 'en' })
  await expect.poll(() => recordingStatus.value).toBe('idle')
  expect(LocalListStore.list).toHaveLength(1)
  expect(fileSize(item?.transcription_file_path ?? '')).toBeGreaterThan(0)
  expect(asked).toContainEqual(expect.objectContaining({ url: expect.stringMatching(/\/stop$/) }))

  // The user looks at something else: the recording page goes only when they come back to it.
  await openPage('/pages/keywords/index')
  completelyEnd()
  // The entry page, the recording page and the keywords page on top are all still there. One step
  // back then removes two of them.
  expect(routes()).toHaveLength(3)
  pressBack()
  await expect.poll(routes).toEqual(['pages/index/index'])
})

test('without the network there is a record, and a session as soon as it is back', async () => {
  vi.mocked(isConnected).mockReturnValue(false)
  await record(1)
  expect(sessionId.value).toBe('')
  // The record exists without a session; its empty id is filled in once the network is back.
  expect(LocalListStore.list[0]?.recording_session_id).toBe('')
  vi.mocked(isConnected).mockReturnValue(true)
  await expect.poll(heard).toBeTruthy()
  expect(LocalListStore.list[0]?.recording_session_id).toBe(sessionId.value)
  vi.mocked(isConnected).mockReturnValue(false)
  stopRecordingNow()
  // Nobody has the recording page open.
  await expect.poll(() => recordingEnding.value).toBe(true)
  // Both values are polled in turn: asking for false alone could succeed before the end has even
  // begun.
  await expect.poll(() => recordingEnding.value).toBe(false)
  expect(LocalListStore.list).toMatchObject([{ status: 'waiting' }])
})

test('who never signed in reads nothing of a login, and has words once there is one', async () => {
  const login = storedUserToken()
  resetUser()
  await record(2)
  // The login comes back in the middle of the recording, which has to get its words without a new
  // start.
  writeLoginToken(login)
  await getUserInfo()
  onTestFinished(() => void (workspaceBoot.status = 'ready'))
  await expect.poll(heard).toBeTruthy()
  const told = vi.mocked(showAppToast).mock.calls.map(([{ title }]) => title)
  // All titles are joined, so one toast about signing in is enough to fail, whenever it came.
  expect(told.join()).not.toMatch(/sign/i)
})

test('who begins before their team is entered has words all the same', async () => {
  // Puts the boot back to where the team is still being entered, although the setup had declared
  // it ready.
  Object.assign(workspaceBoot, { mode: 'restore', status: 'loading' })
  onTestFinished(() => void (workspaceBoot.status = 'ready'))
  await record(1)
  await expect.poll(heard).toBeTruthy()
})

test('nobody waits longer than a second for the session, which is asked for with the same key', async () => {
  // This answer never comes, so the recording can only start if it stops waiting. The override is
  // lifted afterwards for the next attempt.
  answerSession = () => new Promise(() => {})
  await record(1)
  answerSession = undefined
  await expect.poll(() => sessionId.value).toBeTruthy()
  const keys = asked.filter(({ url }) => url === sessions).map(({ header }) => header)
  expect(keys).toHaveLength(2)
  // The headers are compared whole, so a new key for the second attempt would show.
  expect(keys[0]).toEqual(keys[1])
})

test.for([
  ['throws', () => { throw new Error('dead') }], // prettier-ignore
  ['never says that it has stopped', () => {}],
] as const)('a recorder that %s loses nothing', async ([, stop]) => {
  await record(1)
  // Only the next stop is replaced. In both cases no stop event follows from it, and the record
  // still has to reach 'waiting'.
  vi.spyOn(RecordManager.prototype, 'stopRecording').mockImplementationOnce(stop)
  stopRecordingNow()
  await expect.poll(() => LocalListStore.list[0]?.status).toBe('waiting')
  expect(LocalListStore.list[0]?.duration).toBeGreaterThan(0)
  await expect.poll(() => recordingStatus.value).toBe('idle')
})

test('a recorder that can not go on leaves its record behind and begins another one at 0', async () => {
  await record(2)
  await expect.poll(heard).toBeTruthy()
  const before = recordId.value
  pauseLiveRecording()
  await expect.poll(() => recordingStatus.value).toBe('paused')
  await expect.poll(isPauseResumeBusy).toBe(false)
  // The recorder ignores this one resume, so the status is still 'paused' when it is checked a
  // second later, and a new record is begun.
  vi.spyOn(RecordManager.prototype, 'resumeRecording').mockImplementationOnce(() => {})
  resumeLiveRecording()
  await expect.poll(() => LocalListStore.list.length).toBe(2)
  await expect.poll(() => recordId.value).not.toBe(before)
  // The newest record comes first in the list.
  const [next, first] = LocalListStore.list
  // The upload queue may have taken it already.
  expect(first?.status).toMatch(/waiting|transformation|upload/)
  expect(first).toMatchObject({ id: before, duration: expect.any(Number) })
  expect(fileSize(first?.transcription_file_path ?? '')).toBeGreaterThan(0)
  expect(next).toMatchObject({ id: recordId.value, status: 'recording', duration: 0 })
  expect(next?.recording_session_id).not.toBe(first?.recording_session_id)
  const heardSince = recorderManager.value?.getRecordedDuration() ?? 0
  // The clock counts seconds and the recorder milliseconds: with 1500 ms heard, the time may be
  // 1.5 at most. The 2 seconds of the first record would be too much.
  expect(recordTime.value).toBeLessThanOrEqual(heardSince / 1000)
})

test('a start that is cancelled gives back its session', async () => {
  let answer: (answer: ApiResponse) => void = () => {}
  answerSession = () => new Promise((resolve) => (answer = resolve))
  const starting = initRecording()
  // The cancel must come after the request has gone out and before its answer; otherwise there
  // would be no session to give back.
  await expect.poll(() => asked.some(({ url }) => url === sessions)).toBe(true)
  cleanupRecording('cancel_delete')
  // The answer arrives for a start that nobody wants any more. Its id has to turn up in the
  // address of the stop.
  answer({ code: 200, message: '', data: { session_id: 's1' } })
  await starting
  await expect.poll(() => asked.at(-1)?.url).toBe(`${sessions}/s1/stop`)
  expect(recorderManager.value).toBeNull()
  expect(LocalListStore.list).toEqual([])
})

test('a session that is refused in the middle is mentioned once', async () => {
  vi.mocked(isConnected).mockReturnValue(false)
  await record(1)
  answerSession = async () => ({ code: 403, message: 'no more recordings', data: null })
  vi.mocked(isConnected).mockReturnValue(true)
  const refusals = () => asked.filter(({ url }) => url === sessions).length
  await expect.poll(refusals).toBe(2)
  // Two requests were refused, yet just one toast may carry the message, and the sound goes on.
  const told = vi
    .mocked(showAppToast)
    .mock.calls.filter(([{ title }]) => title.startsWith('no more'))
  expect(told).toHaveLength(1)
  expect(recordingStatus.value).toBe('recording')
})

test('a microphone that was muted all the time leaves nothing for the upload', async () => {
  // Every track says that it is muted, so the recording is interrupted from the beginning and gets
  // no sound.
  const muted = vi.spyOn(MediaStreamTrack.prototype, 'muted', 'get').mockReturnValue(true)
  onTestFinished(() => muted.mockRestore())
  await initRecording()
  await expect.poll(() => recordingInterrupted.value, start).toBe(true)
  stopRecordingNow()
  // Without sound the record ends as 'failed', not as 'waiting', which is what the upload queue
  // takes.
  await expect.poll(() => LocalListStore.list[0]?.status).toBe('failed')
})

test('a lost microphone holds the recording until there is one again', async () => {
  const opened = vi.spyOn(navigator.mediaDevices, 'getUserMedia')
  await record(1)
  // The spy has kept the promise that getUserMedia returned; awaiting it gives the very stream
  // that is being recorded.
  const stream: MediaStream = await opened.mock.results.at(-1)?.value
  // Only the next attempt to open a microphone fails. That keeps the interruption long enough to
  // be seen, and a later attempt succeeds.
  opened.mockRejectedValueOnce(new DOMException('none', 'NotFoundError'))
  stream.getAudioTracks()[0]?.dispatchEvent(new Event('ended'))
  await expect.poll(() => recordingInterrupted.value).toBe(true)
  expect([recordingStatus.value, interruptionCause.value]).toEqual(['paused', 'microphone lost'])
  await expect.poll(() => recordingStatus.value).toBe('recording')
  const before = recordTime.value
  await expect.poll(() => recordTime.value).toBeGreaterThan(before)
  expect(LocalListStore.list).toHaveLength(1)
  opened.mockRestore()
})

test.for([
  ['its longest time is over', 'Max recording time reached. Stopped'],
  ['device_unavailable', 'Recording stopped. Saved\nMicrophone access required'],
  ['error', 'Recording stopped. Saved'],
] as const)(
  'a recording ends by itself, and tells why once it is saved: %s',
  async ([end, reason]) => {
    // Set before the start, because the listener is bound then; the test later calls it with an
    // event as the recorder would.
    const bound = vi.spyOn(RecordManager.prototype, 'onRecordingEvent')
    onTestFinished(() => bound.mockRestore())
    await record(1)
    // 300 minutes are 18000 seconds; the clock is moved there instead of waiting.
    if (end === 'its longest time is over') setRecordTime(300 * 60)
    else bound.mock.lastCall?.[0](end)
    const told = () => vi.mocked(showAppToast).mock.calls.map(([{ title }]) => title)
    await expect.poll(() => recordingEnding.value).toBe(true)
    // While the recording is still ending the reason must not be shown yet. Once it is, the end is
    // over and the record has its length.
    expect(told()).not.toContain(reason)
    await expect.poll(told).toContain(reason)
    expect(recordingEnding.value).toBe(false)
    expect(LocalListStore.list[0]?.duration).toBeGreaterThan(0)
  },
)

test('in a team, an account records on one phone at a time', async () => {
  await createTeam('Team', '')
  const url = `api/team/recording-sessions`
  const header = { uvid: 'tablet', 'Idempotency-Key': 'other' }
  // Another device takes the team's session first. This goes past the spy, as do the request that
  // ends it and the heartbeat's service side.
  const { data } = await ask({ url, method: 'POST', header })
  await openPage('/pages/recording/index')
  await initRecording()
  expect(recorderManager.value).toBeNull()
  await expect.poll(routes).toEqual(['pages/index/index'])
  const title = 'This account is recording on another device. End that recording first.'
  expect(showAppToast).toHaveBeenCalledWith({ title, duration: 5000 })

  await ask({ url: `${url}/${jsonString(data, 'session_id')}/stop`, method: 'POST' })
  await record(1)
  await expect.poll(heard).toBeTruthy()
  // A team renews its token in the middle of long recordings.
  const token = recordingToken()
  expect(await reopenTeam()).toBe(true)
  expect(recordingToken()).not.toBe(token)
  expect(await sendLeaseHeartbeat()).toBe(true)
  // One that has ended keeps no words away until the next heartbeat.
  replaceTeamToken('ended', '')
  const { value: before } = wsManager
  // Has the speech service drop its connections. The address is that of the socket with the scheme
  // changed: ws becomes http, and wss becomes https.
  await fetch(`${hostFor('asr').replace(/^ws/, 'http')}/trouble`, { method: 'POST', body: 'drop' })
  // The old manager might still call itself connected for a moment, so a different one is
  // required.
  const isBack = () => wsManager.value !== before && wsManager.value?.isConnected()
  await expect.poll(isBack).toBe(true)

  // The team has removed the member: the words end, the sound goes on.
  const refusal = { code: 403, message: '', data: null }
  // Two refusals in a row, used up in order before the usual answers return: the heartbeat gets
  // the first, the next request the second.
  vi.mocked(apiRequest).mockResolvedValueOnce(refusal).mockResolvedValueOnce(refusal)
  expect(await sendLeaseHeartbeat()).toBe(false)
  const told = () => vi.mocked(showAppToast).mock.lastCall?.[0].title
  await expect.poll(told).toContain('no longer in this team')
  // The function itself is handed over, not its result, so that expect can catch what it throws.
  expect(recordingToken).toThrow('unavailable')
  expect(isSocketUp()).toBe(false)
  const atRemoval = recordTime.value
  await expect.poll(() => recordTime.value).toBeGreaterThan(atRemoval)
  expect(recordingStatus.value).toBe('recording')

  // So does a team that has ended.
  vi.mocked(apiRequest).mockResolvedValueOnce({ ...refusal, code: 401 })
  expect(await sendLeaseHeartbeat()).toBe(false)
  // The last toast is still the one about the removed member at first, so the new text is polled
  // for.
  await expect.poll(told).toContain('has ended its connection')
})
