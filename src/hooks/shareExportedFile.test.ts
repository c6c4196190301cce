/*
 * Follows an exported file and a recording through sharing, with the share sheet replaced by one
 * that reports success and the clock under the test's control.
 */
import { expect, onTestFinished, test, vi } from 'vitest'
import { PathGenerator } from '@/common/fileManager'
import { fileExists, userDataDir, writeFile } from '@/platform/files/files'
import { shareFile } from '@/platform/shareSheet'
import { shareExportedFile } from './shareExportedFile'

vi.mock('@/platform/shareSheet', { spy: true })

test('an export leaves the phone once the other app has read it, a recording never', async () => {
  vi.mocked(shareFile).mockResolvedValue('shared')
  const exported = PathGenerator.getConvertFilePath('Plans.pdf')
  const recorded = `${userDataDir}/recordings/1.m4a`
  await Promise.all([exported, recorded].map((path) => writeFile(path, 'a file')))
  vi.useFakeTimers()
  onTestFinished(() => void vi.useRealTimers())
  await shareExportedFile(recorded)
  await shareExportedFile(exported)
  vi.advanceTimersByTime(500_000)
  // The same name, exported again.
  await shareExportedFile(exported)
  // The second share has cancelled the first deletion, which would be due by now. Its own wait
  // began 500 seconds ago and has to end within the next 100.
  vi.advanceTimersByTime(500_000)
  expect(fileExists(exported)).toBe(true)
  vi.advanceTimersByTime(100_000)
  expect([exported, recorded].map(fileExists)).toEqual([false, true])
})
