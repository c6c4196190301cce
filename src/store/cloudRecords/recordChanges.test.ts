/*
 * Checks that changes sent to the service reach the list of all records, and when they mark it as
 * stale. The real write functions run against a faked `apiRequest`, and the tests then look at
 * `cloudList` and `isCloudListStale`. Both are shared module state, so they are set anew before
 * each test.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import { renameFolder } from '@/common/records/folderWrites'
import { markAudioRead } from '@/common/records/recordActionApi'
import { changeRecord, moveRecords } from '@/common/records/recordWrites'
import { mapRemoteRecord } from '@/common/records/mapRemoteRecord'
import { apiRequest } from '@/common/request'
import { readAudioListItem } from '@/common/types/records'
import { cloudList } from './cloudList'
import { isCloudListStale, noteLeftPictures, noteRecordChange } from './recordChanges'

// Spying keeps the module's real exports; only `apiRequest` gets a made-up answer below.
vi.mock('@/common/request', { spy: true })

const folder = { public_id: 'fld_1', name: 'Market' }
const attachments = ['att_1', 'att_2'].map((public_id) => {
  return { public_id, file_url: `https://files.test/${public_id}.jpg` }
})
const outputs = [
  { key: 'attachments', total: 2 },
  { key: 'ai_message_count', total: 4 },
]
const records = ['aud_1', 'aud_2'].map((public_id) =>
  mapRemoteRecord(
    readAudioListItem({
      public_id,
      ai_title: 'Planning',
      is_read: 0,
      folder,
      attachments,
      outputs,
    }),
  ),
)

beforeEach(() => {
  // The same objects serve every test: a change has to copy a record, never write into it, or it
  // would leak into the next test.
  cloudList.value = records
  isCloudListStale.value = false
  vi.mocked(apiRequest).mockResolvedValue({ code: 200, message: '', data: null })
})

/**
 * One line per record, such as "Planning,0,Market".
 */
const shown = () =>
  cloudList.value.map((record) => [record.name, record.is_read, record.folder?.name].join())

test('what any page changes at the service, the list of all records shows at once', async () => {
  await changeRecord('aud_1', { action: 'rename', title: 'Summer' })
  await markAudioRead('aud_1')
  expect(shown()).toEqual(['Summer,1,Market', 'Planning,0,Market'])
  await renameFolder('fld_1', 'Fair')
  expect(shown()).toEqual(['Summer,1,Fair', 'Planning,0,Fair'])
  expect(isCloudListStale.value).toBe(false)

  await changeRecord('aud_1', { action: 'delete' })
  expect(shown()).toEqual(['Planning,0,Fair'])
  expect(isCloudListStale.value).toBe(true)
})

test('a card loses the pictures that its record has lost, and stays the same without news', () => {
  // One of two pictures goes, so the total of the attachments falls from 2 to 1, while the other
  // count stays 4.
  noteLeftPictures('aud_1', (id) => id !== 'att_1')
  const [first, second] = cloudList.value
  expect(first?.attachments).toMatchObject([{ public_id: 'att_2' }])
  expect(first?.outputs).toEqual([
    { key: 'attachments', total: 1 },
    { key: 'ai_message_count', total: 4 },
  ])
  expect(second).toBe(records[1])
  const { value: list } = cloudList
  noteLeftPictures('aud_1', () => true)
  // Unread means `is_read` 0, which the record has already, as it has the title. Without a
  // difference even the array must stay the same object.
  noteRecordChange('aud_1', { title: 'Planning', unread: true })
  expect(cloudList.value).toBe(list)
})

test('a change that needs another load asks for it, unless the service refused', async () => {
  vi.mocked(apiRequest).mockResolvedValue({ code: 403, message: '', data: null })
  await moveRecords('fld_2', 'add', ['aud_1'])
  await changeRecord('aud_1', { action: 'delete' })
  // After a 403 neither the records nor the flag may have changed.
  expect([cloudList.value, isCloudListStale.value]).toEqual([records, false])
  vi.mocked(apiRequest).mockResolvedValue({ code: 200, message: '', data: null })
  await moveRecords('fld_2', 'add', ['aud_1'])
  expect(isCloudListStale.value).toBe(true)
})
