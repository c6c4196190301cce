import { afterAll, expect, test, vi } from 'vitest'
import { leaveSpace } from '@/testing/leaveSpace'
import { tellRefusedWrites, type RefusedWrite } from '../diskSpace'
import { appendFile, fileSize, openFiles, readFile, writeFile } from './files'

afterAll(() => leaveSpace())

test('a full disk keeps the old files, fails the write and tells the user once', async () => {
  vi.spyOn(console, 'error').mockReturnValue()
  const told: RefusedWrite[] = []
  tellRefusedWrites((refusal) => told.push(refusal))
  const recording = 'a'.repeat(100_000)
  await writeFile('recording', recording)
  let cancelled: unknown
  const download = new ReadableStream({
    type: 'bytes',
    pull: (controller) => controller.enqueue(new Uint8Array(1_000_000)),
    cancel: (reason) => void (cancelled = reason),
  })

  await leaveSpace(2_000_000)
  const diskFull = { errCode: 1300028 }
  const large = new Blob([new Uint8Array(3_000_000)])
  await expect(appendFile('recording', large)).rejects.toMatchObject(diskFull)
  await expect(writeFile('recording', large)).rejects.toMatchObject(diskFull)
  await expect(writeFile('download', download)).rejects.toMatchObject(diskFull)
  expect(cancelled).toMatchObject(diskFull)
  expect(told).toEqual(['disk full'])
  expect(fileSize('download')).toBe(-1)

  await leaveSpace()
  await appendFile('recording', 'b')
  await openFiles()
  expect(await (await readFile('recording')).text()).toBe(`${recording}b`)
})
