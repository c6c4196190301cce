import { once } from 'node:events'
import { mkdtemp, rm } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { afterEach, beforeEach, expect, test } from 'vitest'
import { people } from '../samples/people.ts'
import { startServiceAndPhone, type ServiceAndPhone } from '../testing/phone.ts'

const { lena, david, anna, leon, kai } = people

let dataFolder: string
let service: ServiceAndPhone
const call: ServiceAndPhone['phone']['call'] = (...request) => service.phone.call(...request)
const signIn = (person: { phone: string }) => service.phone.signIn(person.phone)

beforeEach(async () => {
  dataFolder = await mkdtemp(join(tmpdir(), 'voxiny-shares-'))
  service = await startServiceAndPhone({ dataFolder })
})
afterEach(async () => {
  await service.stop()
  await rm(dataFolder, { recursive: true })
})

async function list(path: string) {
  return (await call('GET', path)).data.list as Record<string, string>[]
}

const received = () => list('api/share/list')
const newest = async () => (await list('api/audio-list'))[0]?.public_id ?? ''
const read = async (id = '') => (await call('GET', `api/share/audio-detail/${id}`)).code
const unread = async () => (await call('GET', 'api/userinfo')).data.unread_share_count

async function enterTeam() {
  const [team] = await list('api/teams')
  const { data } = await call('POST', `api/teams/${team?.public_id}/switch`)
  service.phone.use(String(data.team_token))
  return team?.public_id
}

test('a recording reaches whom it was shared with, and nobody else, until either gives it up', async () => {
  await signIn(kai)
  const socket = service.phone.openSocket('push/phone')
  const [hello] = await once(socket, 'message')
  const client_id = JSON.parse(hello).deviceId
  await call('PUT', 'api/user/client-id', { client_id }, { locale: 'ja-JP' })

  await signIn(lena)
  const record = { audio_public_id: await newest() }
  const arriving = once(socket, 'message')
  for (const whom of [{ phone: ` ${kai.phone}` }, { user_id: anna.id }]) {
    expect(await call('POST', 'api/share/to-user', { ...record, ...whom })).toMatchObject({
      code: 200,
    })
  }
  const push = JSON.parse((await arriving)[0])
  socket.close()

  await signIn(kai)
  expect(await unread()).toBe(1)
  const [share] = await received()
  expect(share).toMatchObject({ is_view: 0, from_user_name: '林娜', audio_info: { is_read: 0 } })
  expect(push).toMatchObject({
    title: '林娜さんが録音を共有しました',
    extra: { type: 'audio.file.shared', public_id: share?.share_id },
  })
  const shared = await call('GET', `api/share/audio-detail/${share?.share_id}`)
  expect((await fetch(String(shared.data.file_public_url))).status).toBe(200)
  expect(await call('GET', `api/share/transcript/${share?.share_id}`)).toMatchObject({
    data: { transcripts: { sentences: expect.arrayContaining([expect.anything()]) } },
  })
  expect(await unread()).toBe(0)

  service.phone.use()
  expect(await read(share?.share_id)).toBe(404)
  await signIn(anna)
  const [ofAnna] = await received()
  expect(await read(share?.share_id)).toBe(404)
  expect(
    await call('POST', 'api/share/list/batch-remove', { public_ids: [share?.public_id] }),
  ).toMatchObject({ code: 404 })

  await signIn(kai)
  await call('POST', 'api/share/list/batch-remove', { public_ids: [share?.public_id] })
  expect(await received()).toEqual([])
  expect(await read(share?.share_id)).toBe(404)

  await signIn(lena)
  await call('DELETE', `api/audio-delete/${record.audio_public_id}`)
  await signIn(anna)
  expect(await read(ofAnna?.share_id)).toBe(404)
})

test('recordings of a team stay among its active members', async () => {
  await signIn(lena)
  const team = await enterTeam()
  const audio_public_id = await newest()
  const share = (whom: object) => call('POST', 'api/share/to-user', { audio_public_id, ...whom })
  expect(await call('POST', 'api/share/enable', { audio_public_id })).toMatchObject({
    data: { share_id: audio_public_id },
  })
  for (const outsider of [leon, kai, people.mina]) {
    expect(await share({ user_id: outsider.id })).toMatchObject({ code: 400 })
  }
  expect(await share({ phone: anna.phone })).toMatchObject({ code: 200 })

  // Whether there is such a recording stays as unknown to others as which it is.
  const opened = []
  for (const person of [anna, leon, kai]) {
    await signIn(person)
    opened.push([await read(audio_public_id), await read('aud_123')])
  }
  expect(opened).toEqual([
    [200, 403],
    [403, 403],
    [403, 403],
  ])
  await signIn(anna)
  expect(await received()).toHaveLength(1)
  service.phone.use()
  expect(await read(audio_public_id)).toBe(401)

  const pages = [audio_public_id, 'aud_123'].map(async (id) => {
    const answer = await fetch(`${service.phone.hosts}/website/en/${team}/detail/${id}`)
    return (await answer.text()).replaceAll(id, 'ID')
  })
  const [page, otherPage] = await Promise.all(pages)
  expect(page).toContain(`/#launch=${encodeURIComponent('vxapp://share/')}ID`)
  expect(page).toBe(otherPage)

  await signIn(lena)
  await enterTeam()
  await call('DELETE', `api/team/audio/${audio_public_id}`)
  await signIn(anna)
  expect(await received()).toEqual([])
  expect(await read(audio_public_id)).toBe(403)
})

