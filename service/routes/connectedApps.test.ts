/*
 * Plays both sides of connecting an app: the phone calls the service's routes, and plain fetches
 * act as the browser on the pages where access is allowed or withdrawn. One service runs for all
 * tests here, so connections and documents of earlier tests remain. Deliveries happen in the
 * background, which is why their outcome is polled.
 */
import { mkdtemp, rm } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { people } from '../samples/people.ts'
import { startServiceAndPhone, type ServiceAndPhone } from '../testing/phone.ts'

const { lena, david, leon } = people

let dataFolder: string
let service: ServiceAndPhone
const call: ServiceAndPhone['phone']['call'] = (...request) => service.phone.call(...request)

beforeAll(async () => {
  dataFolder = await mkdtemp(join(tmpdir(), 'voxiny-apps-'))
  service = await startServiceAndPhone({ dataFolder })
})
afterAll(async () => {
  await service.stop()
  await rm(dataFolder, { recursive: true })
})

/** The links of a page, by what they say. */
async function open(address: string) {
  // The tests look for links and messages by their English words, so the language is fixed.
  const answer = await fetch(address, { headers: { 'Accept-Language': 'en' } })
  const text = await answer.text()
  // The s flag lets the text of a link run over several lines. If no link has the wanted words,
  // linkTo gives an empty address.
  const links = [...text.matchAll(/<a [^>]*href="([^"]+)"[^>]*>(.+?)<\/a>/gs)]
  const linkTo = (words: string) => links.find(([, , name]) => name?.includes(words))?.[1] ?? ''
  return { status: answer.status, text, linkTo, address: answer.url }
}

/**
 * Fetches the address for allowing access, opens that page and follows the link whose text
 * contains the choice. The link is returned too, so that a test can try it a second time.
 */
async function connect(account: string, choice: string) {
  const { auth_url } = (await call('GET', `api/${account}/auth/url?client=app`)).data
  const { linkTo } = await open(String(auth_url))
  return { link: linkTo(choice), page: await open(linkTo(choice)) }
}

const newest = async () =>
  ((await call('GET', 'api/audio-list')).data.list as Record<string, string>[])[0]?.public_id

const connections = async () =>
  Object.fromEntries(
    ((await call('GET', 'api/connections')).data.connections as Record<string, string>[]).map(
      ({ provider, status }) => [provider, status],
    ),
  )

/**
 * The service prints the address of an account when it is connected. Cutting off all that stands
 * before http leaves the address from the last printed line.
 */
const site = () => String(service.printed.at(-1)).replace(/^.*(?=http)/, '')

/**
 * Each row holds the path of the account, the path of the documents, the path of the places, the
 * field for a place and a field that must be filled once connected.
 */
const families = [
  ['notion', 'notion', 'notion/pages', 'parent_page_id', 'workspace_name'],
  ['google', 'google', 'google/folders', 'folder_id', 'google_email'],
  ['microsoft', 'microsoft/onenote', 'microsoft/onenote/locations', 'section_id', 'account_email'],
  ['dropbox', 'dropbox', 'dropbox/folders', 'folder_path', 'dropbox_email'],
] as const

