/*
 * Runs the hydrator against a scripted service that notes which calls were asked, so that the
 * tests can check both the result and how often the service was needed. Files are really written
 * and recorded in storage, which is why one group looks at paths, versions and left-overs. The
 * later tests complete a whole list of resources and refuse a document that has no file.
 */
import { beforeEach, describe, expect, test } from 'vitest'
import type { AgentApi } from '@/common/agent/agentApi'
import type { AgentResource } from '@/common/agent/agentRecords'
import { cacheDir, fileExists, filesIn, readFile, deleteFile } from '@/platform/files/files'
import { removeStorage, storageKeys, writeStorage } from '@/platform/storage'
import { scriptedAssistant } from '@/testing/assistant'
import { addressAnswering } from '@/testing/oddAnswers'
import { documentCacheKey, dropOldDocuments, findCachedDocument } from './documentCache'
import { createAgentResourceHydrator } from './resourceHydrator'

// A copy recorded by one test would otherwise be found by the next, as many of them open the same
// f1.
beforeEach(() => storageKeys().forEach(removeStorage))

const plan: AgentResource = { id: 'f1', kind: 'document', title: 'Plan', fileType: 'pdf' }
const text = async (path = '') => (await readFile(path)).text()

/**
 * Answers given in api replace the default ones by name. An answer of null stands for a refusal
 * and becomes code 404, anything else is wrapped with 200.
 */
function openFiles(api: Record<string, (...given: never[]) => unknown> = {}) {
  const asked: string[] = []
  const reply = (data: unknown, code = 200) => ({ code, message: '', data })
  const answers: Record<string, (...given: never[]) => unknown> = {
    resources: () => ({ items: [] }),
    artifact: (id: string) => (id === 'gone' ? null : { public_id: id }),
    artifactPreview: () => ({ url: addressAnswering({ parts: ['the file'] }), expires_in: 600 }),
    ...api,
  }
  const calls = Object.entries(answers).map(([name, answer]) => [
    name,
    async (_owner: unknown, ...given: never[]) => {
      asked.push(name)
      const data = answer(...given)
      return reply(data, data === null ? 404 : 200)
    },
  ])
  const { hooks, world } = scriptedAssistant()
  const hydrator = createAgentResourceHydrator({
    ...hooks,
    api: Object.fromEntries(calls) as AgentApi,
  })
  return { hydrator, asked, world, hooks }
}

