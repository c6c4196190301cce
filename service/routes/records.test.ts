import { readFile } from 'node:fs/promises'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { people } from '../samples/people.ts'
import { startServiceAndPhone, type ServiceAndPhone } from '../testing/phone.ts'

let service: ServiceAndPhone
const call: ServiceAndPhone['phone']['call'] = (...request) => service.phone.call(...request)

beforeEach(async () => {
  vi.useFakeTimers({ toFake: ['Date'] })
  service = await startServiceAndPhone()
  await service.phone.signIn(people.lena.phone)
})
afterEach(async () => {
  vi.useRealTimers()
  await service.stop()
})

/** Seconds of silence, as a recorder writes them. */
function wav(seconds: number, rate = 8000) {
  const file = Buffer.alloc(44 + seconds * rate * 2)
  file.write('RIFF', 0)
  file.writeUInt32LE(file.length - 8, 4)
  file.write('WAVEfmt ', 8)
  file.writeUInt32LE(16, 16)
  file.writeUInt16LE(1, 20)
  file.writeUInt16LE(1, 22)
  file.writeUInt32LE(rate, 24)
  file.writeUInt32LE(rate * 2, 28)
  file.writeUInt16LE(2, 32)
  file.writeUInt16LE(16, 34)
  file.write('data', 36)
  file.writeUInt32LE(file.length - 44, 40)
  return new Blob([file])
}

async function upload(key: string, file: Blob) {
  expect((await service.phone.post(await service.phone.signedForm(key), file)).status).toBe(204)
  return key
}

const submit = (oss_key: string, more: object = {}) =>
  call('POST', 'api/upload-v2', {
    oss_key,
    duration: 7,
    file_size: 9,
    format: 'amr',
    lang: 'zh,en',
    source: 'upload',
    filename: 'Standup',
    ...more,
  })

const list = async (query = '') => (await call('GET', `api/audio-list?page=1${query}`)).data.list

test('an uploaded file becomes a record, which the service works on and which can be played', async () => {
  const sound = wav(20)
  const { data } = await submit(await upload('app/original/1.wav', sound))
  expect(await list()).toMatchObject([
    { ...data, duration: 20, format: 'wav', file_name: 'Standup', list_status: 'pending' },
  ])
  const status = async () =>
    (await call('GET', `api/audio-status?audio_public_id_list=${String(data.public_id)}`)).data

  vi.setSystemTime(Date.now() + 3000)
  expect(await status()).toMatchObject([
    { audio_public_id: data.public_id, list_status: 'processing' },
  ])
  vi.setSystemTime(Date.now() + 6000)
  expect(await status()).toMatchObject([{ list_status: 'success' }])

  const [{ file_url }] = (await list()) as [{ file_url: string }]
  const part = await fetch(file_url, { headers: { Range: 'bytes=0-3' } })
  expect([part.status, await part.text()]).toEqual([206, 'RIFF'])
})

test('a request that is repeated makes no second record, also at the same time', async () => {
  const key = await upload('app/original/1.wav', wav(1))
  const answers = await Promise.all([submit(key), submit(key), submit(key)])
  answers.push(await submit(key))
  expect(new Set(answers.map(({ data }) => data.public_id)).size).toBe(1)
  expect(await list()).toHaveLength(1)
})

test('a format that can’t be read is kept with what the app knows of it; a film without sound is refused', async () => {
  await submit(await upload('app/original/1.amr', new Blob(['#!AMR and more'])))
  expect(await list()).toMatchObject([{ duration: 7, format: 'amr' }])

  const film = await readFile(new URL('../testing/silent.webm', import.meta.url))
  expect(await submit(await upload('app/original/1.webm', new Blob([film])))).toMatchObject({
    code: 400,
    data: { error: '文件中不包含音频流' },
  })
})

test('nobody makes a record of what somebody else uploaded', async () => {
  const key = await upload('app/original/1.wav', wav(1))
  await submit(key)
  await service.phone.signIn(people.david.phone)
  expect(await submit(key)).toMatchObject({ code: 400, data: { error_code: 'FILE_NOT_FOUND' } })
  const own = await upload('app/original/2.wav', wav(1))
  for (const more of [{ transcript_oss_key: key }, { attach: [{ oss_key: key, time_point: 0 }] }]) {
    expect(await submit(own, more)).toMatchObject({ data: { error_code: 'FILE_NOT_FOUND' } })
  }
  expect(await list()).toEqual([])
})

test('once a record uses a file, not even who uploaded it replaces it or makes another record of it', async () => {
  const [sound = '', live = '', picture = ''] = await Promise.all(
    ['app/original/1.wav', 'app/transcription/1.txt', 'app/attach/1.jpg'].map((key) =>
      upload(key, wav(1)),
    ),
  )
  const form = await service.phone.signedForm(sound)
  const attach = [{ oss_key: picture, time_point: 0 }]
  const first = await submit(sound, { transcript_oss_key: live, attach })

  expect((await service.phone.post(form, wav(2))).status).toBe(403)
  for (const key of [sound, live, picture]) {
    const path = `api/tos/post-form-data?key=${key}`
    expect(await call('GET', path)).toMatchObject({ code: 403 })
  }
  const other = await upload('app/original/2.wav', wav(1))
  const inVain = [
    await submit(live),
    await submit(other, { transcript_oss_key: live }),
    await submit(other, { attach }),
  ]
  for (const answer of inVain) {
    expect(answer).toMatchObject({ code: 400, data: { error_code: 'FILE_NOT_FOUND' } })
  }
  expect(await submit(sound, { transcript_oss_key: live, attach })).toEqual(first)
  expect(await list()).toHaveLength(1)
})

