/*
 * Cuts recordings off in different ways and then asks the service what was kept. A test signs in
 * through the page and starts a recording under the shared title. Then the user is removed from a
 * team, the page crashes or the account is signed out from elsewhere. The check at the end comes
 * from a second phone of the same person, which finds the recording by that title alone. The app
 * is started anew for each test, so no earlier recording can be mistaken for the one that is
 * looked up.
 */
import type { Page } from 'playwright'
import { afterEach, beforeEach, expect, test } from 'vitest'
import { people } from '../service/samples/people.ts'
import { knownSentence, sentenceBehind } from '../service/speech/conversations.ts'
import { phoneAt } from '../service/testing/phoneAt.ts'
import { startApp, type RunningApp } from './app.ts'
import { codeFor, signInByEmail } from './signIn.ts'

const { anna, kai, lena } = people
const title = 'Harbour tour'

/**
 * The helpers below read this variable when they are called, so they work only once the hook has
 * filled it.
 */
let app: RunningApp
beforeEach(async () => {
  app = await startApp({ startsAgain: true })
  // Nobody is told how to keep recordings safe.
  await app.phone.addInitScript('StorageManager.prototype.persisted = async () => true')
})
afterEach(() => app.stop())

test('who is removed from a team while they record loses no word', async () => {
  const page = await app.openPage()
  await signIn(page, anna)
  await page.getByRole('button', { name: /Product Design/ }).click()
  await page.getByRole('button', { name: 'Product Design Switch space' }).waitFor()
  await startRecording(page)

  const owner = await otherPhoneOf(lena)
  const { data } = await owner.call('GET', 'api/teams')
  const [team] = data.list as { public_id: string }[]
  const entry = await owner.call('POST', `api/teams/${team?.public_id}/switch`)
  // The switch answers with a token for the team. The removal is sent with it instead of the token
  // from the login.
  owner.use(String(entry.data.team_token))
  await owner.call('POST', `api/team/members/${anna.id}/remove`, { receiver_user_id: lena.id })
  await fetch(`${owner.hosts}/asr/trouble`, { method: 'POST', body: 'drop' })
  await page.getByText('You’re no longer in this team. The recording goes on').waitFor()
  await page.getByRole('button', { name: 'OK' }).click()
  // The last two characters are the seconds: "00:07" gives 7. Both readings must fall into the
  // same minute to be comparable.
  const seconds = async () => Number((await page.locator('.elapsed').innerText()).slice(-2))
  const heard = await seconds()
  // If 7 was read at the notice, this waits for at least 20, so a good part of the recording comes
  // after the removal.
  await expect.poll(seconds).toBeGreaterThan(heard + 12)
  await page.getByRole('button', { name: 'Done' }).click()
  await page.getByRole('button', { name: 'Return to personal space' }).click()

  const said = await savedSentences(anna)
  const first = knownSentence(said[0]?.text ?? '')
  // Only the first saved sentence is taken as it is. The one at place 3 must be the third behind
  // it, so a lost, doubled or swapped sentence makes the lists differ. If the first isn't a known
  // sentence, the comparison fails too.
  const expected = said.map((_, place) => first && sentenceBehind(first, place).words[2])
  expect(said.map(({ text }) => text)).toEqual(expected)
  // The list above would also match if it stopped at the removal. The last sentence must therefore
  // end later than that, with the seconds turned into ms.
  expect(said.at(-1)?.endtime).toBeGreaterThan(heard * 1000)
})

test('an app that ends in the middle of a sentence has kept what its user had read', async () => {
  // No translation comes, and the third sentence never ends.
  await app.phone.routeWebSocket(/\/ws\/asr\//, (phone) => {
    // Both are counted for each connection, so a new one starts again with no finished sentence.
    let finished = 0
    let isSilent = false
    // Only what comes from the service passes through here. What the page sends goes on by itself,
    // as no handler is set for it.
    phone.connectToServer().onMessage((message) => {
      const { data } = JSON.parse(String(message)) as { data?: Result }
      if (isSilent || data?.text_type === 'translate') return
      // After two ends, a text of 12 characters changes nothing, but one of 13 brings the silence.
      // That message is still sent below, so the page shows its words, while the next ones, among
      // them the end of the sentence, are dropped.
      if (data?.sentence_end) finished++
      else if (data && finished === 2) isSilent = data.text.length > 12
      phone.send(message)
    })
  })
  const page = await app.openPage()
  await signIn(page, kai)
  await page.getByRole('button', { name: 'Kai Zheng’s space Switch space' }).waitFor()
  await startRecording(page)
  await page.getByRole('button', { name: 'Translate' }).click()
  await page.getByText('日本語').click()

  const sentences = page.locator('.record-content article > p:not(.label)')
  // The choice of a language has cut off the one before.
  await expect.poll(async () => (await sentences.nth(3).textContent())?.length).toBeGreaterThan(12)
  const read = await sentences.allTextContents()
  // A crash leaves no time to write anything, so the newest words must be in a file before it
  // comes.
  await expect.poll(() => isStored(page, read.at(-1) ?? '')).toBe(true)
  await endApp(page)
  await app.openPage()
  const said = await savedSentences(kai)
  // A saved sentence may be longer than what was read but must begin with it, at the same place.
  // Words without a counterpart are filtered out, and the comparison with the full list then
  // fails.
  const kept = read.filter((words, place) => said[place]?.text.startsWith(words.trim()))
  expect(kept).toEqual(read)
})

