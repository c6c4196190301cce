import { getRequestListener } from '@hono/node-server'
import { readdir } from 'node:fs/promises'
import type { Server } from 'node:http'
import { openFront } from './plumbing/front.ts'
import { listenLocally } from './plumbing/listen.ts'
import { isFromOtherSite } from './plumbing/otherSites.ts'
import { sandbox } from './plumbing/sandbox.ts'
import { openWorlds, type WorldOptions } from './plumbing/worlds.ts'
import { openSockets } from './sockets.ts'

export interface ServiceOptions extends Partial<WorldOptions> {
  /** 0 takes any free port. */
  port: number
  /** The built app. */
  appFolder?: string
}

/** Runs the service, for this machine only. Fails with a `StartProblem` for the person who starts it. */
export async function startService({ print = console.log, ...options }: ServiceOptions) {
  await registerFilesIn('./routes/')
  await registerFilesIn('./samples/')
  const worlds = await openWorlds({ ...options, print })
  const sockets = openSockets(worlds, print)
  const front = openFront({ ...options, print, worlds })
  const answer = getRequestListener(front.fetch, { overrideGlobalObjects: false })

  const { port, servers } = await listenLocally(options.port, (server) => {
    server.on('request', (incoming, outgoing) => {
      sandbox(outgoing)
      if (isFromOtherSite(incoming)) outgoing.writeHead(403).end()
      else void answer(incoming, outgoing)
    })
    server.on('upgrade', sockets.upgrade)
  }).catch(async (problem) => {
    await worlds.close()
    throw problem
  })

  return {
    port,
    address: `http://localhost:${port}`,
    async stop() {
      sockets.close()
      await Promise.all(servers.map(close))
      await worlds.close()
    },
  }
}

/**
 * Each file in `routes/` registers its endpoints by itself, one after the other: the first match wins.
 * Those in `samples/` do the same with what a new data folder holds.
 */
async function registerFilesIn(path: string) {
  const folder = new URL(path, import.meta.url)
  for (const file of (await readdir(folder)).toSorted()) {
    if (/^\w+\.ts$/.test(file)) await import(new URL(file, folder).href)
  }
}

function close(server: Server) {
  return new Promise<void>((resolve) => {
    server.close(() => resolve())
    server.closeAllConnections()
  })
}
