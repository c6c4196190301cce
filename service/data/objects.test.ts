import { mkdtemp, readdir, readFile, rm } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { Readable } from 'node:stream'
import { afterEach, beforeEach, expect, test } from 'vitest'
import { storeObject } from './objects.ts'
import { openBareWorld } from '../testing/world.ts'
import type { World } from '../world.ts'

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