test('the transcript is what the app heard while it recorded, and names the recording', async () => {
  const sentence = { begin_time: 100, sentence_end: true, end_time: 900, words: [] }
  const text = '如果下雨，我们怎么办？'
  const heard = new Blob([`${JSON.stringify({ ...sentence, text })},`])
  const { data } = await submit(await upload('app/original/1.wav', wav(2)), {
    filename: '12-23 18:45 Recording',
    transcript_oss_key: await upload('app/transcription/1.txt', heard),
    marks: [{ mark_time: 1000, content: 'Important' }],
  })
  const id = String(data.public_id)
  const transcript = () => call('GET', `api/transcript/${id}?offset=0&limit=100`)
  expect(await transcript()).toMatchObject({ data: { transcripts: { sentences: [] } } })
  vi.setSystemTime(Date.now() + 10_000)
  expect(await transcript()).toMatchObject({
    data: { transcripts: { sentences: [{ sentenceid: 0, begintime: 100, endtime: 900, text }] } },
  })
  expect(await call('GET', `api/audio-detail/${id}`)).toMatchObject({
    data: { ai_title: 'Planning the summer market', chapters: [{ title: 'In case of rain' }] },
  })
})

test('only a whole default name is replaced by what was said', async () => {
  for (const filename of ['12-24 09:00 Budget', '12-24 09:00 録音']) {
    await submit(await upload(`app/original/${filename.length}.wav`, wav(1)), {
      filename,
      source: 'recording',
    })
  }
  vi.setSystemTime(Date.now() + 60_000)
  expect(await list()).toMatchObject([
    { ai_title: expect.stringMatching(/./) },
    { file_name: '12-24 09:00 Budget', ai_title: '' },
  ])
  expect(await list('&filename=ＢＵＤＧＥＴ')).toHaveLength(1)
})

test('people rename, collect and find their records', async () => {
  const { data } = await submit(await upload('app/original/1.wav', wav(1)))
  await submit(await upload('app/original/2.wav', wav(1)), { source: 'recording' })
  const audio_public_id = data.public_id
  await call('PUT', `api/audio-update/${String(audio_public_id)}`, { title: 'Kick-off' })
  await call('POST', 'api/audio/collect', { audio_public_id, collect: true })
  await call('POST', 'api/audio/mark-read', { audio_public_id })
  const record = { public_id: audio_public_id, ai_title: 'Kick-off', is_collect: true, is_read: 1 }
  for (const query of ['&is_collect=true', '&filename=kick', '&source=upload,network']) {
    expect(await list(query)).toEqual([expect.objectContaining(record)])
  }
  await call('POST', 'api/audio/collect', { audio_public_id, collect: false })
  expect(await list('&is_collect=true')).toEqual([])
  expect(await list()).toHaveLength(2)
})

test('no name fills the list that a whole team loads', async () => {
  const endless = 'a'.repeat(1000)
  const { data } = await submit(await upload('app/original/1.wav', wav(1)), { filename: endless })
  const path = `api/audio-update/${String(data.public_id)}`
  expect(await call('PUT', path, { title: endless })).toMatchObject({ code: 400 })
  expect(await list()).toMatchObject([{ file_name: endless.slice(0, 255), ai_title: '' }])
})

test('deleted records are gone with their sound, in a team they wait in its bin', async () => {
  const objectsLeft = async () => {
    const key = encodeURIComponent('app/original/1.wav')
    return (await call('GET', `api/tos/post-form-data?key=${key}`)).code
  }
  const first = await submit(await upload('app/original/1.wav', wav(1)))
  const others = [
    await submit(await upload('app/original/2.wav', wav(1))),
    await submit(await upload('app/original/3.wav', wav(1))),
  ]
  const [{ file_url }] = ((await list()) as { file_url: string }[]).slice(-1) as [
    { file_url: string },
  ]
  await service.phone.signIn(people.david.phone)
  expect(await call('DELETE', `api/audio-delete/${Number(first.data.id)}`)).toMatchObject({
    code: 404,
  })
  expect(await objectsLeft()).toBe(403)

  await service.phone.signIn(people.lena.phone)
  expect(await call('DELETE', `api/audio-delete/${Number(first.data.id)}`)).toMatchObject({
    code: 200,
  })
  expect((await fetch(file_url)).status).toBe(404)
  await call('DELETE', 'api/audio-delete/batch', { audio_ids: others.map(({ data }) => data.id) })
  expect(await list()).toEqual([])

  const { data: made } = await call('POST', 'api/teams', { name: 'Design' })
  const { public_id } = made.team as { public_id: string }
  const { data: entered } = await call('POST', `api/teams/${public_id}/switch`)
  service.phone.use(String(entered.team_token))
  for (const path of ['api/audio-delete', 'api/team/audio']) {
    const key = await upload(`app/original/${path.length}.wav`, wav(1))
    const { data } = await submit(key)
    const id = String(data.public_id)
    expect(await call('DELETE', `${path}/${id}`)).toMatchObject({ code: 200 })
    expect(await call('DELETE', `${path}/${id}`)).toMatchObject({ code: 200 })
    expect(await list()).toEqual([])
    // A phone that still has the recording uploads it anew, and makes another record.
    expect(await submit(key)).toMatchObject({ data: { error_code: 'FILE_NOT_FOUND' } })
    await call('POST', `api/team/trash/audio/${id}/restore`)
    expect(await submit(key)).toMatchObject({ data })
    await call('DELETE', `${path}/${id}`)
  }
})
