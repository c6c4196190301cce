import { afterEach, beforeEach, expect, test } from 'vitest'
import { people } from '../samples/people.ts'
import { startServiceAndPhone, type ServiceAndPhone } from '../testing/phone.ts'

let service: ServiceAndPhone
const call: ServiceAndPhone['phone']['call'] = (...request) => service.phone.call(...request)

beforeEach(async () => {
  service = await startServiceAndPhone()
  await service.phone.signIn(people.lena.phone)
})
afterEach(() => service.stop())

async function newFolder(name: string) {
  return String((await call('POST', 'api/folders', { name })).data.public_id)
}

async function newRecord(filename: string, more: object = {}) {
  const oss_key = `app/original/${filename}.amr`
  await service.phone.post(await service.phone.signedForm(oss_key), new Blob(['#!AMR']))
  const order = { oss_key, filename, source: 'upload', format: 'amr', lang: 'en', ...more }
  return String((await call('POST', 'api/upload-v2', order)).data.public_id)
}

const filesOf = async (folder: string, query = '') =>
  (await call('GET', `api/folders/${folder}/files?page=1${query}`)).data

test('a folder takes records in and gives them back, and only an empty one can be deleted', async () => {
  const folder = await newFolder(' Work ')
  const records = [await newRecord('Kick-off'), await newRecord('Review')]
  const move = (action: string, file_public_ids: string[]) =>
    call('POST', `api/folders/${folder}/files/batch`, { action, file_public_ids })

  expect(await move('add', [...records, 'aud_404'])).toMatchObject({ code: 404 })
  expect(await filesOf(folder)).toMatchObject({ list: [], pagination: { total: 0 } })
  expect(await move('add', records)).toMatchObject({ code: 200 })
  expect(await filesOf(folder, '&filename=kick')).toMatchObject({
    list: [{ public_id: records[0], folder: { public_id: folder, name: 'Work' } }],
  })
  const number = folder.replace('fld_', '')
  expect(await call('GET', `api/audio-list/simple?folder_id=${number}`)).toMatchObject({
    data: { pagination: { total: 2 } },
  })
  expect(await call('DELETE', `api/folders/${folder}`)).toMatchObject({ code: 409 })

  await move('remove', records)
  expect(await call('DELETE', `api/folders/${folder}`)).toMatchObject({ code: 200 })
  expect(await call('GET', 'api/folders')).toMatchObject({ data: { list: [] } })
  expect(await call('GET', 'api/audio-list')).toMatchObject({ data: { pagination: { total: 2 } } })
})

test('folders have names, and nobody else reaches them', async () => {
  for (const name of ['  ', 'x'.repeat(51)]) {
    expect(await call('POST', 'api/folders', { name })).toMatchObject({ code: 400 })
  }
  const folder = await newFolder('Work')
  await call('PUT', `api/folders/${folder}/rename`, { name: 'Private' })
  expect(await call('GET', 'api/folders')).toMatchObject({
    data: { list: [{ public_id: folder, name: 'Private', file_count: 0 }] },
  })

  await service.phone.signIn(people.david.phone)
  const file_public_ids = [await newRecord('Foreign')]
  const tries: [string, string, object?][] = [
    ['GET', `api/folders/${folder}/files`],
    ['PUT', `api/folders/${folder}/rename`, { name: 'Mine' }],
    ['POST', `api/folders/${folder}/files/batch`, { action: 'add', file_public_ids }],
    ['DELETE', `api/folders/${folder}`],
  ]
  for (const request of tries) expect(await call(...request)).toMatchObject({ code: 404 })
})

test('a recording whose folder is gone is saved all the same', async () => {
  const folder = await newFolder('Work')
  const kept = await newRecord('Kept', { folder_public_id: folder })
  expect(await filesOf(folder)).toMatchObject({ list: [{ public_id: kept }] })
  await call('DELETE', `api/audio-delete/${kept}`)
  await call('DELETE', `api/folders/${folder}`)
  const late = await newRecord('Late', { folder_public_id: folder })
  expect(await call('GET', 'api/audio-list')).toMatchObject({
    data: { list: [{ public_id: late, folder: { public_id: '' } }] },
  })
})
