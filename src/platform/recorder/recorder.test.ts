/*
 * Lets RecordManager record in a real page, disturbs the microphone, the page, the disk or the
 * permission, and checks what lands in the file and which events come in which order. Before a
 * test, getUserMedia is wrapped, so that the tracks it hands out and the time of opening are
 * known. Many tests then go through record(), which returns once sound is growing in the file.
 * Loss is measured against the clock: time that passed without the recorded duration growing by as
 * much is missing sound.
 */
import { afterEach, beforeEach, expect, onTestFinished, test, vi } from 'vitest'
import { leaveSpace } from '@/testing/leaveSpace'
import { userDecides } from '@/testing/userDecides'
import { openIndex } from '../files/fileIndex'
import { openFiles, fileSize, readFile } from '../files/files'
import { mediaDuration } from '../media/soundTrack'
import { RecordManager } from '../plugins/ts-record'
import { sleep } from '../sleep'
import { openStorage, readStorage, writeStorage } from '../storage'
import { mendSoundFile } from './soundFile'

/** What is lost once in a while is lost: no second try may hide it, so a busy machine gets its time. */
const onceOnly = { retry: 0, timeout: 300_000 }

/** The first recorder of a busy machine takes its time. */
const start = { timeout: 60_000 }
vi.setConfig({ testTimeout: 180_000 })

/**
 * Tracks in the order in which the wrapped getUserMedia gave them, so a second entry means that a
 * lost microphone has been replaced.
 */
let tracks: MediaStreamTrack[] = []
let openedAt = 0
/**
 * Taken before the spy is set: a call through navigator.mediaDevices inside the mock would end up
 * in the mock again. It is bound because the browser's method needs its own object as `this`.
 */
const getUserMedia = navigator.mediaDevices.getUserMedia.bind(navigator.mediaDevices)

beforeEach(() => {
  tracks = []
  // A test that adds a `Once` answer goes before this one for a single call. Such a call neither
  // adds to `tracks` nor sets `openedAt`.
  vi.spyOn(navigator.mediaDevices, 'getUserMedia').mockImplementation(async (wishes) => {
    const stream = await getUserMedia(wishes)
    openedAt = performance.now()
    tracks.push(...stream.getTracks())
    return stream
  })
})
afterEach(() => {
  // Several tests, such as the one with the blocked page, leave their recorder running.
  RecordManager.forceStopNativeRecordingSession()
  vi.restoreAllMocks()
  // Globals set by vi.stubGlobal, such as Worker, are not brought back by restoring the mocks.
  vi.unstubAllGlobals()
})

/**
 * Starts a recording and answers only when 'start' is the single event so far and more than 300 ms
 * have been added to the file. `events` is the live array: what comes later appears in it, so
 * tests can poll it.
 */
async function record() {
  const events: string[] = []
  const recorder = new RecordManager('standard')
  recorder.onRecordingEvent((event) => events.push(event))
  recorder.startRecording()
  await expect.poll(() => events, start).toEqual(['start'])
  // Measures from the moment of the call, so it also proves after an interruption that new sound
  // arrives, not merely that old sound is there.
  const soundGrows = async () => {
    const before = recorder.getRecordedDuration()
    await expect.poll(() => recorder.getRecordedDuration()).toBeGreaterThan(before + 300)
  }
  await soundGrows()
  return { recorder, events, soundGrows, path: recorder.getRecordingFilePath() }
}

