import { stillHasRoom } from '../diskRoom'
import { makeContent, removeContents } from '../files/contents'
import { refusedWrite } from '../files/fileErrors'
import { deleteFile } from '../files/files'
import { contentOf, startGrowingFile } from '../files/growingFile'
import type { WriterNotice, WriterOrder } from './soundTask'
import { headerSize, soundDuration, wavHeader } from './wav'

interface SoundFileEvents {
  /** 100 ms of sound are in the file. */
  written: (frame: ArrayBuffer, size: number) => void
  /** The disk takes no more. The user knows. */
  refused: () => void
}

export interface SoundFile {
  /** Resolves when the file is whole and has its length. */
  end: () => Promise<void>
}

/** In bytes. The end of a recording has to be noted also when its sound has filled the disk. */
const reserveSize = 2 * 2 ** 20

/** In frames: once a second. */
const lookAfter = 10

/** In ms. The audio thread answers at once, unless the browser has stopped it. */
const endPatience = 1000

/**
 * Writes what comes through the port into a WAV file, from the first frame on. Its header tells no
 * length until the end, so that a file whose recording was killed is read to its own end.
 */
export async function openSoundFile(
  path: string,
  sound: MessagePort,
  { written, refused }: SoundFileEvents,
): Promise<SoundFile> {
  const reserve = await makeContent(new Uint8Array(reserveSize))
  const freeReserve = () => removeContents([reserve.content]).catch(() => {})
  const file = await startGrowingFile(path, wavHeader()).catch((reason) => {
    void freeReserve()
    throw reason
  })

  const { worker, ended } = startWriter((notice) => {
    if (notice.kind === 'refused') return refuse(notice.reason)
    file.noteSize(notice.size)
    written(notice.frame, notice.size)
    if (++frames % lookAfter === 0) void lookAtRoom()
  })
  let frames = 0
  const refuse = (reason: unknown) => {
    refusedWrite(reason)
    refused()
  }
  const lookAtRoom = async () => {
    if (!(await stillHasRoom())) refuse(new DOMException('the disk is full', 'QuotaExceededError'))
  }
  order(worker, { kind: 'write', content: file.content, sound }, [sound])

  return {
    async end() {
      const patience = setTimeout(() => order(worker, { kind: 'end' }), endPatience)
      const size = await ended
      clearTimeout(patience)
      worker.terminate()
      await freeReserve()
      // Of a disk that refuses it, the next start reads how long the file is.
      await file.end(size).catch(() => {})
      if (size <= headerSize) deleteFile(path)
    },
  }
}

/** Completes the file of a recording that was killed, and gives its duration in ms. */
export async function mendSoundFile(path: string): Promise<number> {
  const { worker, ended } = startWriter(() => {})
  order(worker, { kind: 'mend', content: contentOf(path) })
  const size = await ended
  worker.terminate()
  return soundDuration(size)
}

function startWriter(noticed: (notice: Exclude<WriterNotice, { kind: 'ended' }>) => void) {
  const worker = new Worker(new URL('./soundWriter.worker.ts', import.meta.url), { type: 'module' })
  const ended = new Promise<number>((resolve) => {
    worker.addEventListener('message', ({ data }: MessageEvent<WriterNotice>) => {
      if (data.kind === 'ended') resolve(data.size)
      else noticed(data)
    })
  })
  return { worker, ended }
}

function order(worker: Worker, task: WriterOrder, transfer: Transferable[] = []) {
  worker.postMessage(task, transfer)
}
