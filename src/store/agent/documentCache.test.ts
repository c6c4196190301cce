/*
 * Checks which downloaded documents are dropped by age and by space. `keepDocuments` stores
 * records and files as the cache does, and the function it returns tells which files are left,
 * while making sure that a record and its file go together.
 */
import { expect, test } from 'vitest'
import { fileExists, writeFile } from '@/platform/files/files'
import { readStorage, writeStorage } from '@/platform/storage'
import { chatFilesDirectory, dropOldDocuments, forgetOtherDocuments } from './documentCache'

/** Files that were downloaded then, by the space to which they belong. */
async function keepDocuments(documents: [scope: string, time: number][]) {
  const files = documents.map(([scope, time], index) => {
    // The time comes first because the age is read from the leading digits; the index keeps
    // folders apart that share a time.
    const folder = `${time}-${index}-abcdef`
    const key = `ai-chat-document:v1:${encodeURIComponent(scope)}:art_${index}`
    writeStorage(key, { id: 'art_1', folder, filename: 'Plan.pdf' })
    return { key, path: `${chatFilesDirectory()}/${folder}/Plan.pdf` }
  })
  await Promise.all(files.map(({ path }) => writeFile(path, 'a plan')))
  return () => {
    const left = files.map(({ path }) => fileExists(path))
    expect(files.map(({ key }) => readStorage(key) !== '')).toEqual(left)
    return left
  }
}

test('a document that was opened long ago leaves the phone', async () => {
  // The limit is 30 days, so 31 is over it and 29 is not.
  const daysAgo = (days: number) => Date.now() - days * 24 * 60 * 60 * 1000
  const left = await keepDocuments([
    ['somebody', daysAgo(31)],
    ['somebody', daysAgo(29)],
  ])
  dropOldDocuments()
  expect(left()).toEqual([false, true])
})

test('so do those of a team that their user has left, and all once the account has ended', async () => {
  const scopes = [
    ['u1', ''],
    ['u1', 'a'],
    ['u1', 'b'],
    ['u2', 'b'],
  ].map(([account, teamId]) => JSON.stringify({ account, teamId, server: 'https://a.b/' }))
  const left = await keepDocuments(scopes.map((scope) => [scope, Date.now()]))
  // The third goes since "b" is not listed; the fourth is in "b" too, but belongs to another
  // account.
  forgetOtherDocuments('u1', ['', 'a'])
  expect(left()).toEqual([true, true, false, true])
  forgetOtherDocuments('u1', [])
  expect(left()).toEqual([false, false, false, true])
})
