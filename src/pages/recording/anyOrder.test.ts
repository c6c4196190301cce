/*
 * Plays 40 repeatable random orders of taps against the recording store and the page life cycle.
 * Each seed decides the acts, the replies, the waits and how slow the phone is. Meanwhile the fake
 * recorder notes each sound that began, `reply` notes what was discarded and `give` notes titles
 * and pictures. At the end these notes are compared with `LocalListStore`, and the mismatches are
 * gathered in `faults`.
 */
import { beforeAll, expect, test, vi } from 'vitest'
import { defineComponent, h, watch } from 'vue'
import { openRecordingPage } from '@/common/records/recordingEntry'
import { copyFile, writeFile } from '@/platform/files/files'
import { closePages, isTopPage, openPages } from '@/platform/pages/pages'
import { hidePages, showPages } from '@/platform/pages/stack'
import { openPermissions } from '@/platform/permissions'
import { isConnected } from '@/platform/plugins/ts-networkInfo'
import { writeStorage } from '@/platform/storage'
import { showDialog } from '@/platform/surfaces/dialog'
import { checkLocalUpload, LocalListStore } from '@/store/listStore'
import { pauseLiveRecording, resumeLiveRecording } from '@/store/recording/pauseAndResume'
import { stopRecordingNow } from '@/store/recording/recordingEnd'
import { updateRecordingRecord } from '@/store/recording/recordingRecord'
import {
  currentRecording,
  recordingEnding,
  recordingStatus,
  type Recording,
} from '@/store/recording/recordingState'
import { pageOf, startPages } from '@/testing/pages'
import { askToDiscardRecording } from './discardRecording'
import { useRecordingPageLifecycle } from './hooks/useRecordingPageLifecycle'
import { addPictures } from './recordingPictures'

// People tap in any order, also while the phone is busy: the real engine and pages, over a recorder
// whose time flies.

const phone = vi.hoisted(() => ({ sounds: [] as string[], isMicrophoneBusy: false, delay: 0 }))

vi.mock('@/platform/plugins/ts-networkInfo', { spy: true })
vi.mock('@/platform/surfaces/dialog', { spy: true })
vi.mock('@/store/localRecords/uploadQueue', { spy: true })
// The factory runs while the imports load, which works because `startFakeRecording` is a hoisted
// function declaration; a `const` would not be initialised yet.
vi.mock('@/platform/recorder/recording', () => ({ startRecording: startFakeRecording }))

type Start = typeof import('@/platform/recorder/recording').startRecording

function startFakeRecording(events: Parameters<Start>[0]): ReturnType<Start> {
  const path = `/user/recordings/${Date.now()}.wav`
  const later = (run: () => void) => setTimeout(run, phone.delay)
  let state: 'starting' | 'recording' | 'paused' | 'ended' = 'starting'
  let beganAt = 0
  later(() => {
    // A recording that was ended or paused before the delay passed never begins: no sound is noted
    // and no event is sent.
    if (state !== 'starting') return
    state = phone.isMicrophoneBusy ? 'ended' : 'recording'
    beganAt = Date.now()
    if (state === 'ended') return events.failed('microphone in use')
    phone.sounds.push(path)
    events.started()
  })
  return {
    path,
    pause: () => void (state = 'paused'),
    resume: () => void (state = 'recording'),
    isCapturing: () => state === 'recording',
    duration: () => Date.now() - beganAt,
    end() {
      state = 'ended'
      // Ending takes the phone's delay too, so other taps can fall in between.
      return new Promise((resolve) => later(resolve))
    },
  }
}

/**
 * Stands for the recording page with nothing but its life cycle; the microphone and permission
 * callbacks do nothing.
 */
const Recorder = defineComponent(() => {
  const openOverview = () => true
  useRecordingPageLifecycle({ askForMicrophone() {}, closePermissionDialog() {}, openOverview })
  return () => h('p')
})

/** The open question, if there is one. */
let answer: ((answer: 'confirm' | 'cancel') => void) | undefined
let discarded: (string | undefined)[] = []
let faults: string[] = []

beforeAll(async () => {
  await openPermissions()
  await startPages([
    pageOf('/pages/index/index', { render: () => h('p') }, { isEntry: true }),
    pageOf('/pages/recording/index', Recorder),
  ])
  await writeFile('/cache/picture.jpg', 'picture')
  // Nothing but the recordings asks questions.
  writeStorage('storageMayBeCleared', true)
  // What is recorded stays on the phone.
  vi.mocked(isConnected).mockReturnValue(false)
  vi.mocked(checkLocalUpload).mockImplementation(() => {})
  // Keeps the resolver in `answer`, so an open question waits until `reply` or the end of the test
  // settles it. `close` does nothing here, so leaving the page does not close the question.
  vi.mocked(showDialog).mockImplementation(() => {
    const closed = new Promise<'confirm' | 'cancel'>((resolve) => (answer = resolve))
    void closed.then(() => (answer = undefined))
    return { closed, close() {} }
  })
  // Comes after the awaited set-up, which still runs on real time. Promises are not faked.
  vi.useFakeTimers({
    toFake: ['setTimeout', 'clearTimeout', 'setInterval', 'clearInterval', 'Date'],
  })

  // Lives across all seeds, so page ids must not repeat between them either. The watcher is
  // synchronous in order to see the page stack at the very moment a recording starts to run.
  const pages = new Set<number | undefined>()
  watch(
    () => currentRecording.value.stage === 'running',
    (isRunning) => {
      if (!isRunning) return
      const page = openPages().find(({ route }) => route === 'pages/recording/index')
      if (!page) faults.push('a recording began without its page')
      if (pages.has(page?.id)) faults.push('a page began a second recording')
      pages.add(page?.id)
    },
    { flush: 'sync' },
  )
})