test('a kill costs 0.1 s at most, and the next start has a file that plays', onceOnly, async () => {
  // Sound is written in pieces of 100 ms. Steps of 90 ms move the kill through such a piece: 1000,
  // 1090 and 1180 ms lie 0, 90 and 80 ms past a full one.
  for (let delay = 1000; delay < 1500; delay += 90) {
    const frame = document.body.appendChild(document.createElement('iframe'))
    frame.allow = 'microphone'
    // The frame's own eval imports the modules into the frame, with a state of their own, so that
    // removing the frame takes the whole recorder away without any orderly end.
    const { eval: run } = frame.contentWindow as Window & typeof globalThis
    const load = (path: string) => run(`import('${new URL(path, import.meta.url).href}')`)
    const files: typeof import('../files/files') = await load('../files/files.ts')
    await files.openFiles()
    const plugin: typeof import('../plugins/ts-record') = await load('../plugins/ts-record.ts')
    const recorder = new plugin.RecordManager('standard')
    recorder.startRecording()
    await expect.poll(() => recorder.getRecordedDuration(), start).toBeGreaterThan(0)
    await sleep(delay)
    const path = recorder.getRecordingFilePath()
    // Has to be read before the frame goes, as it is the least that the mended file must hold.
    const heard = recorder.getRecordedDuration()
    frame.remove()

    // The next start looks at the file at once; a removed page's worker writes on for up to 2 s. The
    // cleaning that follows a start would take the new file of the next page for a leftover.
    await openIndex()
    const duration = await mendSoundFile(path)
    expect(duration).toBeGreaterThanOrEqual(heard)
    // mediaDuration counts in seconds and mendSoundFile in ms; with 0 digits the two may differ by
    // less than half a millisecond.
    expect((await mediaDuration(await readFile(path))) * 1000).toBeCloseTo(duration, 0)
  }
})

test('a page that is blocked for 2 s loses nothing', onceOnly, async () => {
  const { recorder } = await record()
  const before = recorder.getRecordedDuration()
  const blocked = performance.now()
  // Keeps the page's thread busy, so that no event or message is handled on it for 2 s.
  while (performance.now() < blocked + 2000);
  // What is lost never comes, however long the machine takes for the rest.
  const missing = () => performance.now() - blocked - (recorder.getRecordedDuration() - before)
  // If 2100 ms have passed and the file has grown by 1900, 200 are missing, which is only delay.
  // Sound that was really dropped would keep the difference up, since the file grows no faster
  // than the clock once it has caught up.
  await expect.poll(missing).toBeLessThan(300)
})

test.for(['pause', 'stop'] as const)(
  'a disk that is busy at a %s costs nothing of what was said before, and adds nothing',
  // An overloaded machine's microphone itself may skip: only what is lost twice counts.
  { ...onceOnly, retry: 1 },
  async (order) => {
    // The first second of sound keeps the disk busy for 5 s.
    vi.stubGlobal(
      'Worker',
      class extends Worker {
        constructor(address: URL, options: WorkerOptions) {
          // The import runs first, then flush is replaced for one call: it puts the real one back,
          // blocks the worker's thread for 5 s on a value that nobody changes, and flushes. The
          // shared memory comes from WebAssembly because SharedArrayBuffer itself may be hidden
          // from a page that is not isolated.
          const slowDisk = `import '${address}'
          const disk = FileSystemSyncAccessHandle.prototype
          const { flush } = disk
          disk.flush = function () {
            disk.flush = flush
            const { buffer } = new WebAssembly.Memory({ initial: 1, maximum: 1, shared: true })
            Atomics.wait(new Int32Array(buffer), 0, 0, 5000)
            this.flush()
          }`
          super(URL.createObjectURL(new Blob([slowDisk], { type: 'text/javascript' })), options)
        }
      },
    )
    const events: string[] = []
    const recorder = new RecordManager('standard')
    recorder.onRecordingEvent((event) => events.push(event))
    recorder.startRecording()
    await expect.poll(() => recorder.getRecordedDuration(), start).toBeGreaterThanOrEqual(900)
    const noticed = performance.now()
    // The order is to come while the disk still blocks the worker: about 3.5 s into the 5 s. It
    // then waits behind sound from before and after it, and the worker has to tell them apart.
    await sleep(3500)
    const ordered = performance.now()
    if (order === 'pause') recorder.pauseRecording()
    else recorder.stopRecording()
    // 3.5 s and 2.5 s make 6, so the stop that follows a pause comes after the disk is free again.
    await sleep(2500)
    if (order === 'pause') recorder.stopRecording()
    await expect.poll(() => events.at(-1)).toBe('stop')
    // However late a busy machine notices something, what was said since then is in the file, but for
    // what its microphone skips, and nothing from before there was a microphone or after the order.
    expect(recorder.getRecordedDuration()).toBeGreaterThan(ordered - noticed - 1000)
    // With the microphone opened at 0, the sound noticed at 1000 and the order given at 4500 ms,
    // between 2500 and 5000 ms have to be in the file.
    expect(recorder.getRecordedDuration()).toBeLessThan(ordered - openedAt + 500)
  },
)

