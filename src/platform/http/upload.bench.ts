/*
 * Times `upload` with a file of 1 GiB against a bare `XMLHttpRequest` that posts the same file to
 * the same address; the difference is what the queue, the form and the progress cost. The file is
 * written once, before both.
 */
import { bench, describe } from 'vitest'
import { filmAddress, sinkAddress } from '@/testing/oddAnswers'
import { readFile, userDataDir, writeFile } from '../files/files'
import { upload } from './upload'

const path = `${userDataDir}/film.mp4`
const url = sinkAddress()
const film = await fetch(filmAddress(2 ** 30), { cache: 'no-store' })
await writeFile(path, film.body ?? '')
const twice = { iterations: 2, time: 0, warmupIterations: 0, warmupTime: 0 }

describe('a film of 1 GiB', () => {
  bench(
    'uploaded from the disk',
    async () => {
      const answer = await upload({ path, form: async () => ({ url }) })
      // `upload` never rejects: without this, a failed run would count as a fast one.
      if (!answer.answered) throw new Error(answer.errMsg)
    },
    twice,
  )
  bench('sent by a bare XMLHttpRequest', async () => sendBare(await readFile(path)), twice)
})

function sendBare(file: File) {
  return new Promise<void>((resolve, reject) => {
    const exchange = new XMLHttpRequest()
    exchange.open('POST', url)
    exchange.addEventListener('load', () => resolve())
    exchange.addEventListener('error', reject)
    exchange.send(file)
  })
}
