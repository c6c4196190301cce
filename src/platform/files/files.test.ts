import { expect, test } from 'vitest'
import { appendFile, fileSize, readFile, writeFile } from './files'
test('x', async () => {
  await writeFile('a.txt', 'abc')
  await appendFile('a.txt', 'def')
  expect(fileSize('/user/a.txt')).toBe(6)
  expect(await (await readFile('a.txt')).text()).toBe('abcdef')
})
