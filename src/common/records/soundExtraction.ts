import { asFailure } from '@/platform/failure'
import { deleteFile, fileSize } from '@/platform/files/files'
import { logFor } from '@/platform/log'
import type { convertWavToM4aAsync } from '@/platform/plugins/ts-utils'
import { sleep } from '@/platform/sleep'

const { warn } = logFor('common/soundExtraction')

type Convert = typeof convertWavToM4aAsync

/**
 * Makes an m4a file of the sound of a recording or video; "" when there will be none. A browser short of
 * memory ends a conversion without a word: it has a minute, and a second for each MB.
 */
export async function extractSound(path: string, convert: Convert): Promise<string> {
  let isTooLate = false
  const sound = converted(path, convert)
  void sound.then((soundPath) => isTooLate && deleteFile(soundPath))
  const end = sleep(60_000 + fileSize(path) / 1000).then(() => {
    isTooLate = true
    return ''
  })
  return Promise.race([sound, end])
}

function converted(path: string, convert: Convert): Promise<string> {
  return new Promise((resolve) => {
    const fail = (reason: string) => {
      warn('the file stays as it is:', reason)
      resolve('')
    }
    convert(
      path,
      (success, soundPath, error) => (success && soundPath ? resolve(soundPath) : fail(error)),
      (failure) => fail(asFailure(failure).errMsg),
    )
  })
}
