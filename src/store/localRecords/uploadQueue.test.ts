import { beforeEach, expect, test, vi } from 'vitest'
import { page } from 'vitest/browser'
import { setAppLocale } from '@/common/i18n'
import { fetchAudioList } from '@/common/records/recordApi'
import { apiRequest, type ApiRequestOptions, type ApiResponse } from '@/common/request'
import { noteInvitedEntry, noteSpacePicked } from '@/common/team/invitedTeam'
import { reopenTeam } from '@/common/team/teamEntry'
import { dissolveTeam, requestTeamId } from '@/common/team/teamApi'
import { createTeam, loadTeams, selectSpace } from '@/common/team/teamSpaces'
import { showAppToast } from '@/common/toast'
import type { RecordingItem } from '@/common/types/recording'
import { pageOf, readAudioListItem } from '@/common/types/records'
import { fileExists, userDataDir, writeFile } from '@/platform/files/files'
import { upload } from '@/platform/http/upload'
import { isConnected } from '@/platform/plugins/ts-networkInfo'
import { sleep } from '@/platform/sleep'
import { signIn } from '@/testing/signIn'
import { toneRecording } from '@/testing/tone'
import {
  checkLocalUpload,
  createLocalRecord,
  deleteLocalRecords,
  findLocalRecord,
  isForeignRecord,
  LocalListStore,
  submittedCleanupVersion,
  successorOf,
  updateRecord,
  uploadLocalRecordById,
  uploadProgressMap,
} from '../listStore'
import { keepDraftText, readDraftText } from '../drafts'
import { imagePathOf } from '../recording/recordingImages'
import { getUserInfo } from '../userStore'
import { userInfo } from '../userInfo'
import { cloudList, initUserList } from '../userListStore'
import {
  beginWorkspaceBoot,
  replaceTeamToken,
  resetTeamSession,
  teamSession,
  workspaceBoot,
} from '../workspaceSession'
import { isIdle } from './uploadQueue'

vi.mock('@/common/request', { spy: true })
vi.mock('@/common/toast', { spy: true })
vi.mock('@/platform/http/upload', { spy: true })
vi.mock('@/platform/plugins/ts-networkInfo', { spy: true })

const { apiRequest: ask, whenTeamTokenHasEnded } =
  await vi.importActual<typeof import('@/common/request')>('@/common/request')
whenTeamTokenHasEnded(reopenTeam)

type Way = (send: () => Promise<ApiResponse>) => Promise<ApiResponse>
const noAnswer = { code: -1, message: 'no connection', data: null }

/** How the requests of a path fare; all others reach the service. */
const ways = new Map<string, Way>()
const asked: ApiRequestOptions[] = []

beforeEach(async () => {
  setAppLocale('en-US')
  vi.mocked(isConnected).mockReturnValue(true)
  vi.mocked(showAppToast).mockClear()
  ways.clear()
  asked.length = 0
  vi.mocked(apiRequest).mockImplementation((call) => {
    asked.push(call)
    const way = ways.get(call.url)
    return way ? way(() => ask(call)) : ask(call)
  })
  if (LocalListStore.list.length) await deleteLocalRecords(LocalListStore.list.map(({ id }) => id))
  await become('13800000004')
})

async function become(phone: string) {
  resetTeamSession()
  await signIn(phone)
  await getUserInfo()
  beginWorkspaceBoot(userInfo.user_id)
  workspaceBoot.status = 'ready'
}

let files = 0
async function recorded(more: Partial<RecordingItem> = {}) {
  const name = `Talk ${++files}`
  const path = `${userDataDir}/${name}.wav`
  await writeFile(path, toneRecording(1))
  const about = { name, source: 'recording', duration: 1 } as const
  return createLocalRecord({ status: 'download', file_path: path, ...about, ...more })
}

/** The records that the service has of this one. */
async function atService({ name }: RecordingItem) {
  const { data } = await fetchAudioList({ page: 1, page_size: 100 })
  return pageOf(readAudioListItem)(data).list.filter(({ file_name }) => file_name === name)
}

const toasts = () => vi.mocked(showAppToast).mock.calls.map(([{ title }]) => title)
const submissions = () => asked.filter(({ url }) => url === 'api/upload-v2')
const uploads = () => asked.filter(({ url }) => url === 'api/tos/post-form-data')

