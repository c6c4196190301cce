import { existsSync } from 'node:fs'
import { mkdir, mkdtemp, readdir, rename, rm } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { dirname, join } from 'node:path'
import { takeCommand } from '../commands.ts'
import { removeSpareFiles } from '../data/objects.ts'
import { syncFolder } from '../state/durableFile.ts'
import { lockFolder } from '../state/folderLock.ts'
import { openState } from '../state/state.ts'
import { unusable } from '../state/stateFile.ts'
import type { World } from '../world.ts'
import { regions, type Place } from './places.ts'
import { addSamples } from './samples.ts'
import { keepTidy } from './tidying.ts'

export type Worlds = Awaited<ReturnType<typeof openWorlds>>

export interface WorldOptions {
  /** Where the data is kept; without it, the data lives as long as the service. */
  dataFolder?: string
  /** Gives each test a world of its own below "/worlds/<name>". */
  testWorlds?: boolean
  /** Shows a line to the person at the terminal. */
  print: (line: string) => void
}

/** The worlds of a service, one for each region: what is known in one is unknown in the other. */
export async function openWorlds({ dataFolder, testWorlds, print }: WorldOptions) {
  const passing = testWorlds || !dataFolder ? await mkdtemp(join(tmpdir(), 'voxiny-')) : ''
  const folder = dataFolder ?? passing
  await mkdir(folder, { recursive: true, mode: 0o700 })
  const unlock = await lockFolder(folder, takeCommand)
  const worlds = new Map<string, Promise<World>>()
  const notices = new Map<string, string[]>()
  const ending = new AbortController()

  async function find({ test, region }: Pick<Place, 'test' | 'region'>) {
    if (test && !testWorlds) return undefined
    const shared = test ? join(passing, 'tests', test) : folder
    const home = join(shared, region)
    const isSaved = Boolean(dataFolder) && !test
    const tell = test ? (line: string) => noticesOf(test).push(line) : print
    const releaseFolder = join(shared, 'releases')
    const mailFolder = join(shared, 'mail')
    const opened = worlds.get(home)
    if (opened) return opened
    const world = openWorld(home, isSaved, { region, tell, releaseFolder, mailFolder })
    worlds.set(home, world)
    void keepTidy(await world, { signal: ending.signal, print })
    return world
  }

  /** What the worlds of a test have told. */
  function noticesOf(test: string) {
    const lines = notices.get(test) ?? []
    notices.set(test, lines)
    return lines
  }

  async function close() {
    ending.abort()
    for (const opened of await Promise.allSettled(worlds.values())) {
      if (opened.status === 'fulfilled') await opened.value.state.close()
    }
    // Uploads that just broke off may still be tidying up there.
    if (passing) await rm(passing, { recursive: true, force: true, maxRetries: 5 })
    await unlock()
  }

  try {
    for (const region of regions) await find({ test: '', region })
  } catch (problem) {
    await close()
    throw problem
  }
  return { find, noticesOf, close }
}

async function openWorld(
  home: string,
  isSaved: boolean,
  known: Pick<World, 'region' | 'tell' | 'releaseFolder' | 'mailFolder'>,
): Promise<World> {
  const objectFolder = join(home, 'objects')
  const file = join(home, 'state.jsonl')
  if (isSaved && !existsSync(file)) await writeFirstState(file, { ...known, objectFolder })
  for (const folder of [objectFolder, known.releaseFolder]) {
    await mkdir(folder, { recursive: true, mode: 0o700 })
  }
  const world = { ...known, objectFolder, state: await openState(isSaved ? file : undefined) }
  await removeSpareFiles(world)
  return world
}

/** Whoever ends the service meanwhile still finds all samples next time: till then, it has another name. */
async function writeFirstState(file: string, known: Omit<World, 'state'>) {
  const { objectFolder } = known
  const draft = join(dirname(file), 'first-state.jsonl')
  if (existsSync(draft)) {
    await rm(objectFolder, { recursive: true, force: true })
    await rm(draft)
  }
  await mkdir(objectFolder, { recursive: true, mode: 0o700 })
  // Only the state knows whose recordings these are: a new one would hide them all.
  if ((await readdir(objectFolder)).length > 0) throw unusable(file)

  const state = await openState(draft)
  const saved = state.trackSaves()
  await addSamples({ ...known, state })
  await saved()
  await state.close()
  await rename(draft, file)
  await syncFolder(dirname(file))
}
