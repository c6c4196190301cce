import { stillHasRoom } from '../diskRoom'
import { makeContent, removeContents } from '../files/contents'
import { refusedWrite } from '../files/fileErrors'
import { deleteFile } from '../files/files'
import { contentOf, endGrowing, startGrowingFile } from '../files/growingFile'
import type { SoundSource, WriterNotice, WriterOrder } from './soundTask'
import { headerSize, soundDuration, wavHeader } from './wav'

interface SoundFileEvents {
  /** 100 ms of sound are in the file. */
  written: (frame: ArrayBuffer, size: number) => void
  /** The microphone gives no sound, or does so again. */
  muted: (isMuted: boolean) => void
  /** The disk takes no more. The user knows. */
  refused: () => void
}

export interface SoundFile {
  /** Sound is kept from the first order on, also while the file is still being made. */
  order: (order: 'take' | 'rest') => void
  listenTo: (source: SoundSource) => void
  /** Rejects when the disk has no room for a recording, or the network doesn't bring the recorder. */
  made: Promise<void>
  /** Resolves when the file is whole and has its length. Without sound, there is none. */
  end: () => Promise<void>
}

/** In bytes. The end of a recording has to be noted also when its sound has filled the disk. */
const reserveSize = 2 * 2 ** 20

/** In frames: once a second. */
const lookAfter = 10

/**
 * A WAV file that a worker writes, frame by frame. Its header tells no length until the end, so that
 * the file of a killed recording is read to its own end.
 */
export function openSoundFile(
  path: string,
  { written, muted, refused }: SoundFileEvents,
): SoundFile {
  let frames = 0
  const { order, loaded, ended, stop } = startWriter(async (notice) => {
    if (notice.kind === 'refused') return refuse(notice.reason)
    if (notice.kind === 'muted') return muted(notice.isMuted)
    ;(await growing).noteSize(notice.size)
    written(notice.frame, notice.size)
    if (++frames % lookAfter === 0 && !(await stillHasRoom())) {
      refuse(new DOMException('the disk is full', 'QuotaExceededError'))
    }
  })
  const refuse = (reason: unknown) => {
    refusedWrite(reason)
    refused()
  }
  const reserve = makeContent(new Uint8Array(reserveSize))
  const growing = reserve.then(() => startGrowingFile(path, wavHeader()))
  const made = growing.then(({ content }) => {
    order({ kind: 'write', content })
    return loaded
  })

  async function end() {
    const isMade = await made.then(
      () => true,
      () => false,
    )
    if (isMade) {
      order({ kind: 'end', givenAt: Date.now() })
      const size = await ended
      await freeReserve()
      await (await growing).end(size)
      if (size <= headerSize) deleteFile(path)
    } else {
      await freeReserve()
    }
    stop()
  }
  function freeReserve() {
    return reserve.then(({ content }) => removeContents([content])).catch(() => {})
  }

  return {
    order: (kind) => order({ kind, givenAt: Date.now() }),
    listenTo: (source) => order({ kind: 'listen', source }, [source]),
    made,
    end,
  }
}

/** Completes the file of a recording that was killed, and gives its duration in ms. */
export async function mendSoundFile(path: string): Promise<number> {
  const content = contentOf(path)
  const size = await new Promise<number>((resolve, reject) => {
    const { order, loaded, ended, stop } = startWriter((notice) => {
      if (notice.kind !== 'refused') return
      reject(notice.reason)
      stop()
    })
    loaded.catch((reason) => {
      reject(reason)
      stop()
    })
    order({ kind: 'mend', content })
    void ended.then(resolve).finally(stop)
  })
  // A page that was reloaded may have written on after this one had looked how long the file is.
  await endGrowing(path, content, size)
  return soundDuration(size)
}

/** In ms. A network that has gone silent in the middle of an update never answers. */
const longestLoad = 30_000

function startWriter(
  noticed: (notice: Exclude<WriterNotice, { kind: 'ended' | 'loaded' }>) => void,
) {
  const worker = new Worker(new URL('./soundWriter.worker.ts', import.meta.url), { type: 'module' })
  let size = headerSize
  const loaded = new Promise<void>((resolve, reject) => {
    const fail = () => reject(new DOMException('the recorder did not load', 'NetworkError'))
    worker.addEventListener('message', () => resolve(), { once: true })
    worker.addEventListener('error', fail, { once: true })
    setTimeout(fail, longestLoad)
  })
  // Whoever waits for it may still be busy with the file.
  loaded.catch(() => {})
  const ended = new Promise<number>((resolve) => {
    worker.addEventListener('message', ({ data }: MessageEvent<WriterNotice>) => {
      if (data.kind === 'loaded') return
      if ('size' in data) ({ size } = data)
      if (data.kind === 'ended') resolve(size)
      else noticed(data)
    })
    worker.addEventListener('error', ({ message }) => {
      const tell = () => {
        noticed({ kind: 'refused', reason: new Error(message) })
        resolve(size)
      }
      loaded.then(tell, () => {})
    })
  })
  return {
    order: (task: WriterOrder, transfer: Transferable[] = []) => worker.postMessage(task, transfer),
    loaded,
    ended,
    stop: () => worker.terminate(),
  }
}