test('a muted microphone, a frozen page and a lost microphone leave no gap in the one file', async () => {
  const { recorder, events, soundGrows, path } = await record()
  const [track] = tracks
  // `muted` is read-only on a track and the listener reads it again when the event comes, so the
  // value is set first and the event sent second.
  const mute = (muted: boolean) => {
    Object.defineProperty(track, 'muted', { value: muted, configurable: true })
    track?.dispatchEvent(new Event(muted ? 'mute' : 'unmute'))
  }
  const freeze = (isFrozen: boolean) => {
    document.dispatchEvent(new Event(isFrozen ? 'freeze' : 'resume'))
  }
  // What was heard before may still be on its way into the file.
  const growth = async () => {
    const before = recorder.getRecordedDuration()
    await sleep(500)
    return recorder.getRecordedDuration() - before
  }
  for (const silence of [mute, freeze]) {
    silence(true)
    expect(recorder.isRecording()).toBe(false)
    await expect.poll(growth).toBe(0)
    silence(false)
    await soundGrows()
  }

  const noMicrophone = new DOMException('unplugged', 'NotFoundError')
  // The first search for another microphone fails, so the recorder has to wait and search again.
  // The second search reaches the wrapped getUserMedia, which adds the second track.
  vi.mocked(navigator.mediaDevices.getUserMedia).mockRejectedValueOnce(noMicrophone)
  track?.stop()
  // A track that is stopped by a script sends no 'ended' by itself.
  track?.dispatchEvent(new Event('ended'))
  await expect.poll(() => tracks.length).toBe(2)
  await soundGrows()
  const taken = ['interruption_began', 'interruption_resume']
  const lost = ['route_change_pause', 'route_change_resume']
  // Muting and freezing give the same pair of events, a lost microphone a pair of its own. The
  // search that failed adds none.
  expect(events).toEqual(['start', ...taken, ...taken, ...lost])
  expect(recorder.getRecordingFilePath()).toBe(path)
})

test('a microphone that gives only zeros counts as muted, and a busy page misses nothing after that', async () => {
  const context = new AudioContext()
  onTestFinished(() => context.close())
  const tone = new OscillatorNode(context)
  const volume = new GainNode(context)
  const microphone = new MediaStreamAudioDestinationNode(context)
  tone.connect(volume).connect(microphone)
  tone.start()
  // The track itself never says that it is muted here; the silence can be told only from the
  // samples.
  vi.mocked(navigator.mediaDevices.getUserMedia).mockResolvedValueOnce(microphone.stream)
  const { recorder, events } = await record()
  volume.gain.value = 0
  await expect.poll(() => events).toEqual(['start', 'interruption_began'])

  const before = recorder.getRecordedDuration()
  volume.gain.value = 1
  const blocked = performance.now()
  // Zeros that are heard do not make the page order a rest, so the sound after them must be taken
  // without waiting for the blocked page.
  while (performance.now() < blocked + 3000);
  const missing = () => performance.now() - blocked - (recorder.getRecordedDuration() - before)
  await expect.poll(missing).toBeLessThan(1000)
  expect(events.at(-1)).toBe('interruption_resume')
})

test('a permission that is taken back ends the recording with all that was heard', async () => {
  const { events, path } = await record()
  const size = fileSize(path)
  // The permission must change before the track ends: it is asked for before another microphone is
  // opened, and a withdrawn one ends the search.
  await userDecides('microphone', 'denied')
  tracks[0]?.dispatchEvent(new Event('ended'))
  await expect.poll(() => events).toEqual(['start', 'route_change_pause', 'device_unavailable'])
  expect(RecordManager.isNativeRecordingActive()).toBe(false)
  expect(fileSize(path)).toBeGreaterThanOrEqual(size)
})

