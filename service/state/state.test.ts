/*
 * Runs the state against a real file in a temporary folder. Before each test a fresh folder, file,
 * world and save tracker are put into shared variables; the test then writes rows, awaits the
 * tracker and mostly opens the same file again, as a restarted service would. Some tests damage
 * the file or take its folder away in between.
 */
import { appendFile, mkdtemp, readFile, rename, rm, stat, writeFile } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { afterEach, beforeEach, expect, test } from 'vitest'
import { openBareWorld } from '../testing/world.ts'
import { table, type World } from '../world.ts'

interface Folder {
  id: string
  name: string
  tags: string[]
}

const folders = table<Folder>('folders')
/**
 * The line break is escaped by `JSON.stringify`, so the row stays on one line of the file, while
 * the wide characters make its length in bytes differ from that in characters.
 */
const work = { id: 'fld_1', name: 'Work\n"一"\u2028', tags: ['a'] }
const home = { id: 'fld_2', name: 'Home', tags: [] }

let folder: string
let file: string
let world: World
let saved: () => Promise<void>
beforeEach(async () => {
  folder = await mkdtemp(join(tmpdir(), 'voxiny-state-'))
  file = join(folder, 'state.jsonl')
  world = await open()
  saved = world.state.trackSaves()
})
// Without `force` this fails on a missing folder, so a test that renames it has to rename it back.
afterEach(() => rm(folder, { recursive: true }))

const open = () => openBareWorld(file)

test('what was saved is there after a restart', async () => {
  folders(world).put(work)
  await saved()
  // No `await` stands between these three writes, so they reach the file as one line.
  folders(world).put(home)
  folders(world).put({ ...work, tags: ['b'] })
  folders(world).remove('fld_2')
  await saved()
  expect(folders(await open()).all()).toEqual([{ ...work, tags: ['b'] }])
})

test('a save that was cut off by a kill is forgotten, and the next one is not', async () => {
  folders(world).put(work)
  await saved()
  // This piece has no line end, so reading passes over it. If it counted, `fld_1` would be
  // removed.
  await appendFile(file, '[["folders","fld_1"],["folders","fld_2",{"id":"fld_2","na')
  const restarted = await open()
  expect(folders(restarted).all()).toEqual([work])
  const savedAgain = restarted.state.trackSaves()
  folders(restarted).put(home)
  await savedAgain()
  expect(folders(await open()).all()).toEqual([work, home])
})

test('the file does not grow for ever', async () => {
  const sentences = 'x'.repeat(300_000)
  // Each round adds about 300 kB, 6 MB in all. The limit starts near 1.05 MB, so the fifth save
  // shortens the file to about 0.3 MB; the limit is then near 1.65 MB.
  for (let version = 0; version < 20; version++) {
    folders(world).put({ ...work, name: sentences + version })
    folders(world).put({ ...home, name: String(version) })
    await saved()
  }
  expect((await stat(file)).size).toBeLessThan(3_000_000)
  const names = folders(await open())
    .all()
    .map(({ name }) => name)
  expect(names).toEqual([`${sentences}19`, '19'])
})

test('what the disk refuses is told to all who may have seen it, and forgotten', async () => {
  folders(world).put(work)
  await saved()
  await rename(folder, `${folder}-gone`)

  folders(world).put({ ...work, name: 'Lost' })
  const savedForReader = world.state.trackSaves()
  // Lets the save of 'Lost' begin, so that `home` comes too late for it. Its failure undoes both,
  // the latest first.
  await Promise.resolve()
  folders(world).put(home)
  await expect(savedForReader()).rejects.toThrow('ENOENT')
  expect(folders(world).all()).toEqual([work])

  await rename(`${folder}-gone`, folder)
  // A tracker compares with the refusal known when it was made: this one ignores the old refusal,
  // while `saved` from before it keeps failing.
  const savedLater = world.state.trackSaves()
  folders(world).put(home)
  await savedLater()
  expect(folders(await open()).all()).toEqual([work, home])
  await expect(saved()).rejects.toThrow('ENOENT')
})

test('work that throws leaves nothing of what it wrote', async () => {
  folders(world).put(work)
  const fail = () => {
    folders(world).put({ ...work, name: 'Half' })
    folders(world).remove('fld_1')
    throw new Error('a fault')
  }
  // Undoing goes backwards: first 'Half' returns, then `work`, which was written before and stays.
  expect(() => world.state.allOrNothing(fail)).toThrow('a fault')
  expect(folders(world).all()).toEqual([work])
  await saved()
})

test('a row can only be replaced, since a change in place would never be saved', async () => {
  folders(world).put(work)
  expect(() => folders(world).get('fld_1')?.tags.push('b')).toThrow(TypeError)
  await saved()
})

const text = `{"format":1,"rows":2}
[["folders","fld_1",{"id":"fld_1"}]]
[["folders","fld_2",{"id":"fld_2"}]]
`

// The first two leave one row where the head promises two, the third is no JSON, and the fourth
// has no head.
test.each([
  ['cut off', text.slice(0, -20), 'damaged'],
  ['without its last row', text.replace(/[^\n]*\n$/, ''), 'damaged'],
  ['with a broken row', text.replace('"fld_1"', 'fld_1'), 'damaged'],
  ['empty', '', 'damaged'],
  ['from the future', text.replace('"format":1', '"format":2'), 'newer version'],
])('a file that is %s is left alone', async (_name, damaged, problem) => {
  await writeFile(file, text)
  expect(folders(await open()).all()).toHaveLength(2)
  await writeFile(file, damaged)
  await expect(open()).rejects.toThrow(problem)
  expect(await readFile(file, 'utf8')).toBe(damaged)
})