const onPage = (act: () => void) => () => isTopPage('pages/recording/index') && act()

/** What the user has given to each recording. */
const given = new Map<Recording, { title: string; pictures: number }>()

/**
 * Keyed by the recording object, whose `recordId` is read only at the end. An empty title keeps
 * the earlier one and pictures add up: "Title 0" followed by two pictures gives that title and 2.
 */
function give(title: string, pictures: number) {
  const recording = currentRecording.value
  const before = given.get(recording)
  given.set(recording, {
    title: title || (before?.title ?? ''),
    pictures: (before?.pictures ?? 0) + pictures,
  })
  return recording
}

const acts: Record<string, () => unknown> = {
  // Offline, three may wait on the phone.
  record: () => LocalListStore.list.length < 3 && openRecordingPage(),
  back: () => closePages(),
  done: onPage(stopRecordingNow),
  cancel: onPage(() => void askToDiscardRecording()),
  pause: onPage(pauseLiveRecording),
  resume: onPage(resumeLiveRecording),
  picture: onPage(() => {
    if (currentRecording.value.stage !== 'running') return
    // Noted at the tap, though the picture arrives only after the delay, when another recording
    // may already be the current one.
    give('', 1)
    const chosen = `/cache/${crypto.randomUUID()}.jpg`
    copyFile('/cache/picture.jpg', chosen)
    void addPictures(new Promise((resolve) => setTimeout(() => resolve([chosen]), phone.delay)))
  }),
  title: onPage(() => {
    const name = `Title ${given.size}`
    const recording = give(name, 0)
    recording.recordName = name
    void updateRecordingRecord({ name }, recording)
  }),
  'look at another app': () => {
    hidePages()
    showPages()
  },
  'call somebody': () => (phone.isMicrophoneBusy = !phone.isMicrophoneBusy),
}

const wait = (duration: number) => vi.advanceTimersByTimeAsync(duration)

function reply(end: 'confirm' | 'cancel') {
  const { recordId } = currentRecording.value
  // Looked up before the answer is given, because a confirmed discard removes the record from the
  // list.
  const record = LocalListStore.list.find(({ id }) => id === recordId)
  if (end === 'confirm') discarded.push(record?.origin_path)
  answer?.(end)
}

/** The same for the same seed. */
function randomFrom(seed: number) {
  let state = seed
  return <T>(list: readonly T[]): T => {
    // The product stays below 2^53, so it is exact. Seed 1 gives 48271, which picks index 1 of
    // three, so that run has a delay of 400. A seed of 0 would stay 0 for good, hence the seeds
    // start at 1.
    state = (state * 48271) % 2147483647
    return list[state % list.length] as T
  }
}

test.each(Array.from({ length: 40 }, (_, at) => at + 1))(
  'order %i loses nothing, and records nothing by itself',
  async (seed) => {
    const pick = randomFrom(seed)
    const told: string[] = []
    const act = async (name: string) => {
      told.push(name)
      // While a question is open, the tap answers it instead of doing the named act, though `told`
      // still lists that name.
      await (answer ? reply(pick(['confirm', 'cancel'])) : acts[name]?.())
      await wait(pick([0, 10, 200, 1200]))
    }
    Object.assign(phone, { sounds: [], isMicrophoneBusy: false, delay: pick([5, 400, 3000]) })
    LocalListStore.list = []
    given.clear()
    discarded = []
    faults = []

    await act('record')
    // `record` and `done` stand in the list twice and so come up more often than the other acts.
    for (let step = 0; step < 12; step++) await act(pick(['record', 'done', ...Object.keys(acts)]))
    // Settles whatever is still open: a start under way gets its delay, then the recording is
    // stopped and gets the delay to end. These two answers bypass `reply`, so nothing here counts
    // as discarded and the sound must be in the list.
    answer?.('cancel')
    await wait(phone.delay)
    stopRecordingNow()
    await wait(phone.delay)
    answer?.('confirm')
    await closePages()
    // The longest that anything waits.
    await wait(7000)

    const { value: status } = recordingStatus
    if (status !== 'idle' || recordingEnding.value) faults.push(`it is still ${status}`)
    const kept = phone.sounds.filter((path) => !discarded.includes(path))
    const paths = LocalListStore.list.map(({ origin_path }) => origin_path)
    // Sorted on both sides, as only the content matters. A lost sound fails, and so does a record
    // without a sound.
    if (String(paths.toSorted()) !== String(kept.toSorted())) faults.push('not all sound is kept')
    for (const [{ recordId }, { title, pictures }] of given) {
      // A recording may have no record left, for instance after a discard; then there is nothing
      // to compare.
      const record = LocalListStore.list.find(({ id }) => id === recordId)
      if (record && record.attach.length !== pictures) faults.push('the pictures are not its own')
      if (record && title && record.name !== title) faults.push('the title is not its own')
    }
    // `told` is compared with itself, so it cannot fail; it only makes the failure message show
    // the acts that led there.
    expect({ faults, told }).toEqual({ faults: [], told })
  },
)