test('a link opens a recording to everybody, until its owner deletes it', async () => {
  await signIn(lena)
  const audio_public_id = await newest()
  const title = '<script>alert(1)</script>'
  await call('PUT', `api/audio-update/${audio_public_id}`, { title })
  const { data } = await call('POST', 'api/share/enable', { audio_public_id })
  expect(data.share_id).toMatch(/^[\da-f]{32}$/)
  expect(await call('POST', 'api/share/enable', { audio_public_id })).toMatchObject({ data })

  service.phone.use()
  expect(await read(String(data.share_id))).toBe(200)
  expect(await read(audio_public_id)).toBe(401)
  const page = async (path: string) => {
    const answer = await fetch(`${service.phone.hosts}/website/${path}s/${data.share_id}`)
    return { status: answer.status, text: await answer.text() }
  }
  const { text } = await page('ja/')
  for (const part of ['文字起こし', '<audio', '&lt;script&gt;alert(1)', 'vxapp%3A%2F%2Fshare']) {
    expect(text).toContain(part)
  }
  expect(text).not.toContain(title)

  // The chapters start the sound. Once somebody has corrected the summary, it counts.
  await signIn(lena)
  const chapter = /<h3><button[^>]+>00:00<\/button> /
  expect(text).toMatch(chapter)
  const { data: detail } = await call('GET', `api/audio-detail/${audio_public_id}`)
  const cards = detail.cards as { public_id: string; kind: string }[]
  const summary = cards.find(({ kind }) => kind === 'summary')
  await call('PUT', `api/cards/${summary?.public_id}`, { content: '- The **market** is <moved>' })
  const corrected = (await page('ja/')).text
  expect(corrected).toContain('<strong>market</strong> is &lt;moved&gt;')
  expect(corrected).not.toMatch(chapter)

  await call('DELETE', `api/audio-file/${audio_public_id}`)
  expect((await page('en/')).text).not.toContain('<audio')
  await call('DELETE', `api/audio-delete/${audio_public_id}`)
  expect(await page('en/')).toMatchObject({
    status: 404,
    text: expect.stringContaining('no longer shared'),
  })
})

test('nobody reads what somebody shared who wants their account deleted, unless they come back', async () => {
  await signIn(lena)
  const record = { audio_public_id: await newest() }
  const { data } = await call('POST', 'api/share/enable', record)
  await call('POST', 'api/share/to-user', { ...record, user_id: anna.id })
  const reader = await signIn(anna)
  const [share] = await received()
  const opened = async () => {
    service.phone.use(reader)
    const answers = [await read(String(data.share_id)), await read(share?.share_id)]
    return [...answers, (await received()).length]
  }
  expect(await opened()).toEqual([200, 200, 1])

  await signIn(lena)
  await call('POST', 'api/user/delete-request')
  expect(await opened()).toEqual([404, 404, 0])
  await signIn(lena)
  expect(await opened()).toEqual([200, 200, 1])
})

test('people see of others only the address that they typed', async () => {
  await signIn(david)
  const audio_public_id = await newest()
  const share = (whom: object) => call('POST', 'api/share/to-user', { audio_public_id, ...whom })
  const recent = () => list(`api/share/recent?audio_public_id=${audio_public_id}`)
  expect(await share({ user_id: kai.id })).toMatchObject({ code: 200 })
  expect(await share({ email: 'ANNA@example.com' })).toMatchObject({ code: 200 })
  expect(await share({ phone: david.phone })).toMatchObject({ code: 400 })
  expect(await share({ phone: '13900000000' })).toMatchObject({ code: 404 })
  expect(await share({})).toMatchObject({ code: 404 })

  const known = await recent()
  const of = ({ id }: { id: string }) => known.find(({ user_id }) => user_id === id)
  expect(of(anna)).toMatchObject({ email: anna.email, phone: '', is_shared_to_user: true })
  expect(of(kai)).toMatchObject({ email: '', phone: '', is_shared_to_user: true })
  expect(of(lena)).toMatchObject({ email: '', phone: '' })
})
