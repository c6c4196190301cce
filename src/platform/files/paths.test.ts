import { expect, test } from 'vitest'
import { canonicalPath, pathOfAddress } from './paths'

test.each([
  ['/user/attach/1.jpg', '/user/attach/1.jpg'],
  ['file:///cache/a b%20c#?.pdf', '/cache/a b%20c#?.pdf'],
  ['_files/media/network_1.mp4', '/user/_files/media/network_1.mp4'],
  ['/user//attach/./1.jpg/', '/user/attach/1.jpg'],
  ['/user/..\\cache/a…', '/user/..\\cache/a…'],
  ['/user/attach/../../cache/a', ''],
  ['../cache/a', ''],
  ['/username/a', ''],
  ['/etc/passwd', ''],
  ['/', ''],
  ['', ''],
  ['content://media/1', ''],
  ['https://example.com/a', ''],
])('%j is known as %j', (path, canonical) => {
  expect(canonicalPath(path)).toBe(canonical)
})

test('addresses of the phone lead to the same files', () => {
  expect(pathOfAddress('unifile://attach/1.jpg')).toBe('/user/attach/1.jpg')
  expect(pathOfAddress('unicache://../user/1.jpg')).toBe('')
  expect(pathOfAddress('file:///cache/1.jpg')).toBe('/cache/1.jpg')
})