test('a disk that fills up ends the recording while there is room to note it', async () => {
  const refusals = vi.spyOn(console, 'error').mockReturnValue()
  const { events, path } = await record()
  onTestFinished(() => leaveSpace())
  const fillDisk = async () => {
    // The tests beside this one also free space. What the end of the recording frees has to stay free.
    await leaveSpace(1_000_000, () => !refusals.mock.calls.length)
    return events
  }
  await expect.poll(fillDisk).toEqual(['start', 'error'])
  // A small write has to succeed after the end and still be there when files and storage have been
  // opened again.
  writeStorage('record', 'waiting')
  await openFiles()
  await openStorage()
  expect(readStorage('record')).toBe('waiting')
  expect(await mediaDuration(await readFile(path))).toBeGreaterThan(0.3)
})

/** As in the browsers that give sound only to an audio context. */
function hideTrackProcessor() {
  // The descriptor, not just the value, is kept, so that the property comes back with its flags. A
  // browser without it has nothing to restore.
  const processor = Reflect.getOwnPropertyDescriptor(globalThis, 'MediaStreamTrackProcessor')
  Reflect.deleteProperty(globalThis, 'MediaStreamTrackProcessor')
  onTestFinished(() => {
    if (processor) Object.defineProperty(globalThis, 'MediaStreamTrackProcessor', processor)
  })
}

test('a browser that gives sound only to an audio context records, too', async () => {
  hideTrackProcessor()
  const { recorder, events, path } = await record()
  recorder.stopRecording()
  await expect.poll(() => events).toEqual(['start', 'stop'])
  expect(await mediaDuration(await readFile(path))).toBeGreaterThan(0.3)
})

test('a browser that lets no sound in before a tap counts as silent until then', async () => {
  hideTrackProcessor()
  let isTapped = false
  vi.stubGlobal(
    'AudioContext',
    class extends AudioContext {
      constructor(options: AudioContextOptions) {
        super(options)
        void super.suspend()
      }
      /**
       * Before the tap the promise stays open, neither fulfilled nor rejected, so waiting for it
       * alone would never end.
       */
      override resume = () => (isTapped ? super.resume() : new Promise<void>(() => {}))
    },
  )
  // record() does not fit here: it waits for growing sound, which cannot come before the tap.
  const events: string[] = []
  const recorder = new RecordManager('standard')
  recorder.onRecordingEvent((event) => events.push(event))
  recorder.startRecording()
  await expect.poll(() => events, start).toEqual(['start', 'interruption_began'])
  isTapped = true
  document.body.click()
  await expect.poll(() => events).toEqual(['start', 'interruption_began', 'interruption_resume'])
  await expect.poll(() => recorder.getRecordedDuration()).toBeGreaterThan(300)
})

test('the file of a recording can be deleted only once that has ended', async () => {
  const { recorder, events, path } = await record()
  expect(RecordManager.deleteRecordingDebugFile(`file://${path}`)).toBe(false)
  recorder.stopRecording()
  // The order to stop only begins the end; the file is whole when the event comes.
  await expect.poll(() => events.at(-1)).toBe('stop')
  expect(RecordManager.deleteRecordingDebugFile(path)).toBe(true)
})

test('without a microphone there is no recording and no file', async () => {
  const events: string[] = []
  const recorder = new RecordManager('standard')
  recorder.onRecordingEvent((event) => events.push(event))
  const inUse = new DOMException('in use', 'NotReadableError')
  vi.mocked(navigator.mediaDevices.getUserMedia).mockRejectedValueOnce(inUse)
  recorder.startRecording()
  await expect.poll(() => events).toEqual(['call_in_progress'])
  // -1 stands for a file that is not there: a recording that fails before it has started deletes
  // its own.
  expect(fileSize(recorder.getRecordingFilePath())).toBe(-1)
})
