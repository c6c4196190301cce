/*
 * Gives upload tests a signed-in phone, records with real sound files, and control over how each
 * request path fares. startEmpty replaces the spied apiRequest by one that notes the call in asked
 * and then either follows the entry in ways or sends it for real. Tests create a record with
 * recorded, start it with send, and poll with isGone, becomes or staysUnclear. The test file
 * itself has to mock the request, toast and network modules as spies, because vi.mocked only
 * changes the type.
 */
import { beforeEach, expect, vi } from 'vitest'
import { setAppLocale } from '@/common/i18n'
import { fetchAudioList } from '@/common/records/recordApi'
import { apiRequest, type ApiRequestOptions, type ApiResponse } from '@/common/request'
import { reopenTeam } from '@/common/team/teamEntry'
import { showAppToast } from '@/common/toast'
import type { RecordingItem } from '@/common/types/recording'
import { pageOf, readAudioListItem } from '@/common/types/records'
import { userDataDir, writeFile } from '@/platform/files/files'
import { isConnected } from '@/platform/plugins/ts-networkInfo'
import { signIn } from '@/testing/signIn'
import { toneRecording } from '@/testing/tone'
import {
  checkLocalUpload,
  createLocalRecord,
  deleteLocalRecords,
  findLocalRecord,
  LocalListStore,
  updateRecord,
} from '../../listStore'
import { userInfo } from '../../userInfo'
import { getUserInfo } from '../../userStore'
import { beginWorkspaceBoot, resetTeamSession, workspaceBoot } from '../../workspaceSession'
import { isIdle } from '../uploadQueue'

// For tests that spy on requests, toasts and the network: what the phone sends, and how that fares.

const { apiRequest: ask, whenTeamTokenHasEnded } =
  await vi.importActual<typeof import('@/common/request')>('@/common/request')
// Registered with the same actual module that `ask` comes from, since that one sends the requests.
whenTeamTokenHasEnded(reopenTeam)

/**
 * Decides whether, when and how often the real request is sent, and what the caller gets as its
 * answer.
 */
type Way = (send: () => Promise<ApiResponse>) => Promise<ApiResponse>
export const noAnswer = { code: -1, message: 'no connection', data: null }

/** How the requests of a path fare; all others reach the service. */
export const ways = new Map<string, Way>()
/**
 * Holds every call, also those whose way never lets them reach the service.
 */
export const asked: ApiRequestOptions[] = []

/** Each test begins with a phone without records, whose user has signed in. */
export function startEmpty() {
  beforeEach(async () => {
    setAppLocale('en-US')
    vi.mocked(isConnected).mockReturnValue(true)
    vi.mocked(showAppToast).mockClear()
    ways.clear()
    asked.length = 0
    vi.mocked(apiRequest).mockImplementation((call) => {
      asked.push(call)
      // Looked up at each call, so a test can set or clear a way while an upload is under way.
      const way = ways.get(call.url)
      return way ? way(() => ask(call)) : ask(call)
    })
    // The store outlives a single test, so records left by the one before are removed.
    if (LocalListStore.list.length)
      await deleteLocalRecords(LocalListStore.list.map(({ id }) => id))
    await become('13800000004')
  })
}

/**
 * Leaves the former user's team before signing in. The user's id is read only after getUserInfo.
 */
export async function become(phone: string) {
  resetTeamSession()
  await signIn(phone)
  await getUserInfo()
  beginWorkspaceBoot(userInfo.user_id)
  workspaceBoot.status = 'ready'
}

/**
 * Numbers the names, because atService recognises a record by its name alone.
 */
let files = 0
export async function recorded(more: Partial<RecordingItem> = {}) {
  const name = `Talk ${++files}`
  const path = `${userDataDir}/${name}.wav`
  await writeFile(path, toneRecording(1))
  const about = { name, source: 'recording', duration: 1 } as const
  // `more` comes last and so can override the status or the path. Without it a record starts as
  // 'download', and send makes it 'waiting'.
  return createLocalRecord({ status: 'download', file_path: path, ...about, ...more })
}

/** The records that the service has of this one. */
export async function atService({ name }: RecordingItem) {
  // Asks in the space that is current, and sees no further than the first 100 entries.
  const { data } = await fetchAudioList({ page: 1, page_size: 100 })
  return pageOf(readAudioListItem)(data).list.filter(({ file_name }) => file_name === name)
}

export const toasts = () => vi.mocked(showAppToast).mock.calls.map(([{ title }]) => title)
export const submissions = () => asked.filter(({ url }) => url === 'api/upload-v2')
export const uploads = () => asked.filter(({ url }) => url === 'api/tos/post-form-data')

/**
 * The status is stored before the check looks at the list. Rejects when the record is gone.
 */
export function send({ id }: RecordingItem) {
  return updateRecord(id, { status: 'waiting' }).then(() => checkLocalUpload('check'))
}

export const isGone = ({ id }: RecordingItem) => expect.poll(() => findLocalRecord(id)).toBeNull()
/**
 * Works on the object that recorded returned, because patchRecord changes records in place.
 */
export const becomes = (record: RecordingItem, status: string) =>
  expect.poll(() => record.status).toBe(status)
/** Its request has ended without a clear answer. */
export const staysUnclear = (record: RecordingItem) =>
  expect.poll(() => record.status === 'create_pending' && isIdle(record)).toBe(true)
