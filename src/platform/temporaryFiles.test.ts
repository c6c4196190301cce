import { expect, test } from 'vitest'
import { fileExists, openFiles, writeFile } from './files/files'
import { writeStorage } from './storage'
import { temporaryPath } from './temporaryFiles'

test('what an earlier start left goes, unless the app remembers it', async () => {
  await openFiles()
  const [forgotten, remembered] = ['/cache/temporary/1a/a.mp4', '/cache/temporary/2b/b "1".m4a']
  await writeFile(forgotten, 'a')
  await writeFile(remembered, 'b')
  writeStorage('local_list', JSON.stringify([{ file_path: remembered }]))

  await writeFile(temporaryPath('c.m4a'), 'c')

  expect(fileExists(forgotten)).toBe(false)
  expect(fileExists(remembered)).toBe(true)
})
