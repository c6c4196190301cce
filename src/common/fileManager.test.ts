/*
 * Runs FileManager against the platform's file functions rather than mocks of them, apart from one
 * copy that is made to fail. The tests cover appending, the accepted forms of a path, the errors
 * callers rely on and the fallback for copying. Space limits set through leaveSpace outlast a
 * single call, so they are lifted again afterwards.
 */
import { afterAll, beforeEach, expect, test, vi } from 'vitest'
import { userDataDir } from '@/platform/files/files'
import { leaveSpace } from '@/testing/leaveSpace'
import { FileManager, PathGenerator } from './fileManager'

beforeEach(() => {
  vi.spyOn(console, 'log').mockReturnValue()
  vi.spyOn(console, 'error').mockReturnValue()
})
// Lifts the limit even when the first test stops before its own call does.
afterAll(() => leaveSpace())

test('a transcript grows from its first sentence, and a failed append leaves it whole', async () => {
  const path = PathGenerator.getTranscriptionFilePath('session_12')
  expect(path).toBe(`${userDataDir}/transcription/session_12.txt`)
  // Neither append waits for the other, so both can find the file missing; the text must still
  // come out in the order of the calls.
  await Promise.all([
    FileManager.appendText(path, '{"text":"你', 'utf-8'),
    FileManager.appendText(path, '好"},', 'utf-8'),
  ])
  await leaveSpace(1_000_000)
  const tooLong = FileManager.appendText(path, 'x'.repeat(2_000_000), 'utf-8')
  await expect(tooLong).rejects.toMatchObject({ errCode: 1300028 })
  await leaveSpace()
  await FileManager.appendText(path, '{"text":"bye"},', 'utf-8')
  expect(await FileManager.readText(path)).toBe('{"text":"你好"},{"text":"bye"},')
})

test('files are found, measured and deleted in every form of their path', async () => {
  for (const path of [`${userDataDir}/a/1.txt`, `file://${userDataDir}/a/1.txt`, 'a/1.txt']) {
    // These eight base64 characters decode to the four bytes 1, 2, 3 and 255, hence the size of 4
    // below.
    expect(await FileManager.writeText(path, 'AQID/w==', 'base64')).toBe(path)
    expect(await FileManager.getFileSize(path)).toMatchObject({ size: 4 })
    expect(FileManager.fileExistsSync(path) && (await FileManager.fileExists(path))).toBe(true)
    await FileManager.deleteFile(path)
    expect(FileManager.fileExistsSync(path) || (await FileManager.fileExists(path))).toBe(false)
  }
})

test('a missing file fails in the words that callers know', async () => {
  const path = `${userDataDir}/missing`
  await expect(FileManager.getFileSize(path)).rejects.toThrow('getFileInfo:fail file not exist')
  await expect(FileManager.deleteFile(path)).rejects.toThrow('deleteFile:fail')
  const noSuchFile = { errCode: 1300002 }
  await expect(FileManager.getFileSize('missing')).rejects.toMatchObject(noSuchFile)
  await expect(FileManager.deleteFile('missing')).rejects.toMatchObject(noSuchFile)
  await expect(FileManager.copyFileResilient('missing', 'x')).rejects.toMatchObject(noSuchFile)
  await expect(FileManager.rename('missing', 'x')).rejects.toMatchObject(noSuchFile)
  await expect(FileManager.createDirectory('missing/x', false)).rejects.toMatchObject(noSuchFile)
})

test('an attachment that can’t be copied is read and written, else the copy’s error counts', async () => {
  const copyError = new Error('copyFile:fail')
  // The spy takes effect because copyFileResilient calls copyFile through the FileManager object.
  vi.spyOn(FileManager, 'copyFile').mockRejectedValue(copyError)
  await FileManager.writeText('picked.jpg', 'picture', 'utf-8')
  await FileManager.copyFileResilient('picked.jpg', 'attach/1_0.jpg')
  expect(await FileManager.readText('attach/1_0.jpg')).toBe('picture')
  // Reading the source fails here too, and that second error is dropped in favour of the first.
  await expect(FileManager.copyFileResilient('missing', 'x')).rejects.toBe(copyError)
})