function send({ id }: RecordingItem) {
  return updateRecord(id, { status: 'waiting' }).then(() => checkLocalUpload('check'))
}

const isGone = ({ id }: RecordingItem) => expect.poll(() => findLocalRecord(id)).toBeNull()
const becomes = (record: RecordingItem, status: string) =>
  expect.poll(() => record.status).toBe(status)
/** Its request has ended without a clear answer. */
const staysUnclear = (record: RecordingItem) =>
  expect.poll(() => record.status === 'create_pending' && isIdle(record)).toBe(true)

test('what is recorded or imported becomes one record of the service, with its sound', async () => {
  const before = submittedCleanupVersion.value
  const talks = await Promise.all([1, 2, 3].map(() => recorded({ status: 'waiting' })))
  // What nobody has ended yet may still get more sound.
  const open = await recorded({ status: 'recording' })
  // Whoever looks again does not send them twice.
  checkLocalUpload('check')
  checkLocalUpload('launch')
  for (const record of talks) {
    await isGone(record)
    const [item, ...others] = await atService(record)
    expect(others).toEqual([])
    expect((await fetch(item?.file_url ?? '')).headers.get('content-length')).toBe('32044')
    expect(fileExists(record.file_path)).toBe(false)
  }
  expect(submittedCleanupVersion.value).toBe(before + 3)
  expect(open.status).toBe('recording')
  await expect.poll(() => uploadProgressMap.size).toBe(0)
})

test('a comment that was begun while recording is in the record’s field for comments', async () => {
  const talk = await recorded()
  keepDraftText(['recording comment', String(talk.id)], 'Ask for the slides')
  await send(talk)
  await isGone(talk)
  await expect
    .poll(() => readDraftText(['comment', successorOf(talk.id)]))
    .toBe('Ask for the slides')
})

test('a recording that a kill left raw goes out as sound that plays', async () => {
  const record = await recorded()
  await updateRecord(record.id, { origin_path: record.file_path, file_path: '' })
  await send(record)
  await isGone(record)
  expect(await atService(record)).toHaveLength(1)
})

test('an answer that is lost makes no second record', async () => {
  ways.set('api/upload-v2', async (reach) => {
    await reach()
    return noAnswer
  })
  const record = await recorded()
  await send(record)
  await isGone(record)
  expect(await atService(record)).toHaveLength(1)
  expect(cloudList.value.map(({ name }) => name)).toContain(record.name)

  // Nor when the list can't be read at once.
  ways.set('api/audio-list', async () => noAnswer)
  const later = await recorded()
  await send(later)
  await expect.poll(toasts).toEqual([expect.stringContaining('unconfirmed')])
  expect(later.status).toBe('create_pending')
  ways.delete('api/audio-list')
  checkLocalUpload('launch')
  await isGone(later)
  expect(await atService(later)).toHaveLength(1)
  expect(submissions()).toHaveLength(2)
})

test.each([noAnswer, { ...noAnswer, code: 502 }, { ...noAnswer, code: 200, data: {} }])(
  'a request that may have been lost is sent again when the user asks: %o',
  async (answer) => {
    ways.set('api/upload-v2', async () => answer)
    const record = await recorded()
    await send(record)
    await becomes(record, 'create_pending')
    await expect.poll(toasts).toHaveLength(1)

    ways.clear()
    await uploadLocalRecordById(record.id, 'retry')
    expect(submissions()).toHaveLength(1)
    expect(toasts()).toHaveLength(2)

    await updateRecord(record.id, { submitted_at: Date.now() - 60_000 })
    await uploadLocalRecordById(record.id, 'retry')
    await isGone(record)
    expect(await atService(record)).toHaveLength(1)
    expect(uploads()).toHaveLength(1)
  },
)

test('a refused record waits with what is uploaded, and goes on with the next look', async () => {
  ways.set('api/upload-v2', async () => ({ code: 403, message: 'Not now', data: null }))
  const record = await recorded()
  await send(record)
  await expect.poll(toasts).toEqual(['Not now'])
  expect(record.status).toBe('waiting')
  // Who knows why hears it again only after a try of their own.
  checkLocalUpload('check')
  await expect.poll(submissions).toHaveLength(2)
  await expect.poll(() => isIdle(record)).toBe(true)
  expect(toasts()).toHaveLength(1)
  await uploadLocalRecordById(record.id, 'sync')
  expect(toasts()).toHaveLength(2)
  ways.clear()
  checkLocalUpload('check')
  await isGone(record)
  expect(uploads()).toHaveLength(1)
})

