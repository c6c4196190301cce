import { getRequestListener } from '@hono/node-server'
import { Hono } from 'hono'
import { createServer, type Server } from 'node:http'
import type { AddressInfo } from 'node:net'

export interface ServiceOptions {
  /** 0 takes any free port. */
  port: number
  /** Where the state is kept; without it, the state lives as long as the service. */
  dataFolder?: string
  /** The built app. */
  appFolder?: string
  /** Gives tests a world of their own under /worlds/<name>. */
  testWorlds?: boolean
  print?: (line: string) => void
}

/** Runs the service for this machine only. */
export async function startService({ port }: ServiceOptions) {
  const app = new Hono()
  app.get('/hosts/ping', (c) => c.body(null, 204))
  app.get('/worlds/:world/hosts/ping', (c) => c.body(null, 204))
  app.notFound((c) => c.json({ code: 404, message: 'Not found', data: null }, 404))

  const server = createServer(getRequestListener(app.fetch))
  await listen(server, port)
  const { port: taken } = server.address() as AddressInfo
  return {
    port: taken,
    address: `http://localhost:${taken}`,
    stop: () =>
      new Promise<void>((resolve) => {
        server.close(() => resolve())
        server.closeAllConnections()
      }),
  }
}

function listen(server: Server, port: number) {
  return new Promise<void>((resolve, reject) => {
    server.once('error', reject)
    server.listen(port, '127.0.0.1', resolve)
  })
}
