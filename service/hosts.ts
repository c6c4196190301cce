import type { HttpBindings } from '@hono/node-server'
import { Hono } from 'hono'
import { envelope } from './plumbing/envelope.ts'
import type { Host } from './plumbing/places.ts'
import { refusals } from './refusals.ts'
import type { World } from './world.ts'

/** What a route knows of a request beside the request itself: its `c.env`. */
export interface Visit extends HttpBindings {
  world: World
  /** The path behind the host's name. */
  path: string
  /** Whether the host was called by the name that it has for tests. */
  isTestHost: boolean
  /** The address of a host of the same region, without a trailing "/". */
  addressOf(host: Host): string
}

/**
 * The hosts of a region. Their routes are the paths behind the host's name. Endpoints of the JSON
 * API use `api` instead, which also waits until what they wrote is on disk.
 */
export const hosts = {
  api: newHost(),
  asr: newHost(),
  export: newHost(),
  images: newHost(),
  h5: newHost(),
  website: newHost(),
  storage: newHost(),
  logs: newHost(),
  push: newHost(),
  vendors: newHost(),
  media: newHost(),
} satisfies Record<Host, unknown>

function newHost() {
  const host = new Hono<{ Bindings: Visit }>({
    getPath: (_request, visit) => visit?.env?.path ?? '/',
  })
  host.notFound((c) => envelope(refusals.notFound, c.req.header('locale')))
  host.onError((error) => {
    throw error
  })
  return host
}
