import { openContents } from '../files/contentTask'
import { openForWriting } from '../files/openForWriting.worker'
import { writeWhole } from '../files/room.worker'
import { sleep } from '../sleep'
import { muteDetector, readSound } from './soundReader.worker'
import type { SoundOrder, WriterNotice, WriterOrder } from './soundTask'
import { headerSize, sampleRate, wavHeader } from './wav'

// Gets its sound straight from the microphone and writes it at once: the page has no part in it.

/** 100 ms: what a kill can cost at most. */
const frameLength = sampleRate / 10

/** In frames: a second of sound is what an empty battery can cost. */
const flushAfter = 10

const frame = new Int16Array(frameLength)
let filled = 0
let isTaking = false

const soundsMuted = muteDetector()
let isMuted = false

/** They wait for the sound that was heard before them; times as of `performance.now`. */
const orders: { kind: SoundOrder['kind']; time: number }[] = []
let piecesHeard = 0

/** What was heard before there was a file. */
const early: ArrayBuffer[] = []
let writing = Promise.resolve()
let file: FileSystemSyncAccessHandle | undefined
let size = headerSize
let unflushed = 0

addEventListener('message', ({ data }: MessageEvent<WriterOrder>) => {
  follow(data).catch(refuse)
})
tell({ kind: 'loaded' })

async function follow(order: WriterOrder) {
  if (order.kind === 'listen') return readSound(order.source, take)
  if (order.kind === 'write') {
    writing = write(order.content)
    return writing
  }
  if (order.kind === 'mend') return mend(order.content)
  const age = Math.max(0, Date.now() - order.givenAt)
  orders.push({ kind: order.kind, time: performance.now() - age })
  return obeyInSilence()
}

/** A microphone that gives no sound doesn't tell either that all of it has come. */
async function obeyInSilence() {
  for (let quietTurns = 0; quietTurns < 5 && orders.length; quietTurns++) {
    const before = piecesHeard
    await sleep(20)
    if (piecesHeard !== before) quietTurns = 0
  }
  obeyUntil(Infinity)
}

function obeyUntil(time: number) {
  for (let [order] = orders; order && order.time <= time; [order] = orders) {
    orders.shift()
    isTaking = order.kind === 'take'
    if (!isTaking) handOver()
    if (order.kind === 'end') void writing.catch(() => {}).then(end)
  }
}

function take(samples: Float32Array, time: number) {
  piecesHeard++
  obeyUntil(time)
  noteMuted(soundsMuted(samples))
  if (!isTaking || isMuted) return
  for (const sample of samples) {
    frame[filled++] = Math.max(-1, Math.min(1, sample)) * 0x7fff
    if (filled === frameLength) handOver()
  }
}

/** The page hears of it later: until then, the first sound that comes again would be lost. */
function noteMuted(now: boolean) {
  if (now !== isMuted) tell({ kind: 'muted', isMuted: now })
  isMuted = now
}

/** Also a frame that a pause has cut short. */
function handOver() {
  if (!filled) return
  early.push(frame.slice(0, filled).buffer)
  filled = 0
  if (file) writeEarly(file)
}

async function write(content: string) {
  file = await open(content)
  writeEarly(file)
}

function writeEarly(target: FileSystemSyncAccessHandle) {
  try {
    for (const sound of early.splice(0)) append(target, sound)
  } catch (reason) {
    refuse(reason)
    end()
  }
}

function append(target: FileSystemSyncAccessHandle, sound: ArrayBuffer) {
  writeWhole(target, new Uint8Array(sound), size)
  size += sound.byteLength
  if (++unflushed >= flushAfter) {
    target.flush()
    unflushed = 0
  }
  tell({ kind: 'written', frame: sound, size }, [sound])
}

function end() {
  isTaking = false
  if (file) complete(file, size)
  else tell({ kind: 'ended', size })
  file = undefined
}

async function mend(content: string) {
  const killed = await open(content)
  complete(killed, killed.getSize())
}

async function open(content: string) {
  return openForWriting(await openContents(), content)
}

/** What a full disk took of the last frame goes. The header is written in one piece or not at all. */
function complete(target: FileSystemSyncAccessHandle, whole: number) {
  try {
    target.truncate(whole)
    target.write(wavHeader(whole), { at: 0 })
    target.flush()
  } finally {
    target.close()
    tell({ kind: 'ended', size: whole })
  }
}

function refuse(reason: unknown) {
  tell({ kind: 'refused', reason })
}

function tell(notice: WriterNotice, transfer: Transferable[] = []) {
  postMessage(notice, transfer)
}
