import { copyFile, open, stat } from 'node:fs/promises'
import { dirname, join } from 'node:path'
import { fileURLToPath } from 'node:url'
import { hosts, type Visit } from '../hosts.ts'
import { sendFile } from '../sendFile.ts'
import { soundFolder } from '../speech/spoken.ts'
import type { World } from '../world.ts'

/** The sample speech that comes with the service. `npm run speech` makes it. */
hosts.media.get('/speech/:name{\\w+\\.mp3}', async ({ req, env }, next) => {
  const path = fileURLToPath(new URL(req.param('name'), soundFolder))
  return (await sendMedia(env, path)) ?? next()
})

hosts.media.get('/film.mp4', async ({ env }, next) => {
  const film = films.get(env.world) ?? makeFilm(env.world)
  films.set(env.world, film)
  return (await sendMedia(env, await film)) ?? next()
})

async function sendMedia(visit: Visit, path: string) {
  const file = await stat(path).catch(() => undefined)
  if (!file) return undefined
  const version = `${file.size}-${file.mtimeMs}`
  return sendFile(visit, { path, name: path, version, cacheControl: 'public, max-age=86400' })
}

const films = new WeakMap<World, Promise<string>>()
const filmSize = 12 * 1024 ** 2

/** The sample film is small. An empty box at its end makes it as large as films are. */
async function makeFilm({ objectFolder }: World) {
  const path = join(dirname(objectFolder), 'film.mp4')
  await copyFile(new URL('film.mp4', soundFolder), path)
  const film = await open(path, 'r+')
  const { size } = await film.stat()
  const box = Buffer.from('\0\0\0\0free')
  box.writeUInt32BE(filmSize - size)
  await film.write(box, 0, box.length, size)
  await film.truncate(filmSize)
  await film.close()
  return path
}