test('files that the service has lost are uploaded again, pictures too', async () => {
  const attach = [{ oss_key: 'app/attach/lost.jpg', time_point: 1000 }]
  const record = await recorded({ file_path_oss_key: 'app/original/lost.wav', attach })
  await writeFile(imagePathOf(1000, record.id), 'picture')
  await send(record)
  await expect.poll(() => record.file_path_oss_key).toBe('')
  await expect.poll(() => record.status).toBe('waiting')
  await uploadLocalRecordById(record.id, 'sync')
  await isGone(record)
  const [item] = await atService(record)
  expect(item?.attachments.map(({ time_point }) => time_point)).toEqual([1000])
})

test('a file without sound is not sent again', async () => {
  const data = { error: '文件中不包含音频流' }
  ways.set('api/upload-v2', async () => ({ code: 400, message: 'No sound', data }))
  const record = await recorded()
  await send(record)
  await becomes(record, 'failed')
  await uploadLocalRecordById(record.id, 'retry')
  checkLocalUpload('launch')
  await expect.poll(toasts).toEqual(['No sound'])
  expect(submissions()).toHaveLength(1)
})

test('a recording session that has ended holds no recording back', async () => {
  const data = { error_code: 'RECORDING_SESSION_NOT_FOUND' }
  ways.set('api/upload-v2', async (reach) => {
    return submissions().length === 1 ? { code: 404, message: '', data } : reach()
  })
  const record = await recorded({ recording_session_id: 's1' })
  await send(record)
  await isGone(record)
  expect(submissions().map(({ data: body }) => body)).toEqual([
    expect.objectContaining({ recording_session_id: 's1' }),
    expect.objectContaining({ recording_session_id: undefined }),
  ])
})

test('without network or login a record waits without a word', async () => {
  const record = await recorded()
  vi.mocked(isConnected).mockReturnValue(false)
  await updateRecord(record.id, { status: 'waiting' })
  await uploadLocalRecordById(record.id, 'retry')
  expect(toasts()).toEqual(['Check network'])
  expect([record.status, uploads()]).toEqual(['waiting', []])
})

test('a record that is deleted during its upload ends in silence', async () => {
  let release = () => {}
  const held = new Promise<void>((resolve) => (release = resolve))
  ways.set('api/upload-v2', async () => {
    await held
    return noAnswer
  })
  const record = await recorded()
  await send(record)
  await expect.poll(submissions).toHaveLength(1)
  await uploadLocalRecordById(record.id, 'delete')
  release()
  await expect.poll(() => fileExists(record.file_path)).toBe(false)
  expect([LocalListStore.list, toasts()]).toEqual([[], []])
})

test('a recording that is deleted or renamed while the service takes it is so there, too', async () => {
  let release = () => {}
  ways.set('api/upload-v2', async (reach) => {
    await reach()
    await new Promise<void>((resolve) => (release = resolve))
    return noAnswer
  })
  const inFlight = await recorded()
  await send(inFlight)
  await expect.poll(() => atService(inFlight)).toHaveLength(1)
  await uploadLocalRecordById(inFlight.id, 'delete')
  release()
  await expect.poll(() => atService(inFlight)).toEqual([])

  // Without a look at the list, only the next start finds them.
  ways.set('api/upload-v2', async (reach) => {
    await reach()
    return noAnswer
  })
  ways.set('api/audio-list', async () => noAnswer)
  const [unwanted, misnamed, kept] = [await recorded(), await recorded(), await recorded()]
  for (const record of [unwanted, misnamed, kept]) {
    await send(record)
    await staysUnclear(record)
  }
  await uploadLocalRecordById(unwanted.id, 'delete')
  const before = { ...misnamed }
  await uploadLocalRecordById(misnamed.id, 'rename', 'Budget')
  ways.clear()
  checkLocalUpload('launch')
  await isGone(kept)
  await expect.poll(() => atService(unwanted)).toEqual([])
  await expect.poll(async () => (await atService(before))[0]?.ai_title).toBe('Budget')
  expect(await atService(kept)).toHaveLength(1)
  expect(successorOf(kept.id)).toBe((await atService(kept))[0]?.public_id)
})

