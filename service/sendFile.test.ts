import { open } from 'node:fs/promises'
import { expect, test, vi } from 'vitest'
import { startServiceAndPhone } from './testing/phone.ts'

vi.mock('node:fs/promises', { spy: true })

test('readers who leave at any moment keep no file open', async () => {
  const { phone, stop } = await startServiceAndPhone()
  await phone.signIn()
  const key = 'app/avatar/long.bin'
  await phone.post(await phone.signedForm(key), new Blob([new Uint8Array(10 ** 7)]))
  vi.mocked(open).mockClear()

  for (let moment = 0; moment < 100; moment++) {
    const signal = AbortSignal.timeout(moment % 5)
    const answer = fetch(`${phone.hosts}/storage/${key}`, { signal })
    await answer.then((file) => file.arrayBuffer()).catch(() => {})
  }

  const files = await Promise.all(vi.mocked(open).mock.results.map(({ value }) => value))
  expect(files.length).toBeGreaterThan(0)
  await vi.waitFor(() => expect(files.filter(({ fd }) => fd !== -1)).toEqual([]))
  await stop()
})
