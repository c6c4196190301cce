import { mkdtemp, rm } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { people } from '../samples/people.ts'
import { startServiceAndPhone, type ServiceAndPhone } from '../testing/phone.ts'

const { lena, anna } = people

let dataFolder: string
let service: ServiceAndPhone
const call: ServiceAndPhone['phone']['call'] = (...request) => service.phone.call(...request)

beforeAll(async () => {
  dataFolder = await mkdtemp(join(tmpdir(), 'voxiny-rights-'))
  service = await startServiceAndPhone({ dataFolder })
})
afterAll(async () => {
  await service.stop()
  await rm(dataFolder, { recursive: true })
})

type Item = Record<string, string>

type Request = [method: string, path: string, data?: object]

/** Every request that reads or changes something of one recording. */
function requestsFor(id: string, card: string, mark: string, todo: string): Request[] {
  const sentence = { sentence_id: 0, channel_id: 0 }
  const audio = { audio_public_id: id }
  return [
    ['GET', `api/audio-detail/${id}`],
    ['GET', `api/transcript/${id}`],
    ['GET', `api/audio/speaker-name-map/${id}`],
    ['GET', `api/audio/${id}/speaker-candidates`],
    ['GET', `api/audio/${id}/translations`],
    ['GET', `api/notes/${id}`],
    ['GET', `api/cards/${card}`],
    ['GET', `api/marks?audio_public_id=${id}`],
    ['GET', `api/attachments?audio_public_id=${id}`],
    ['GET', `api/todos?audio_public_id=${id}`],
    ['GET', `api/agent/conversations?context_type=single_audio&context_public_ref=${id}`],
    ['GET', `api/agent/recordings/${id}/modules/todos`],
    ['POST', 'api/agent/conversations/single-audio', audio],
    ['PUT', `api/cards/${card}`, { content: 'Theirs' }],
    ['DELETE', `api/cards/${card}`],
    ['PUT', `api/audio-update/${id}`, { overview: 'Theirs' }],
    ['PUT', `api/marks/${mark}`, { content: 'Theirs' }],
    ['DELETE', `api/marks/${mark}`],
    ['POST', 'api/marks', { ...audio, content: 'Theirs' }],
    ['POST', 'api/todos', { ...audio, title: 'Theirs' }],
    ['PUT', `api/todos/${todo}`, { title: 'Theirs' }],
    ['PUT', `api/todos/${todo}/index-show`, { index_show: 1 }],
    ['PUT', `api/todos/${todo}/archive`, { is_archived: 1 }],
    ['DELETE', `api/todos/${todo}`],
    ['POST', 'api/audio/speaker-name-map', { ...audio, speaker_id: 0, name: 'Theirs' }],
    [
      'PUT',
      `api/audio/${id}/transcript/sentence/speaker`,
      { ...sentence, target: { type: 'new_profile', name: 'Theirs' } },
    ],
    [
      'PUT',
      `api/audio/${id}/transcript/sentences`,
      { channel_id: 0, sentences: [{ ...sentence, text: 'Theirs' }] },
    ],
    ['POST', `api/translate/submit/${id}`, { language: 'en' }],
    ['POST', `api/retranscript/${id}`],
    ['POST', `api/retry-transcript/${id}`],
    ['POST', `api/audio/${id}/cards/generate/mind-map`],
    ['POST', `api/audio/${id}/cards/generate/meeting-template`, { template_id: 0 }],
    ['PATCH', `api/audio/${id}/modules/todos`, { action: 'accept_todos' }],
    ['POST', 'api/share/enable', audio],
    ['POST', 'api/export/file/submit', { ...audio, content: 'todo', format: 'txt' }],
    ['POST', 'api/export/submit', { ...audio, content: 'todo', format: 'txt' }],
    ['POST', 'api/notion/export/submit', { ...audio, content: 'todo' }],
  ]
}

test('readers of a shared recording, and all others, can do nothing with it that is for its owner', async () => {
  const owner = await service.phone.signIn(lena.phone)
  const id = String(((await call('GET', 'api/audio-list')).data.list as Item[])[0]?.public_id)
  const audio = { audio_public_id: id }
  const cards = (await call('GET', `api/audio-detail/${id}`)).data.cards as Item[]
  const mark = await call('POST', 'api/marks', { ...audio, content: 'Hers' })
  const todo = await call('POST', 'api/todos', { ...audio, title: 'Hers' })
  await call('POST', 'api/share/to-user', { ...audio, user_id: anna.id })
  const whole = () =>
    Promise.all(
      [`transcript/${id}`, `todos?audio_public_id=${id}`, `marks?audio_public_id=${id}`].map(
        async (path) => (await call('GET', `api/${path}`)).data,
      ),
    )
  const before = await whole()

  await service.phone.signIn(anna.phone)
  const [received] = (await call('GET', 'api/share/list')).data.list as Item[]
  const key = String(received?.share_id)
  const parts = [cards[0]?.public_id, mark.data.public_id, todo.data.public_id].map(String)
  const [card = '', comment = '', task = ''] = parts
  const answered: string[] = []
  for (const name of [id, key, id.replace('aud_', ''), '__proto__']) {
    for (const [method, path, data] of requestsFor(name, card, comment, task)) {
      if ((await call(method, path, data)).code !== 404) answered.push(`${method} ${path}`)
    }
  }
  // Who got a recording also reads its notes.
  expect(answered).toEqual([`GET api/notes/${key}`])
  service.phone.use(owner)
  expect(await whole()).toEqual(before)
})
