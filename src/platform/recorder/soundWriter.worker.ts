import { openContents } from '../files/contentTask'
import { openForWriting } from '../files/openForWriting.worker'
import { writeWhole } from '../files/room.worker'
import type { SoundMessage, WriterNotice, WriterOrder } from './soundTask'
import { headerSize, wavHeader } from './wav'

// Gets its sound straight from the audio thread and writes it at once: the page has no part in it.

/** In frames: a second of sound is what an empty battery can cost. */
const flushAfter = 10

let end = () => {}

addEventListener('message', ({ data }: MessageEvent<WriterOrder>) => {
  if (data.kind === 'end') end()
  else (data.kind === 'write' ? write(data) : mend(data.content)).catch(refuse)
})

async function write({ content, sound }: { content: string; sound: MessagePort }) {
  const file = await openForWriting(await openContents(), content)
  let size = headerSize
  let unflushed = 0

  const take = (frame: ArrayBuffer) => {
    writeWhole(file, new Uint8Array(frame), size)
    size += frame.byteLength
    if (++unflushed >= flushAfter) {
      file.flush()
      unflushed = 0
    }
    tell({ kind: 'written', frame, size }, [frame])
  }
  end = () => {
    end = () => {}
    sound.close()
    close(file, size)
  }
  sound.addEventListener('message', ({ data }: MessageEvent<SoundMessage>) => {
    if (data === 'end') return end()
    try {
      take(data)
    } catch (reason) {
      refuse(reason)
      end()
    }
  })
  // Until now, the sound has waited in the port.
  sound.start()
}

async function mend(content: string) {
  const file = await openForWriting(await openContents(), content)
  const size = file.getSize()
  close(file, size)
}

/** What a full disk took of the last frame goes. The header is written in one piece or not at all. */
function close(file: FileSystemSyncAccessHandle, size: number) {
  try {
    file.truncate(size)
    file.write(wavHeader(size), { at: 0 })
    file.flush()
  } finally {
    file.close()
    tell({ kind: 'ended', size })
  }
}

function refuse(reason: unknown) {
  tell({ kind: 'refused', reason })
}

function tell(notice: WriterNotice, transfer: Transferable[] = []) {
  postMessage(notice, transfer)
}