describe('a file', () => {
  test('is fetched once for all who open it, and found again later', async () => {
    const { hydrator, asked, hooks } = openFiles()
    // Both calls start before either has an answer, so they must share one request and end at one
    // path.
    const [one, other] = await Promise.all([
      hydrator.prepareFile(plan, ''),
      hydrator.prepareFile(plan, ''),
    ])
    expect(one.localFilePath).toBe(other.localFilePath)
    expect(one.localFilePath).toMatch(/\/chat-files\/[\w-]+\/Plan\.pdf$/)
    expect(await text(one.localFilePath)).toBe('the file')
    await hydrator.prepareDocument(plan, '')
    expect(asked.filter((name) => name === 'artifactPreview')).toHaveLength(1)

    // The record in storage is not enough: once the file itself is gone, the copy no longer
    // counts.
    deleteFile(one.localFilePath ?? '')
    expect(findCachedDocument(hooks.owner(), plan)).toBeUndefined()
  })

  test('of a newer version is fetched anew, beside the older one until the next start', async () => {
    const { hydrator } = openFiles()
    const old = await hydrator.prepareFile({ ...plan, fileVersion: 2 }, '')
    const latest = await hydrator.prepareFile({ ...plan, fileVersion: 3 }, '')
    expect(latest.localFilePath).not.toBe(old.localFilePath)
    expect(fileExists(old.localFilePath ?? '')).toBe(true)
    // Asking for version 2 again yields the copy of version 3, since the newer one took over the
    // record.
    const found = await hydrator.prepareFile({ ...plan, fileVersion: 2 }, '')
    expect(found.localFilePath).toBe(latest.localFilePath)
    dropOldDocuments()
    const left = [old, latest].map(({ localFilePath = '' }) => fileExists(localFilePath))
    expect(left).toEqual([false, true])
  })

  // Columns are title, file type and resulting name. An extension that already fits the type is
  // kept as written, such as JPEG for jpg; otherwise one is added, and a title with nothing usable
  // becomes file.
  test.each([
    ['a/b:c.JPEG', 'jpg', 'a_b_c.JPEG'],
    ['...', 'pdf', 'file.pdf'],
    ['page.htm', 'html', 'page.htm'],
    ['notes', 'md', 'notes.md'],
    ['notes.md', 'markdown', 'notes.md'],
  ])('called %j goes into a %s', async (title, fileType, name) => {
    const { hydrator } = openFiles()
    const { localFilePath } = await hydrator.prepareFile({ ...plan, title, fileType }, '')
    expect(localFilePath?.split('/').at(-1)).toBe(name)
  })

  test('that cannot be had leaves nothing behind', async () => {
    const before = filesIn(cacheDir)
    const url = addressAnswering({ status: 500 })
    const { hydrator, asked } = openFiles({ artifactPreview: () => ({ url }) })
    await expect(hydrator.prepareFile(plan, '')).rejects.toThrow('File download failed')
    await expect(hydrator.prepareFile(plan, '')).rejects.toThrow('File download failed')
    // The failure is not remembered, so the second attempt asks for a fresh address.
    expect(asked.filter((name) => name === 'artifactPreview')).toHaveLength(2)
    expect(filesIn(cacheDir)).toEqual(before)
  })

  test('is not handed to somebody else who is signed in by then', async () => {
    const { hydrator, world } = openFiles()
    const fetching = hydrator.prepareFile(plan, '')
    // Changed before the first answer arrives. The pattern ignores case because resolver and
    // hydrator word the error differently.
    world.owner.key = '2'
    await expect(fetching).rejects.toThrow(/stale/i)
  })

  test('is looked for only where files of the chat are', () => {
    const { hooks } = openFiles()
    const find = (record: object) => {
      // Writes the record straight into storage, to try folders and names that point elsewhere or
      // are hidden.
      writeStorage(documentCacheKey(hooks.owner(), 'f1'), { id: 'f1', ...record })
      return findCachedDocument(hooks.owner(), plan)
    }
    expect(find({ folder: '../..', filename: 'token' })).toBeUndefined()
    expect(find({ folder: 'a', filename: '.hidden' })).toBeUndefined()
    expect(find({ folder: '', filename: 'a/b.pdf', fileType: 'pdf' })).toBeUndefined()
  })
})

test('what messages name is completed from the list of the conversation, else by itself', async () => {
  const items = [
    { ref: 'r1', type: 'audio', audio_public_id: 'aud_1', title: 'Talk' },
    { ref: 'p1', type: 'image', public_id: 'p1', title: 'Photo' },
    { ref: 'v1', type: 'video' },
  ]
  const { hydrator, asked } = openFiles({
    resources: () => ({ items }),
    audioDetail: () => ({ public_id: 'aud_2', ai_title: 'Another' }),
    artifactPreview: () => ({ url: 'https://example.org/p1', expires_in: 600 }),
  })
  // Five of the six are of a kind that gets completed, so they go in two groups; the note is left
  // alone. main_audio counts as no title, mine keeps its own picture, and gone is refused without
  // spoiling the others.
  const named: AgentResource[] = [
    { id: 'aud_1', kind: 'audio', title: 'main_audio' },
    { id: 'aud_2', kind: 'audio', title: '' },
    { id: 'p1', kind: 'image', title: '' },
    { id: 'mine', kind: 'image', title: 'Mine', previewUrl: '/cache/mine.png' },
    { id: 'gone', kind: 'document', title: 'Gone' },
    { id: 'n1', kind: 'note', title: '' },
  ]
  await hydrator.hydrate(named, 'c1')
  expect(named).toMatchObject([
    { title: 'Talk', previewLoading: false },
    { title: 'Another' },
    { title: 'Photo', previewUrl: 'https://example.org/p1' },
    { title: 'Mine' },
    { title: 'Gone', previewError: { kind: 'forbidden' } },
    { title: '' },
  ])
  expect(asked.filter((name) => name === 'resources')).toHaveLength(1)
  const before = asked.length
  // The first three have a title or an address that has not run out, so nothing is asked again.
  await hydrator.hydrate(named.slice(0, 3), 'c1')
  expect(asked).toHaveLength(before)
})

test('a document without a file is not opened', async () => {
  // Its storage type alone makes the hydrator give up, before a preview address is asked for.
  const { hydrator } = openFiles({ artifact: () => ({ public_id: 'f1', storage_type: 'mongo' }) })
  await expect(hydrator.prepareDocument(plan, '')).rejects.toMatchObject({
    detail: { kind: 'failed' },
  })
})
