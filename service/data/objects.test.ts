import { mkdtemp, readdir, readFile, rm } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { Readable } from 'node:stream'
import { setImmediate } from 'node:timers/promises'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { openBareWorld } from '../testing/world.ts'
import type { World } from '../world.ts'
import { accountOfOwner, accounts } from './accounts.ts'
import { moveObject, objects, removeForgottenUploads, storeObject } from './objects.ts'
import { attachments, newRecord, records } from './records.ts'
import { emptyEndedSpaces, endSpace } from './spaces.ts'

let world: World
const store = (owner: string, contents: Iterable<string> | AsyncIterable<string>) =>
  storeObject(
    world,
    { id: 'app/a.txt', owner, space: owner },
    Readable.from(contents).map(Buffer.from),
    5,
  )

beforeEach(async () => {
  world = await openBareWorld(undefined, await mkdtemp(join(tmpdir(), 'voxiny-objects-')))
})
afterEach(() => rm(world.objectFolder, { recursive: true }))

/** Of all files in the folder, also those that no object names. */
async function storedTexts() {
  const files = await readdir(world.objectFolder)
  return Promise.all(files.map((file) => readFile(join(world.objectFolder, file), 'utf8')))
}

test('an upload that is larger than allowed changes nothing', async () => {
  expect(await store('1', ['12345'])).toBe('stored')
  expect(await store('1', ['123456'])).toBe('too large')
  expect(await storedTexts()).toEqual(['12345'])
})

test('an upload that began sooner never replaces what another account has stored', async () => {
  async function* slowly() {
    yield 'evil'
    expect(await store('1', ['12345'])).toBe('stored')
  }
  expect(await store('2', slowly())).toBe('taken')
  expect(await storedTexts()).toEqual(['12345'])
})

test('an upload that nothing names goes after 30 days, and no other', async () => {
  const keys = ['sound', 'live', 'picture', 'avatar', 'forgotten'].map((name) => `app/${name}`)
  const [sound = '', liveTranscript = '', picture = '', avatar = ''] = keys
  for (const id of [...keys, 'made/art_1.pdf', 'connected/1.json']) {
    await storeObject(world, { id, owner: '1', space: '1' }, Readable.from([Buffer.from(id)]), 99)
  }
  // One from before uploads had a time.
  objects(world).put({ id: 'app/old', owner: '1', space: '1', file: 'old' })
  const record = newRecord({ space: '1', manager: '1', sound, liveTranscript })
  records(world).put(record)
  attachments(world).put({ id: 'att_1', record: record.id, key: picture, time: 0 })
  accounts(world).put({ ...accountOfOwner(world, 'phone', '13800000001'), avatar })
  const kept = () => Array.from(objects(world).all(), ({ id }) => id)

  const all = kept()
  await removeForgottenUploads(world)
  expect(kept()).toEqual(all)
  vi.useFakeTimers({ toFake: ['Date'], now: Date.now() + 31 * 24 * 60 * 60 * 1000 })
  objects(world).put({ id: 'app/new', owner: '1', space: '1', file: 'new', storedAt: Date.now() })
  await removeForgottenUploads(world)
  vi.useRealTimers()
  const gone = ['app/forgotten', 'app/old']
  expect(kept()).toEqual([...all.filter((id) => !gone.includes(id)), 'app/new'])
  expect(await storedTexts()).not.toContain('app/forgotten')
})

test('what moves to another space while its old one is emptied stays', async () => {
  const keys = Array.from({ length: 101 }, (_, number) => `app/original/${number}.wav`)
  for (const id of keys) objects(world).put({ id, owner: '1', space: 'team', file: id })
  endSpace(world, 'team')
  const emptied = emptyEndedSpaces(world)
  await setImmediate()
  const last = keys.at(-1) ?? ''
  moveObject(world, last, '1')
  await emptied
  expect(keys.filter((key) => objects(world).get(key))).toEqual([last])
})
