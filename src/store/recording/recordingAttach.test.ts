import { beforeEach, expect, test } from 'vitest'
import { hostFor } from '@/common/hosts'
import { readFile, writeFile } from '@/platform/files/files'
import { signIn } from '@/testing/signIn'
import { createLocalRecord, findLocalRecord } from '../listStore'
import { storedUserToken } from '../workspaceSession'
import {
  addRecordingImage,
  removeRecordingImage,
  resolveRecordingImage,
  uploadRecordingImages,
} from './recordingAttach'
import { attachPoints } from './recordingState'

let id = 0
beforeEach(async () => {
  attachPoints.value = []
  id = (await createLocalRecord({ name: 'Talk', status: 'recording', source: 'recording' })).id
  await Promise.all(['a', 'b', 'c'].map((name) => writeFile(`/cache/${name}.png`, name)))
})

const times = () => attachPoints.value.map(({ time_point }) => time_point)
const pictureAt = async (time: number) => (await readFile(resolveRecordingImage(time, id))).text()

test('pictures of the same moment stand side by side, and the record names those that are left', async () => {
  await Promise.all([
    addRecordingImage('/cache/a.png', 5000, id),
    addRecordingImage('unicache://b.png', 5000, id),
  ])
  await addRecordingImage('/cache/c.png', 5000, id)
  expect(times()).toEqual([5000, 5001, 5002])
  expect(await Promise.all(times().map(pictureAt))).toEqual(['a', 'b', 'c'])

  removeRecordingImage(5001, id)
  expect(resolveRecordingImage(5001, id)).toBe('')
  expect(findLocalRecord(id)?.attach).toEqual([
    { oss_key: '', time_point: 5000 },
    { oss_key: '', time_point: 5002 },
  ])
})

test.each([
  ['a picture without a record', '/cache/a.png', 0],
  ['a file outside the app', '/etc/../cache/a.png', 1],
  ['a file that is gone', '/cache/gone.png', 1],
])('%s is refused', async (_what, source, hasRecord) => {
  await expect(addRecordingImage(source, 1000, hasRecord && id)).rejects.toThrow('Failed to copy')
  expect([times(), findLocalRecord(id)?.attach]).toEqual([[], []])
})

test('each picture gets the key of its own upload', async () => {
  await signIn()
  await addRecordingImage('/cache/a.png', 1000, id)
  await addRecordingImage('/cache/b.png', 2000, id)
  const attach = await uploadRecordingImages(id, storedUserToken(), hostFor('api'))
  expect(attach.map(({ oss_key }) => oss_key)).toEqual([
    expect.stringContaining('attach'),
    expect.stringContaining('attach'),
  ])
  expect(attach[0]?.oss_key).not.toBe(attach[1]?.oss_key)
  expect(attachPoints.value).toEqual(attach)
})
