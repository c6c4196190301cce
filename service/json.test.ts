/*
 * Sends the body reader 100 parts of 1 MiB and expects the first 32 back.
 */
import { expect, test } from 'vitest'
import { readText } from './json.ts'

test('a text without end fills no memory', async () => {
  async function* endless() {
    const part = Buffer.alloc(1024 ** 2, 'x')
    for (let sent = 0; sent < 100; sent++) yield part
  }
  expect(await readText(endless())).toHaveLength(32 * 1024 ** 2)
})
