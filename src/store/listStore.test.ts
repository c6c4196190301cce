/*
 * Drives the local record list through its public functions and checks the list in memory, the
 * JSON text kept in storage and the files on disk. Before each test an empty list is stored and
 * loaded, so a test sees just the records it makes. The folder for recordings is module state that
 * this reset does not touch, so the test that sets it also clears it.
 */
import { beforeEach, expect, test } from 'vitest'
import { fileExists, userDataDir, writeFile } from '@/platform/files/files'
import { readStorage, writeStorage } from '@/platform/storage'
import {
  createLocalRecord,
  deleteLocalRecords,
  findLocalRecord,
  loadLocalList,
  LocalListStore,
  setRecordingTargetFolder,
  updateRecord,
} from './listStore'

const recording = { name: 'Talk', status: 'recording', source: 'recording' } as const

beforeEach(async () => {
  writeStorage('local_list', '[]')
  await loadLocalList()
})

const stored = () => JSON.parse(String(readStorage('local_list')))

test('a change is stored in the turn in which it is made', async () => {
  // Not awaited, so the next line fails if storing ever moves behind an await.
  const creation = createLocalRecord(recording)
  expect(stored()).toMatchObject([{ name: 'Talk' }])
  const { id } = await creation
  void updateRecord(id, { duration: '65', name: 'Walk', recording_session_id: 's' })
  // The id may come as a string. A null name leaves "Walk" in place, whereas an empty session id
  // does replace "s".
  void updateRecord(String(id), { name: null, recording_session_id: '' })
  expect(stored()).toMatchObject([{ id, name: 'Walk', duration: 65, recording_session_id: '' }])
})

test('lists of older versions are read, and one that is not readable is kept apart', async () => {
  writeStorage('local_list', '[{"id":"17","name":"Old"}]')
  await loadLocalList()
  expect(findLocalRecord(17)).toMatchObject({ name: 'Old', file_path: '', origin_path: '' })

  // The first text is cut off and does not parse; the second parses but is no list.
  for (const text of ['[{"id":1', '{}']) {
    writeStorage('local_list', text)
    await loadLocalList()
    await createLocalRecord(recording)
    expect(stored()).toHaveLength(1)
  }
  expect(readStorage('local_list_unreadable')).toEqual(['[{"id":1', '{}'])
})

test('the folder that was chosen gets recordings, not imports', async () => {
  setRecordingTargetFolder('fld_1')
  const imported = { name: 'File', status: 'download', source: 'network' } as const
  expect((await createLocalRecord(recording)).folder_public_id).toBe('fld_1')
  expect((await createLocalRecord(imported)).folder_public_id).toBe('')
  // Without the prefix "fld_" an id counts as no folder.
  setRecordingTargetFolder('something else')
  expect((await createLocalRecord(recording)).folder_public_id).toBe('')
})

test('a deleted record takes its files along, but none that another record needs', async () => {
  const [own, shared] = [`${userDataDir}/own.wav`, `${userDataDir}/shared.wav`]
  await Promise.all([own, shared].map((path) => writeFile(path, 'sound')))
  const { id } = await createLocalRecord({ ...recording, origin_path: own, file_path: shared })
  const other = await createLocalRecord({ ...recording, file_path: shared })

  // Ids that name no record are passed over as long as one matches; the string form of the id
  // matches too.
  await deleteLocalRecords([0, 'none', String(id)])
  expect([own, shared].map(fileExists)).toEqual([false, true])
  expect(LocalListStore.list).toEqual([other])
  await expect(deleteLocalRecords([id])).rejects.toThrow('没有找到要删除的记录')
  await expect(updateRecord(id, { name: 'Gone' })).rejects.toThrow('记录不存在')
})
