import { mkdir, mkdtemp, readFile, rm, writeFile } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { afterEach, beforeEach, expect, test } from 'vitest'
import { table, type World } from '../world.ts'
import { openState } from './state.ts'

interface Folder {
  id: string
  name: string
  tags: string[]
}

const folders = table<Folder>('folders')
const work = { id: 'fld_1', name: 'Work\n"一"', tags: ['a'] }
const home = { id: 'fld_2', name: 'Home', tags: [] }

let folder: string
let file: string
let world: World
beforeEach(async () => {
  folder = await mkdtemp(join(tmpdir(), 'voxiny-state-'))
  file = join(folder, 'state.jsonl')
  world = await open()
})
afterEach(async () => {
  await world.state.saved()
  await rm(folder, { recursive: true })
})

async function open(): Promise<World> {
  return { region: 'mainland', state: await openState(file), objectFolder: '', tell: () => {} }
}

test('what was saved is there after a restart', async () => {
  folders(world).put(work)
  folders(world).put(home)
  folders(world).put({ ...work, tags: ['b'] })
  folders(world).remove('fld_2')
  await world.state.saved()
  expect(folders(await open()).all()).toEqual([{ ...work, tags: ['b'] }])
})

test('what the disk refuses is told to everybody who waits, and forgotten', async () => {
  folders(world).put(work)
  await world.state.saved()
  await rm(folder, { recursive: true })

  folders(world).put({ ...work, name: 'Lost' })
  const first = world.state.saved()
  await Promise.resolve()
  folders(world).put(home)
  const second = world.state.saved()
  await expect(first).rejects.toThrow('ENOENT')
  await expect(second).rejects.toThrow('ENOENT')
  expect(folders(world).all()).toEqual([work])

  await mkdir(folder)
  folders(world).put(home)
  await world.state.saved()
  expect(folders(await open()).all()).toEqual([work, home])
})

test('work that throws leaves nothing of what it wrote', async () => {
  folders(world).put(work)
  const fail = () => {
    folders(world).put({ ...work, name: 'Half' })
    folders(world).remove('fld_1')
    throw new Error('a fault')
  }
  expect(() => world.state.wholly(fail)).toThrow('a fault')
  expect(folders(world).all()).toEqual([work])
})

test('a row can only be replaced, since a change in place would never be saved', () => {
  folders(world).put(work)
  expect(() => folders(world).get('fld_1')?.tags.push('b')).toThrow(TypeError)
})

test.each([
  ['cut off', (text: string) => text.slice(0, -20), 'damaged'],
  ['without its last row', (text: string) => text.replace(/[^\n]*\n$/, ''), 'damaged'],
  ['with a broken row', (text: string) => text.replace('["folders"', '["folders'), 'damaged'],
  ['empty', () => '', 'damaged'],
  ['from the future', (text: string) => text.replace('"format":1', '"format":2'), 'newer version'],
])('a file that is %s is left alone', async (_name, change, problem) => {
  folders(world).put(work)
  folders(world).put(home)
  await world.state.saved()
  const text = change(await readFile(file, 'utf8'))
  await writeFile(file, text)
  await expect(open()).rejects.toThrow(problem)
  expect(await readFile(file, 'utf8')).toBe(text)
})
