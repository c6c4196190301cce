/*
 * Breaks off downloads of an uploaded file and of a release after 0 to 4 ms, then checks through
 * the spied open that the file handles get closed. A handle's fd turns -1 once it is closed.
 */
import { mkdtemp, open, rm, writeFile } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { expect, test, vi } from 'vitest'
import { startServiceAndPhone } from './testing/phone.ts'

// With spy, the real functions still run and their results are recorded.
vi.mock('node:fs/promises', { spy: true })

test('readers who leave at any moment keep no file open', async () => {
  const dataFolder = await mkdtemp(join(tmpdir(), 'voxiny-readers-'))
  const { phone, stop } = await startServiceAndPhone({ dataFolder })
  await phone.signIn()
  const key = 'app/avatar/long.bin'
  const contents = new Uint8Array(10 ** 7)
  await phone.post(await phone.signedForm(key), new Blob([contents]))
  await writeFile(join(dataFolder, 'releases/voxiny-9.0.0.apk'), contents)

  for (const path of [`storage/${key}`, 'images/releases/voxiny-9.0.0.apk']) {
    vi.mocked(open).mockClear()
    for (let moment = 0; moment < 100; moment++) {
      const signal = AbortSignal.timeout(moment % 5)
      const answer = fetch(`${phone.hosts}/${path}`, { signal })
      await answer.then((file) => file.arrayBuffer()).catch(() => {})
    }
    const files = await Promise.all(vi.mocked(open).mock.results.map(({ value }) => value))
    // Without this, the next check would pass on an empty list if no request got as far as open.
    expect(files.length).toBeGreaterThan(0)
    await vi.waitFor(() => expect(files.filter(({ fd }) => fd !== -1)).toEqual([]))
  }
  await stop()
  await rm(dataFolder, { recursive: true })
})