test('the name that a recording is sent with is not undone by an earlier one', async () => {
  let release = () => {}
  ways.set('api/upload-v2', async () => {
    await new Promise<void>((resolve) => (release = resolve))
    return { code: 403, message: 'Not now', data: null }
  })
  const record = await recorded()
  await send(record)
  await expect.poll(submissions).toHaveLength(1)
  await uploadLocalRecordById(record.id, 'rename', 'Early')
  release()
  await becomes(record, 'waiting')
  await uploadLocalRecordById(record.id, 'rename', 'Late')
  ways.clear()
  checkLocalUpload('check')
  await isGone(record)
  checkLocalUpload('check')
  await sleep(1500)
  expect(asked.filter(({ url }) => url.startsWith('api/audio-update'))).toEqual([])
})

test('who sees a record beside the phone’s copy deletes only the copy', async () => {
  ways.set('api/upload-v2', async (reach) => {
    await reach()
    return noAnswer
  })
  ways.set('api/audio-list', async () => noAnswer)
  const record = await recorded()
  await send(record)
  await staysUnclear(record)
  ways.clear()
  await initUserList()
  expect(cloudList.value.map(({ name }) => name)).toContain(record.name)
  await uploadLocalRecordById(record.id, 'delete')
  checkLocalUpload('launch')
  await sleep(1500)
  expect(await atService(record)).toHaveLength(1)
})

test('whoever deletes somebody else’s copy on this phone deletes nothing in their account', async () => {
  ways.set('api/upload-v2', async (reach) => {
    await reach()
    return noAnswer
  })
  ways.set('api/audio-list', async () => noAnswer)
  const record = await recorded()
  await send(record)
  await staysUnclear(record)
  ways.clear()
  await become('13800000010')
  await uploadLocalRecordById(record.id, 'delete')
  await become('13800000004')
  checkLocalUpload('launch')
  await sleep(1500)
  expect(await atService(record)).toHaveLength(1)
})

test('a recording lands in nobody else’s account, unless they ask for it', async () => {
  const record = await recorded()
  const own = await recorded()
  await become('13800000010')
  const later = await recorded()
  await send(record)
  await send(later)
  await isGone(later)
  expect(record.status).toBe('waiting')

  await become('13800000004')
  await send(own)
  await isGone(own)
  await isGone(record)

  const lent = await recorded()
  expect(isForeignRecord(lent.id)).toBe(false)
  await become('13800000010')
  expect(isForeignRecord(lent.id)).toBe(true)
  await uploadLocalRecordById(lent.id, 'sync')
  await isGone(lent)
  expect(await atService(lent)).toHaveLength(1)
})

test('recordings follow their user into a team, but not along with an invitation', async () => {
  const record = await recorded({ file_path_oss_key: 'app/original/personal.wav' })
  const { id } = await createTeam('Crew', '')
  noteInvitedEntry(id)
  const later = await recorded()
  await send(record)
  await send(later)
  await isGone(later)
  expect([record.status, uploads().length]).toEqual(['waiting', 1])

  noteSpacePicked(id)
  checkLocalUpload('check')
  await isGone(record)
  expect(await atService(record)).toHaveLength(1)
  resetTeamSession()
  expect(await atService(record)).toEqual([])
})

test('a record whose team has gone is looked for here first, and goes here when its user asks', async () => {
  const loseEach = () =>
    ways.set('api/upload-v2', async (reach) => {
      await reach()
      return noAnswer
    })
  const crew = await createTeam('Crew', '')
  loseEach()
  ways.set('api/audio-list', async () => noAnswer)
  const [first, second] = [await recorded(), await recorded()]
  for (const record of [first, second]) {
    await send(record)
    await staysUnclear(record)
  }
  ways.clear()
  // Another phone changes the ID while this one is elsewhere.
  const { token } = teamSession
  await selectSpace('')
  const id = `crew-${Date.now()}`
  await requestTeamId(token, id)
  await loadTeams()
  await selectSpace(id)
  checkLocalUpload('check')
  await isGone(first)
  await isGone(second)
  expect(crew.id).not.toBe(id)

  loseEach()
  ways.set('api/audio-list', async () => noAnswer)
  const late = await recorded()
  await send(late)
  await staysUnclear(late)
  ways.clear()
  await dissolveTeam(teamSession.token, id)
  await selectSpace('')
  await uploadLocalRecordById(late.id, 'retry')
  await isGone(late)
  expect(await atService(late)).toHaveLength(1)
})

