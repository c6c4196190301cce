/*
 * Follows a meeting template from the list to a finished Word file, through a service with a data
 * folder of its own. The steps build on each other: the recording gets a title, a card is ordered,
 * the clock moves on, the file is read, and at last the recording is deleted.
 */
import { mkdtemp, rm } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { expect, test, vi } from 'vitest'
import { people } from '../samples/people.ts'
import { startServiceAndPhone } from '../testing/phone.ts'
import { wordText } from '../testing/wordText.ts'

test('a meeting template becomes a Word file of the recording, which sandboxed pages can read', async () => {
  // Only the date is faked. Real timers keep running, which the network requests need.
  vi.useFakeTimers({ toFake: ['Date'] })
  const dataFolder = await mkdtemp(join(tmpdir(), 'voxiny-templates-'))
  const { phone, stop } = await startServiceAndPhone({ dataFolder })
  const call = phone.call
  await phone.signIn(people.lena.phone)

  const { data } = await call('GET', 'api/summary-templates?page=1&page_size=100')
  const templates = data.list as { id: number; preview_url: string; docx_url: string }[]
  expect(templates.length).toBeGreaterThan(2)
  for (const { preview_url, docx_url } of templates) {
    expect((await fetch(preview_url)).headers.get('Content-Type')).toBe('image/svg+xml')
    // A Word file is a ZIP archive, and those begin with "PK".
    expect((await (await fetch(docx_url)).text()).slice(0, 2)).toBe('PK')
  }

  const [record] = (await call('GET', 'api/audio-list')).data.list as { public_id: string }[]
  const id = record?.public_id
  // XML needs & and < escaped and can't hold the control character at all, so the text expected
  // below is without it.
  await call('PUT', `api/audio-update/${id}`, { title: 'A & <B>\u0007' })
  const order = (template_id: number) =>
    call('POST', `api/audio/${id}/cards/generate/meeting-template`, { template_id })
  expect(await order(99)).toMatchObject({ code: 400 })
  const card = `api/cards/${String((await order(4)).data.public_id)}`
  expect(await call('GET', card)).toMatchObject({ data: { status: 'pending', content: '' } })
  // Six seconds later the pending card has its content, the address of the file.
  vi.setSystemTime(Date.now() + 6000)
  const address = String((await call('GET', card)).data.content)
  // Sandboxed pages send "null" as their origin.
  const answer = await fetch(address, { headers: { Origin: 'null' } })
  expect(answer.headers.get('Access-Control-Allow-Origin')).toBe('*')
  const text = wordText(new Uint8Array(await answer.arrayBuffer()))
  expect(text).toContain('>A &amp; &lt;B&gt;</w:t>')
  // One changed character at the end of the address is enough for a refusal.
  expect((await fetch(address.replace(/.$/, '!'))).status).toBe(403)

  await call('DELETE', `api/audio-delete/${id}`)
  // The untouched address stops working too once its recording is gone.
  expect((await fetch(address)).status).toBe(404)
  vi.useRealTimers()
  await stop()
  await rm(dataFolder, { recursive: true })
})
