import type { Page } from 'playwright'
import { afterEach, beforeEach, expect, test } from 'vitest'
import { people } from '../service/samples/people.ts'
import { knownSentence, sentenceBehind } from '../service/speech/conversations.ts'
import { phoneAt } from '../service/testing/phoneAt.ts'
import { startApp, type RunningApp } from './app.ts'
import { signInByEmail } from './signIn.ts'

const { anna, lena } = people
const title = 'Harbour tour'

let app: RunningApp
beforeEach(async () => {
  app = await startApp({ startsAgain: true })
})
afterEach(() => app.stop())

test('who is removed from a team while they record loses no word', async () => {
  // Nobody is told how to keep recordings safe.
  await app.phone.addInitScript('StorageManager.prototype.persisted = async () => true')
  const page = await app.openPage()
  await signIn(page, anna)
  await page.getByRole('button', { name: /Product Design/ }).click()
  await page.getByRole('button', { name: 'Product Design Switch space' }).waitFor()
  await startRecording(page)

  const owner = await otherPhoneOf(lena)
  const { data } = await owner.call('GET', 'api/teams')
  const [team] = data.list as { public_id: string }[]
  const entry = await owner.call('POST', `api/teams/${team?.public_id}/switch`)
  owner.use(String(entry.data.team_token))
  await owner.call('POST', `api/team/members/${anna.id}/remove`, { receiver_user_id: lena.id })
  await fetch(`${owner.hosts}/asr/trouble`, { method: 'POST', body: 'drop' })
  await page.getByText('You’re no longer in this team. The recording goes on').waitFor()
  await page.getByRole('button', { name: 'OK' }).click()
  const seconds = async () => Number((await page.locator('.elapsed').innerText()).slice(-2))
  const heard = await seconds()
  await expect.poll(seconds).toBeGreaterThan(heard + 12)
  await page.getByRole('button', { name: 'Done' }).click()
  await page.getByRole('button', { name: 'Return to personal space' }).click()

  const said = await savedSentences(anna)
  const first = knownSentence(said[0]?.text ?? '')
  const expected = said.map((_, place) => first && sentenceBehind(first, place).words[2])
  expect(said.map(({ text }) => text)).toEqual(expected)
  expect(said.at(-1)?.endtime).toBeGreaterThan(heard * 1000)
})

async function signIn(page: Page, { email }: { email: string }) {
  await page.getByRole('button', { name: 'Login' }).first().click()
  await signInByEmail(app, page, email)
}

async function startRecording(page: Page) {
  await page.locator('.workspace-tabbar .record').click()
  await page.getByRole('textbox', { name: 'Enter title' }).fill(title)
  await page.locator('.record-content article').waitFor()
}

async function otherPhoneOf(person: { phone: string }) {
  const phone = phoneAt(app.address, () => app.printed().join('\n'), 'international')
  await phone.signIn(person.phone)
  return phone
}

/** What the recording says in the space of its own user, once it is there. */
async function savedSentences(person: { phone: string }) {
  const { call } = await otherPhoneOf(person)
  let said: { text: string; endtime: number }[] = []
  const look = async () => {
    const { data } = await call('GET', `api/audio-list?filename=${encodeURIComponent(title)}`)
    const [record] = data.list as { public_id: string }[]
    if (!record) return said
    const page = await call('GET', `api/transcript/${record.public_id}?offset=0&limit=100`)
    said = (page.data.transcripts as { sentences: typeof said }).sentences
    return said
  }
  await expect.poll(look).not.toEqual([])
  return said
}