test('who was signed out elsewhere is asked to sign in when they record, and keeps what waits', async () => {
  const page = await app.openPage()
  await signIn(page, kai)
  const space = page.getByRole('button', { name: 'Kai Zheng’s space Switch space' })
  await space.waitFor()
  // The recording can't be delivered while these requests fail, so it is still waiting on the
  // phone when the login ends.
  await app.phone.route(/\/storage$/, (route) => route.abort())
  await startRecording(page)
  await page.getByRole('button', { name: 'Done' }).click()
  await page.locator('.home').getByText(title).waitFor()

  // The account comes back with the next login.
  const { call } = await otherPhoneOf(kai)
  await call('POST', 'api/user/delete-request')
  await page.locator('.workspace-tabbar .record').click()
  await signInByEmail(app, page, kai.email)
  await space.waitFor()
  // The way must be free before the reload, because the app that starts then has to deliver what
  // waited.
  await app.phone.unroute(/\/storage$/)
  await page.reload()
  expect(await savedSentences(kai)).not.toEqual([])
})

interface Result {
  text: string
  text_type: string
  sentence_end: boolean
}

async function signIn(page: Page, { email }: { email: string }) {
  await page.getByRole('button', { name: 'Login' }).first().click()
  await signInByEmail(app, page, email)
}

/**
 * Returns once the page shows the article of the record, so callers can count on a recording that
 * has begun.
 */
async function startRecording(page: Page) {
  await page.locator('.workspace-tabbar .record').click()
  await page.getByRole('textbox', { name: 'Enter title' }).fill(title)
  await page.locator('.record-content article').waitFor()
}

/**
 * Signs in by the code sent to the number, apart from the page's own login. The code has to be
 * requested before it can be looked up, and the token must be set before the phone is used for
 * anything that needs the account.
 */
async function otherPhoneOf({ phone: number }: { phone: string }) {
  const phone = phoneAt(app.address, () => '', 'international')
  await phone.call('POST', 'api/auth/phone/send', { phone: number, area_code: '86' })
  const code = await codeFor(app, number)
  const { data } = await phone.call('POST', 'api/auth/phone/login', { phone: number, code })
  phone.use(String(data.token))
  return phone
}

/** What the recording says in the space of its own user, once it is there. */
async function savedSentences(person: { phone: string }) {
  const { call } = await otherPhoneOf(person)
  let said: { text: string; endtime: number }[] = []
  const look = async () => {
    const { data } = await call('GET', `api/audio-list?filename=${encodeURIComponent(title)}`)
    const [record] = data.list as { public_id: string }[]
    // The recording may arrive late. Until then the list stays empty, and the poll below asks
    // again.
    if (!record) return said
    const page = await call('GET', `api/transcript/${record.public_id}?offset=0&limit=100`)
    said = (page.data.transcripts as { sentences: typeof said }).sentences
    return said
  }
  // The poll gives back no value, so the sentences are kept in the variable outside of it.
  await expect.poll(look).not.toEqual([])
  return said
}

/** Whether a file of the phone has the words. */
function isStored(page: Page, words: string): Promise<boolean> {
  // This function runs in the browser and can't see the variables around it, so the words are
  // handed over as an argument.
  return page.evaluate(async (wanted) => {
    const root = await navigator.storage.getDirectory()
    const files = await root.getDirectoryHandle('contents')
    for await (const file of files.values()) {
      if (!(file instanceof FileSystemFileHandle)) continue
      if ((await (await file.getFile()).text()).includes(wanted)) return true
    }
    return false
  }, words)
}

/** As phones do that need the memory. */
async function endApp(page: Page) {
  // Listening starts before the crash, or the event could be over before anybody waits for it.
  const ended = page.waitForEvent('crash')
  const tab = await app.phone.newCDPSession(page)
  // The page that should answer is gone, so the call isn't awaited, and its failure is caught. The
  // event tells when it is done.
  tab.send('Page.crash').catch(() => {})
  await ended
}
