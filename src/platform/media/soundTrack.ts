import { PhoneError } from '../failure'
import { makeFileBy, readFile } from '../files/files'
import { temporaryPathLike } from '../temporaryFiles'
import type { MediaAnswer, MediaTask } from './mediaTask'

/** In seconds; 0 when the file doesn't tell. */
export async function mediaDuration(file: Blob): Promise<number> {
  const answer = await runInWorker({ file })
  return 'duration' in answer ? answer.duration : 0
}

/**
 * Makes an m4a file of the sound of a recording or video and gives its path. Rejects with a
 * `PhoneError` when there is no sound or the browser can't encode it. A WAV file is read as far as
 * its header says, and to its end when both lengths there are 0xFFFFFFFF, for "not known yet".
 */
export async function saveSoundTrack(path: string): Promise<string> {
  const file = await readFile(path)
  const soundPath = temporaryPathLike(path, 'm4a')
  await makeFileBy(soundPath, async (soundTarget) => {
    const answer = await runInWorker({ file, soundTarget })
    if ('failure' in answer) throw new PhoneError(answer.failure)
  })
  return soundPath
}

function runInWorker(task: MediaTask): Promise<MediaAnswer> {
  const worker = new Worker(new URL('./media.worker.ts', import.meta.url), { type: 'module' })
  const answer = new Promise<MediaAnswer>((resolve) => {
    worker.addEventListener('message', ({ data }: MessageEvent<MediaAnswer>) => resolve(data))
    worker.addEventListener('error', ({ message }) => resolve({ failure: message }))
    worker.postMessage(task)
  })
  return answer.finally(() => worker.terminate())
}
