/*
 * Times a 1 GiB download written to the disk against a plain fetch whose bytes are dropped, so the
 * difference is what storing and splitting cost.
 */
import { bench, describe } from 'vitest'
import { deleteFile } from '@/platform/files/files'
import { filmAddress } from '@/testing/oddAnswers'
import { downloadNetworkMedia } from './networkDownload'

const address = filmAddress(2 ** 30)
/**
 * One pass moves the whole GiB, so nothing is repeated or warmed up.
 */
const once = { iterations: 1, time: 0, warmupIterations: 0, warmupTime: 0 }

describe('a film of 1 GiB', () => {
  bench(
    'downloaded to the disk',
    async () => void deleteFile(await downloadNetworkMedia(1, address, () => {})),
    once,
  )
  bench(
    'fetched and thrown away',
    async () => {
      const { body } = await fetch(address, { cache: 'no-store' })
      await body?.pipeTo(new WritableStream())
    },
    once,
  )
})
