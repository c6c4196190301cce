/*
 * Checks that the first temporary path of a start clears out old folders that the storage does not
 * mention.
 */
import { expect, test } from 'vitest'
import { fileExists, filesIn, writeFile } from './files/files'
import { writeStorage } from './storage'
import { temporaryPath } from './temporaryFiles'

test('what an earlier start left goes, unless the app remembers it in any form', async () => {
  // Built by hand, since `temporaryPath` would already tidy up.
  const left = ['a.mp4', 'b "1".m4a', 'c 2.jpg'].map(
    (name) => `/cache/temporary/${crypto.randomUUID()}/${name}`,
  )
  const [forgotten = '', remembered = '', encoded = ''] = left
  for (const path of left) await writeFile(path, 'x')
  writeStorage('local_list', JSON.stringify([{ file_path: remembered }]))
  // Encoding changes the slashes and the space, but not the UUID that is searched for.
  writeStorage('draft', { picture: encodeURIComponent(encoded) })

  await writeFile(temporaryPath('new.m4a'), 'x')

  expect(fileExists(forgotten.replace('/a.mp4', ''))).toBe(false)
  expect(filesIn('/cache')).toHaveLength(3)
  expect(fileExists(remembered) && fileExists(encoded)).toBe(true)
})
