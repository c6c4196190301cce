/*
 * Sends `readForm` 100,000 empty fields before the file and expects `takeFile` to see just the
 * first 100, the limit that is given to busboy.
 */
import { IncomingMessage } from 'node:http'
import { Socket } from 'node:net'
import { expect, test } from 'vitest'
import { readForm } from './forms.ts'

test('a form with countless fields fills no memory', async () => {
  const part = (head: string) => `--x\r\nContent-Disposition: form-data; ${head}\r\n\r\n\r\n`
  const incoming = new IncomingMessage(new Socket())
  incoming.headers = { 'content-type': 'multipart/form-data; boundary=x' }
  for (let field = 0; field < 100_000; field++) incoming.push(part(`name="${field}"`))
  incoming.push(`${part('name="file"; filename="a.m4a"')}--x--\r\n`)
  // Ends the body, as a sender would.
  incoming.push(null)
  expect(await readForm(incoming, async (fields) => Object.keys(fields).length)).toBe(100)
})
