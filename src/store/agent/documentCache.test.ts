import { expect, test } from 'vitest'
import { fileExists, writeFile } from '@/platform/files/files'
import { readStorage, writeStorage } from '@/platform/storage'
import { chatFilesDirectory, dropOldDocuments } from './documentCache'

test('a document that was opened long ago leaves the phone', async () => {
  const daysAgo = (days: number) => `${Date.now() - days * 24 * 60 * 60 * 1000}-1-abcdef`
  const files = [daysAgo(31), daysAgo(29)].map((folder) => {
    const key = `ai-chat-document:v1:somebody:${folder}`
    writeStorage(key, { id: 'art_1', folder, filename: 'Plan.pdf' })
    return { key, path: `${chatFilesDirectory()}/${folder}/Plan.pdf` }
  })
  await Promise.all(files.map(({ path }) => writeFile(path, 'a plan')))
  dropOldDocuments()
  expect(files.map(({ path }) => fileExists(path))).toEqual([false, true])
  expect(files.map(({ key }) => readStorage(key) !== '')).toEqual([false, true])
})
