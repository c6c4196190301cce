import { expect, test } from 'vitest'
import { fileBaseName, fileExtension } from './paths'

test.each([
  ['/user/v1.2/meeting', 'meeting', ''],
  ['/user/meeting.final.m4a', 'meeting.final.m4a', 'm4a'],
  ['C:\\Music\\meeting.WAV', 'meeting.WAV', 'WAV'],
  ['.m4a', '.m4a', 'm4a'],
  ['/user/', '', ''],
])('%s is the file "%s" with the extension "%s"', (path, name, extension) => {
  expect(fileBaseName(path)).toBe(name)
  expect(fileExtension(path)).toBe(extension)
})
