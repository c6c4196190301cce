import type { HttpBindings } from '@hono/node-server'
import { Hono } from 'hono'
import { randomUUID } from 'node:crypto'
import { inspect } from 'node:util'
import { hosts } from '../hosts.ts'
import { refusals } from '../refusals.ts'
import { sendAppFile } from './appFiles.ts'
import { envelope } from './envelope.ts'
import { pathOf, readPlace, type Host } from './places.ts'
import type { Worlds } from './worlds.ts'

interface FrontOptions {
  worlds: Worlds
  print: (line: string) => void
  /** The built app. */
  appFolder?: string
  testWorlds?: boolean
}

/** Sorts what comes to the one port: to the files of the app, and to the hosts of each region. */
export function openFront({ worlds, print, appFolder, testWorlds }: FrontOptions) {
  const front = new Hono<{ Bindings: HttpBindings }>()

  front.get('/hosts/ping', (c) => c.body(null, 204))
  if (testWorlds) {
    front.get('/worlds/:test/hosts/ping', (c) => c.body(null, 204))
    front.get('/worlds/:test/notices', (c) => c.json(worlds.noticesOf(c.req.param('test'))))
  }

  front.all('/*', async (c, next) => {
    const { origin, pathname } = new URL(c.req.url)
    const place = readPlace(pathname)
    const world = place && (await worlds.find(place))
    if (!world) return next()

    const addressOf = (host: Host) => origin + pathOf(place, host)
    const { path, isTestHost } = place
    const visit = { ...c.env, world, path, isTestHost, addressOf }
    return hosts[place.host].fetch(c.req.raw, visit)
  })

  if (appFolder) {
    // What other apps share comes here only when the browser has lost the app's service worker. The
    // app then says that it didn't get the files.
    front.post('/share', async (c) => {
      const { origin } = new URL(c.req.url)
      if (![undefined, 'null', origin].includes(c.req.header('origin'))) return c.notFound()
      // A browser that can't send all of it shows an error instead of the answer.
      await c.req.raw.body?.pipeTo(new WritableStream())
      return c.redirect(`/#shared=${randomUUID()}`, 303)
    })
    front.get('/*', async (c) => (await sendAppFile(appFolder, c)) ?? c.notFound())
  }

  front.notFound((c) => envelope(refusals.notFound, c.req.header('locale')))
  front.onError((error, c) => {
    const isBrokenOff = error === c.env.incoming.errored
    if (!isBrokenOff) print(inspect(error))
    const isDiskFull = 'code' in error && error.code === 'ENOSPC'
    return envelope(isDiskFull ? refusals.diskFull : refusals.failed, c.req.header('locale'))
  })
  return front
}
