import { beforeEach, expect, test, vi } from 'vitest'
import { renameFolder } from '@/common/records/folderWrites'
import { markAudioRead } from '@/common/records/recordActionApi'
import { changeRecord, moveRecords } from '@/common/records/recordWrites'
import { mapRemoteRecord } from '@/common/records/mapRemoteRecord'
import { apiRequest } from '@/common/request'
import { readAudioListItem } from '@/common/types/records'
import { cloudList } from './cloudList'
import { isCloudListStale } from './recordChanges'

vi.mock('@/common/request', { spy: true })

const folder = { public_id: 'fld_1', name: 'Market' }
const records = ['aud_1', 'aud_2'].map((public_id) =>
  mapRemoteRecord(readAudioListItem({ public_id, ai_title: 'Planning', is_read: 0, folder })),
)

beforeEach(() => {
  cloudList.value = records
  isCloudListStale.value = false
  vi.mocked(apiRequest).mockResolvedValue({ code: 200, message: '', data: null })
})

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

test('a change that needs another load asks for it, unless the service refused', async () => {
  vi.mocked(apiRequest).mockResolvedValue({ code: 403, message: '', data: null })
  await moveRecords('fld_2', 'add', ['aud_1'])
  await changeRecord('aud_1', { action: 'delete' })
  expect([cloudList.value, isCloudListStale.value]).toEqual([records, false])
  vi.mocked(apiRequest).mockResolvedValue({ code: 200, message: '', data: null })
  await moveRecords('fld_2', 'add', ['aud_1'])
  expect(isCloudListStale.value).toBe(true)
})
