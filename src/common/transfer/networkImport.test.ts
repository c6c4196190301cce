/*
 * Follows a pasted link from the answer of the service through the local record and its download
 * to the state the user sees. The tests share one record list and the mocked network state, so
 * both are reset before each test. Downloads run on after the record is returned, which is why
 * most results are waited for rather than read at once.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import { setAppLocale } from '@/common/i18n'
import { fileSize } from '@/platform/files/files'
import { isConnected } from '@/platform/plugins/ts-networkInfo'
import {
  deleteLocalRecords,
  LocalListStore,
  uploadLocalRecordById,
  uploadProgressMap,
} from '@/store/listStore'
import { userInfo } from '@/store/userInfo'
import { getUserInfo } from '@/store/userStore'
import { beginWorkspaceBoot, workspaceBoot } from '@/store/workspaceSession'
import { addressAnswering, filmAddress } from '@/testing/oddAnswers'
import { signIn } from '@/testing/signIn'
import { showAppToast } from '../toast'
import type { NetworkLinkInfo } from '../types/networkLink'
import { forgetNetworkMediaUrl, networkMediaUrl } from './networkDownload'
import { createNetworkRecord, resolveNetworkLink } from './networkImport'

vi.mock('@/common/toast', { spy: true })
vi.mock('@/platform/plugins/ts-networkInfo', { spy: true })

/**
 * The blank title is trimmed to nothing, so records made from this link take the translated
 * default name.
 */
const link: NetworkLinkInfo = {
  platform: 'youtube',
  title: ' ',
  cover_url: '',
  audio_urls: [],
  video_urls: [],
  network_task_id: 7,
}

beforeEach(async () => {
  setAppLocale('en-US')
  vi.mocked(showAppToast).mockClear()
  // Offline, a finished download stays at "waiting" instead of being handed to the upload.
  vi.mocked(isConnected).mockReturnValue(false)
  if (LocalListStore.list.length) await deleteLocalRecords(LocalListStore.list.map(({ id }) => id))
})

test('a linked film becomes a record that waits for the network', async () => {
  const { id } = await createNetworkRecord(link, filmAddress(3_000_000), '')
  // This is the entry of the list itself, so the waits below see its status change.
  const [record] = LocalListStore.list
  expect(record).toMatchObject({ status: 'download', name: 'Network audio', network_task_id: 7 })
  await vi.waitFor(() => expect(record?.status).toBe('waiting'))
  expect(fileSize(record?.file_path ?? '')).toBe(3_000_000)
  expect(networkMediaUrl(id)).toBe('')
  // The end of the download clears the progress before "waiting" is set, so the entry can be
  // missing for a moment.
  await vi.waitFor(() =>
    expect(uploadProgressMap.get(id)).toEqual({ process: 0, status: 'waiting' }),
  )
})

test('a download that fails can be tried again as long as its address is known', async () => {
  // An answer with status 410 ends the download as an error but keeps the address, which is
  // forgotten only after a success or a cancellation.
  vi.mocked(isConnected).mockReturnValue(true)
  const { id } = await createNetworkRecord(link, addressAnswering({ status: 410 }), '')
  const [record] = LocalListStore.list
  await vi.waitFor(() => expect(record).toMatchObject({ status: 'error', process: 0 }))
  expect(showAppToast).toHaveBeenLastCalledWith({ title: 'Download failed' })
  await uploadLocalRecordById(id, 'retry', '', true)
  expect(record?.status).toBe('download')
  await vi.waitFor(() => expect(record?.status).toBe('error'))
  // Without an address the retry stops before any request and shows the other message.
  forgetNetworkMediaUrl(id)
  await uploadLocalRecordById(id, 'retry', '', true)
  expect(showAppToast).toHaveBeenLastCalledWith({ title: 'Link expired, paste again' })
})

test('a record that is deleted ends its download without a word', async () => {
  // 400 MiB keep the download running long enough to be deleted midway.
  const { id } = await createNetworkRecord(link, filmAddress(400 * 2 ** 20), '')
  await vi.waitFor(() => expect(uploadProgressMap.get(id)?.process).toBeGreaterThan(0))
  await deleteLocalRecords([id])
  // The aborted download still passes through the failure path, which clears the progress, finds
  // no record and therefore shows no toast.
  await vi.waitFor(() => expect(uploadProgressMap.has(id)).toBe(false))
  expect(LocalListStore.list).toEqual([])
  expect(showAppToast).not.toHaveBeenCalled()
})

test('the service tells what a link leads to', async () => {
  vi.mocked(isConnected).mockReturnValue(true)
  await signIn()
  await getUserInfo()
  beginWorkspaceBoot(userInfo.user_id)
  workspaceBoot.status = 'ready'
  const codeFor = async (name: string) =>
    (await resolveNetworkLink(` https://youtu.be/voxiny-${name} `))?.code
  // Neither a link without media nor a refusal of the service may create a record.
  expect([await codeFor('422'), await codeFor('502')]).toEqual([422, 502])
  expect(LocalListStore.list).toEqual([])
  expect(await codeFor('gone')).toBe(200)
  expect(LocalListStore.list).toMatchObject([{ source: 'network', network_platform: 'youtube' }])
})
