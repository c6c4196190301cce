/*
 * Checks how paths are taken apart and how a title becomes a file name, with separators of both
 * kinds, leading dots and over-long titles.
 */
import { expect, test } from 'vitest'
import { fileBaseName, fileExtension, safeFileName } from './paths'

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

// "会" takes 3 bytes in UTF-8, so 66 of them fill 198 of the 200 bytes and a 67th would not fit.
test.each([
  ['Plan/B: "v1.2"', 'm4a', 'Plan_B_ _v1.2_.m4a'],
  ['Talk.M4A', 'm4a', 'Talk.m4a'],
  ['..', 'mp3', 'audio.mp3'],
  [' .hidden ', '', 'hidden'],
  ['👨‍👩‍👧 \u202etrip', 'm4a', '👨‍👩‍👧 _trip.m4a'],
  ['会'.repeat(200), '../wav', `${'会'.repeat(66)}.wav`],
])('a file of the title "%s" leaves the app with a name that every system takes', (...given) => {
  const [title, extension, name] = given
  expect(safeFileName(title, extension, 'audio')).toBe(name)
})
