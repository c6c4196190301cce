/*
 * Stores two texts under one key with a limit of 5 bytes and checks that the refused one leaves
 * the object and its folder as they were.
 */
import { mkdtemp, readdir, readFile, rm } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { Readable } from 'node:stream'
import { expect, test } from 'vitest'
import { contentsOf, objects, storeObject } from './objects.ts'
import { openBareWorld } from './testing/world.ts'

test('an upload that is larger than allowed changes nothing', async () => {
  const objectFolder = await mkdtemp(join(tmpdir(), 'voxiny-objects-'))
  const world = await openBareWorld(undefined, objectFolder)
  const store = (text: string) =>
    storeObject(world, { id: 'app/a.txt', owner: '1' }, Readable.from([Buffer.from(text)]), 5)

  expect(await store('12345')).toBe(true)
  expect(await store('123456')).toBe(false)
  const [object, ...others] = objects(world).all()
  expect(object && (await readFile(contentsOf(world, object), 'utf8'))).toBe('12345')
  expect(others).toEqual([])
  // The refused upload was written under a new name first, so its file must be removed again.
  expect(await readdir(objectFolder)).toEqual([object?.file])
  await rm(objectFolder, { recursive: true })
})
