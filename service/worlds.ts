import { mkdir, mkdtemp, rm } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { removeLitter } from './objects.ts'
import { regions, type Place, type Region } from './places.ts'
import { lockFolder } from './state/folderLock.ts'
import { openState } from './state/state.ts'
import type { World } from './world.ts'

export type Worlds = Awaited<ReturnType<typeof openWorlds>>

export interface WorldOptions {
  /** Where the data is kept; without it, the data lives as long as the service. */
  dataFolder?: string
  /** Gives each test that asks under a name a world of its own. */
  testWorlds?: boolean
  /** Shows a line to the person at the terminal. */
  print: (line: string) => void
}

/** The worlds of a service, one for each region: what is known in one is unknown in the other. */
export async function openWorlds({ dataFolder, testWorlds, print }: WorldOptions) {
  const folder = dataFolder ?? (await mkdtemp(join(tmpdir(), 'voxiny-')))
  await mkdir(folder, { recursive: true, mode: 0o700 })
  const unlock = await lockFolder(folder)
  const worlds = new Map<string, Promise<World>>()
  const notices = new Map<string, string[]>()

  async function find({ test, region }: Pick<Place, 'test' | 'region'>) {
    if (test && !testWorlds) return undefined
    const path = join(test && `tests/${test}`, region)
    const world = worlds.get(path) ?? openWorld(path, region, test ? note(test) : print)
    worlds.set(path, world)
    return world
  }

  async function openWorld(path: string, region: Region, tell: World['tell']): Promise<World> {
    const home = join(folder, path)
    const objectFolder = join(home, 'objects')
    await mkdir(objectFolder, { recursive: true, mode: 0o700 })
    const isKept = dataFolder && path === region
    const state = await openState(isKept ? join(home, 'state.jsonl') : undefined)
    const world = { region, state, objectFolder, tell }
    await removeLitter(world)
    return world
  }

  function note(test: string) {
    const lines: string[] = notices.get(test) ?? []
    notices.set(test, lines)
    return (line: string) => void lines.push(line)
  }

  async function close() {
    for (const opened of await Promise.allSettled(worlds.values())) {
      if (opened.status === 'fulfilled') await opened.value.state.saved().catch(() => {})
    }
    await rm(dataFolder ? join(folder, 'tests') : folder, { recursive: true, force: true })
    await unlock()
  }

  try {
    for (const region of regions) await find({ test: '', region })
  } catch (problem) {
    await close()
    throw problem
  }
  return { find, close, noticesOf: (test: string) => notices.get(test) ?? [] }
}
