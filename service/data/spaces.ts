import { setImmediate } from 'node:timers/promises'
import { table, type World } from '../world.ts'

/** Somebody's personal space or that of a team, which nobody can enter any more. */
interface EndedSpace {
  id: string
  endedAt: number
  isEmpty: boolean
}

const endedSpaces = table<EndedSpace>('endedSpaces')
const day = 24 * 60 * 60 * 1000

type Farewell = (world: World, space: string) => void | Promise<void>

const farewells: Farewell[] = []

/** Each family of data removes what it holds of a space that has ended. */
export function onSpaceEnd(farewell: Farewell) {
  farewells.push(farewell)
}

/** What the space holds goes later: there may be a lot of it. */
export function endSpace(world: World, id: string) {
  endedSpaces(world).put({ id, endedAt: Date.now(), isEmpty: false })
}

/** Removes what ended spaces hold, and after a day what was still on its way to them. */
export async function emptyEndedSpaces(world: World) {
  for (const space of endedSpaces(world).all()) {
    const isLastTime = Math.abs(Date.now() - space.endedAt) > day
    if (space.isEmpty && !isLastTime) continue
    for (const farewell of farewells) await farewell(world, space.id)
    world.state.forgetRemoved()
    if (isLastTime) endedSpaces(world).remove(space.id)
    else endedSpaces(world).put({ ...space, isEmpty: true })
  }
}

/** For what takes long: other requests come through between the pieces. */
export async function inPieces<Row>(rows: Row[], work: (some: Row[]) => unknown) {
  const size = 100
  for (let start = 0; start < rows.length; start += size) {
    await work(rows.slice(start, start + size))
    await setImmediate()
  }
}