test.each([
  ['its token ends', () => replaceTeamToken('ended', '')],
  ['its user goes to the personal space', resetTeamSession],
] as const)('a team’s recording gets to the team although %s meanwhile', async (_, happen) => {
  const { id } = await createTeam('Crew', '')
  for (const url of ['api/tos/post-form-data', 'api/upload-v2']) {
    ways.set(url, (reach) => {
      ways.clear()
      happen()
      return reach()
    })
    const record = await recorded()
    await send(record)
    await expect.poll(() => record.public_id).toBeTruthy()
    await selectSpace('')
    expect(await atService(record)).toEqual([])
    await selectSpace(id)
    expect(await atService(record)).toHaveLength(1)
    checkLocalUpload('check')
    await isGone(record)
  }
})

test('a start takes up what the last one left in the middle', async () => {
  const cut = await recorded({ network_platform: 'youtube', file_path: '' })
  const [forgotten, known] = ['a', 'b'].map((name) => `${userDataDir}/_files/media/${name}.mp4`)
  await Promise.all([forgotten, known].map((path) => writeFile(path ?? '', 'film')))
  const record = await recorded({ status: 'recording', origin_path: known })
  await updateRecord(record.id, { status: 'upload' })
  checkLocalUpload('launch')
  expect([forgotten, known].map((path) => fileExists(path ?? ''))).toEqual([false, true])
  await isGone(record)
  expect(cut.status).toBe('error')
  await uploadLocalRecordById(cut.id, 'retry', '', true)
  expect(toasts()).toEqual(['Link expired, paste again'])
})

test('pictures go along, and one that can’t be sent holds the recording back', async () => {
  const record = await recorded({ attach: [1000, 2000].map(pictureAt) })
  const pictures = [1000, 2000].map((time) => imagePathOf(time, record.id))
  for (const path of pictures) await writeFile(path, 'picture')
  let isBroken = true
  ways.set('api/tos/post-form-data', async (reach) => (isBroken ? noAnswer : reach()))
  await send(record)
  await becomes(record, 'error')
  expect(submissions()).toEqual([])
  isBroken = false
  await uploadLocalRecordById(record.id, 'retry')
  const [item] = await atService(record)
  expect(item?.attachments.map(({ time_point }) => time_point)).toEqual([1000, 2000])
  expect(pictures.map(fileExists)).toEqual([false, false])
})

test('a picture that the storage never takes is left out once the user agrees', async () => {
  const { upload: post } =
    await vi.importActual<typeof import('@/platform/http/upload')>('@/platform/http/upload')
  let statusCode = 413
  vi.mocked(upload).mockImplementation(async (wanted) => {
    if (!wanted.path.includes('/attach/')) return post(wanted)
    return { answered: true, statusCode, data: '' }
  })
  const withPicture = async (more: object = {}) => {
    const record = await recorded({ attach: [{ ...pictureAt(1000), ...more }] })
    await writeFile(imagePathOf(1000, record.id), 'picture')
    return record
  }

  const large = await withPicture()
  await send(large)
  await page.getByRole('button', { name: 'Not now' }).click()
  await becomes(large, 'error')
  expect(submissions()).toEqual([])
  const retry = uploadLocalRecordById(large.id, 'retry')
  await page.getByRole('button', { name: 'Upload without' }).click()
  await retry
  await isGone(large)
  expect((await atService(large)).map(({ attachments }) => attachments)).toEqual([[]])
  expect(fileExists(imagePathOf(1000, large.id))).toBe(false)

  // The storage may only have a bad day.
  statusCode = 400
  const unread = await withPicture()
  await send(unread)
  await becomes(unread, 'error')
  const again = await withPicture({ refused_in: 'an earlier start' })
  await send(again)
  await page.getByRole('button', { name: 'Upload without' }).click()
  await isGone(again)
  expect(unread.status).toBe('error')
  vi.mocked(upload).mockImplementation(post)
})

test('a raw recording of somebody else can be submitted after it was converted', async () => {
  const record = await recorded()
  await updateRecord(record.id, { origin_path: record.file_path, file_path: '' })
  await become('13800000010')
  await send(record)
  await expect.poll(() => record.file_path).toMatch(/m4a$/)
  await becomes(record, 'waiting')
})

const pictureAt = (time_point: number) => ({ oss_key: '', time_point })
