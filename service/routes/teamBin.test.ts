/*
 * Tests the team's bin through a running service: who may restore or purge a file, and how a purge
 * goes on over time. Each test gets its own data folder and service, and signs in sample people
 * whose helpers call the bin's routes. Time is moved by hand, so that seconds and weeks pass at
 * once. The steps within a test build on each other, as each leaves the bin changed for the next.
 */
import { mkdtemp, rm } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { people } from '../samples/people.ts'
import { signInToSampleTeam } from '../testing/person.ts'
import { startServiceAndPhone, type ServiceAndPhone } from '../testing/phone.ts'
import { uploadedFiles } from '../testing/uploadedFiles.ts'

const day = 24 * 60 * 60 * 1000

let dataFolder: string
let service: ServiceAndPhone
beforeEach(async () => {
  // Replaces Date alone and leaves real timers running, which the service and expect.poll may
  // need. The clock stands still until a test sets it.
  vi.useFakeTimers({ toFake: ['Date'] })
  dataFolder = await mkdtemp(join(tmpdir(), 'voxiny-bin-'))
  service = await startServiceAndPhone({ dataFolder })
})
afterEach(async () => {
  vi.useRealTimers()
  // Stops the service before its folder goes, so that nothing is still writing there.
  await service.stop()
  await rm(dataFolder, { recursive: true })
})

interface Item {
  public_id: string
  purge_status: string | null
}

async function enter(someone: { phone: string }) {
  const { team: call, phone } = await signInToSampleTeam(service, someone)
  const bin = async (query = '') =>
    (await call('GET', `api/team/trash?page=1&page_size=50${query}`)).data.list as Item[]
  const codeOf = async (method: string, path: string, order?: object) =>
    (await call(method, `api/team/trash/audio/${path}`, order)).code
  return {
    call,
    phone,
    bin,
    restore: (id: string, folder_id?: unknown) => codeOf('POST', `${id}/restore`, { folder_id }),
    purge: (id: string) => codeOf('DELETE', id),
  }
}

test('everybody may have a deleted file back, into a folder, and only managers delete it for good', async () => {
  const owner = await enter(people.lena)
  const guest = await enter(people.yuki)
  // The sample bin holds one file that can be restored and, after it, one whose purge has failed.
  const [item, failed] = await guest.bin()
  const id = String(item?.public_id)
  expect(item).toMatchObject({
    title: '试录',
    manager: { display_name: '戴维' },
    deleted_at: expect.stringMatching(/^\d{4}-\d\d-\d\d \d\d:\d\d:\d\d$/),
    purge_status: null,
  })
  expect(await guest.purge(id)).toBe(403)
  // An unknown folder is refused before the file is touched: the restore further down still finds
  // it in the bin.
  expect(await guest.restore(id, 'fld_1')).toBe(404)
  // A failed purge still counts as begun, so the file can't come back.
  expect(await guest.restore(String(failed?.public_id))).toBe(409)
  expect(await guest.bin(`&manager_user_id=${people.david.id}`)).toEqual([item])
  expect(await guest.bin(`&keyword=${encodeURIComponent('重复')}`)).toEqual([failed])

  const { data: folder } = await guest.call('POST', 'api/folders', { name: 'Tests' })
  expect(await guest.restore(id, folder.id)).toBe(200)
  const listed = async () => (await owner.call('GET', 'api/audio-list')).data.list
  const restored = expect.objectContaining({
    public_id: id,
    folder: expect.objectContaining({ public_id: folder.public_id }),
  })
  expect(await listed()).toContainEqual(restored)
  // The answer got lost: asking again moves nothing, and deletes nothing that is in use.
  expect(await guest.restore(id, 0)).toBe(200)
  // The purge looks in the bin alone, and the file has left it.
  expect(await owner.purge(id)).toBe(404)
  expect(await listed()).toContainEqual(restored)
})

test('deleting for good takes a while, can fail and be tried again, and happens by itself after thirty days', async () => {
  const admin = await enter(people.david)
  const files = () => uploadedFiles(dataFolder)
  const oss_key = 'app/original/1.amr'
  await admin.phone.post(await admin.phone.signedForm(oss_key), new Blob(['#!AMR and more']))
  const { data } = await admin.call('POST', 'api/upload-v2', { oss_key, filename: 'Standup' })
  await admin.call('DELETE', `api/team/audio/${String(data.public_id)}`)
  const statuses = async () => (await admin.bin()).map(({ purge_status }) => purge_status)
  // The file just deleted comes first, before the two of the sample.
  const [own, item, failed] = (await admin.bin()).map(({ public_id }) => public_id)
  expect(await statuses()).toEqual([null, null, 'failed'])

  expect(await admin.purge(String(failed))).toBe(200)
  expect(await admin.purge(String(own))).toBe(200)
  expect(await statuses()).toEqual(['pending', null, 'pending'])
  vi.setSystemTime(Date.now() + 2000)
  // Asking again during a purge must not start it anew. A new start would show "pending" on the
  // next line instead of "processing".
  expect(await admin.purge(String(failed))).toBe(200)
  expect(await statuses()).toEqual(['processing', null, 'processing'])
  // The upload stays on disk while the purge is still going on.
  expect(await files()).toHaveLength(1)
  expect(await admin.restore(String(failed))).toBe(409)
  // Six seconds after the first request, but four after the repeated one: both purges are done.
  vi.setSystemTime(Date.now() + 4000)
  expect(await statuses()).toEqual([null])
  expect(await admin.restore(String(failed))).toBe(404)
  // Polls in real time, since the file may leave the disk a little after its entry leaves the bin.
  await expect.poll(async () => (await files()).length).toBe(0)

  // The sample file was binned before the test began. It is still there after 27 days and gone
  // after 28, so with a limit of thirty it started out about two to three days old.
  vi.setSystemTime(Date.now() + 27 * day)
  expect(await statuses()).toEqual([null])
  vi.setSystemTime(Date.now() + day)
  expect(await statuses()).toEqual([])
  expect(await admin.restore(String(item))).toBe(404)
})