test('each app takes a document once somebody allowed it', async () => {
  await service.phone.signIn(lena.phone)
  const audio_public_id = await newest()
  const tasks: string[] = []
  for (const [account, documents, places, place, name] of families) {
    expect(await call('GET', `api/${account}/status`)).toMatchObject({ data: { connected: false } })
    const order = { audio_public_id, content: 'summary', [place]: 'meetings' }
    const submit = (more = {}) =>
      call('POST', `api/${documents}/export/submit`, { ...order, ...more })
    // Nobody has allowed this app yet, so the same order that works below is refused.
    expect(await submit()).toMatchObject({ code: 400 })

    const { link, page } = await connect(account, lena.email)
    expect(page.text).toContain('is connected')
    // The link was already followed in connect, and its code works once.
    expect((await open(link)).text).toContain('has expired')
    const { data } = await call('GET', `api/${account}/status`)
    expect(data).toMatchObject({ connected: true, status: 'active' })
    expect(data[name]).toBeTruthy()
    expect(JSON.stringify((await call('GET', `api/${places}`)).data)).toContain('"meetings"')

    // The place must be one that the connected account really has.
    expect(await submit({ [place]: 'elsewhere' })).toMatchObject({ code: 400 })
    const [first, second] = [await submit(), await submit()]
    expect(first).toMatchObject({ data: { status: 'pending' } })
    // Ordering the same export twice gives one task, so an impatient second tap makes no second
    // document.
    expect(second.data.task_public_id).toBe(first.data.task_public_id)
    tasks.push(`api/${documents}/export/status?task_id=${String(first.data.task_public_id)}`)
  }
  // All four exports are under way before the first is awaited.
  for (const path of tasks) {
    await expect
      .poll(() => call('GET', path))
      .toMatchObject({ data: { status: 'success', error_msg: '' } })
  }
  for (const [account, , , place] of families) {
    const { data } = await call('GET', `api/${account}/status`)
    // The place of the last export is now offered as the default for the next one.
    expect(data).toMatchObject({ [`default_${place}`]: 'meetings' })
  }

  const { text, linkTo } = await open(site())
  // Two orders were submitted for this account, yet one document arrived.
  expect(text.match(/Meeting notes ·/g)).toHaveLength(1)
  expect((await open(linkTo('Meeting notes'))).text).toContain('<h2>会议纪要</h2>')
  // Changing the last character spoils the key in the address, and the page is then not found.
  expect((await open(site().replace(/.$/, '!'))).status).toBe(404)
})

test('access that is withdrawn ends an export that is under way', async () => {
  await service.phone.signIn(david.phone)
  // The choice 'new.' connects an account that starts without places; the page of the account
  // offers to make the first one.
  await connect('notion', 'new.')
  expect((await call('GET', 'api/notion/pages')).data).toEqual({ pages: [] })
  await open((await open(site())).linkTo('Make a place'))
  expect((await call('GET', 'api/notion/pages')).data.pages).toHaveLength(1)

  const order = { audio_public_id: await newest(), content: 'todo', parent_page_id: 'meetings' }
  const { data } = await call('POST', 'api/notion/export/submit', order)
  // The access is withdrawn right after the order, while the export is still pending.
  const { text } = await open((await open(site())).linkTo('Withdraw'))
  expect(text).toContain('No documents yet')
  // An access withdrawn on the app's side is 'revoked', while an app that David has not connected
  // counts as 'disconnected'.
  expect(await connections()).toMatchObject({ notion: 'revoked', google: 'disconnected' })
  const path = `api/notion/export/status?task_id=${String(data.task_public_id)}`
  await expect
    .poll(() => call('GET', path))
    .toMatchObject({
      data: { status: 'failed', error_msg: 'The access was withdrawn. Please connect again.' },
    })
  expect((await open(site())).text).toContain('No documents yet')

  await connect('notion', 'new.')
  expect(await connections()).toMatchObject({ notion: 'active' })
  // Ending the connection from the phone gives 'disconnected', not 'revoked'.
  await call('POST', 'api/notion/disconnect')
  expect(await connections()).toMatchObject({ notion: 'disconnected' })
})

test('a recording of a team goes to the apps of its active members only', async () => {
  await service.phone.signIn(lena.phone)
  const [team] = (await call('GET', 'api/teams')).data.list as Record<string, string>[]
  const { data } = await call('POST', `api/teams/${team?.public_id}/switch`)
  service.phone.use(String(data.team_token))
  const order = { audio_public_id: await newest(), content: 'todo', folder_id: '' }
  // The connections belong to an account, so the token of a team is not accepted here.
  expect(await call('GET', 'api/google/status')).toMatchObject({ code: 401 })

  for (const [person, code] of [
    [david, 200],
    [leon, 404],
  ] as const) {
    await service.phone.signIn(person.phone)
    // Both people connect first, so a refusal can only come from the recording and not from a
    // missing connection.
    await connect('google', person.email)
    expect(await call('POST', 'api/google/export/submit', order)).toMatchObject({ code })
  }
})
