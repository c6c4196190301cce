import type { IncomingMessage } from 'node:http'
import type { Duplex } from 'node:stream'
import { WebSocketServer, type WebSocket } from 'ws'
import { readPlace, type Host } from './places.ts'
import { readAsker, type Asker } from './tokens.ts'
import type { World } from './world.ts'
import type { Worlds } from './worlds.ts'

export interface SocketRequest {
  world: World
  asker: Asker
  query: URLSearchParams
}

type SocketHandler = (socket: WebSocket, request: SocketRequest) => void

const handlers = new Map<string, SocketHandler>()

/** Takes WebSockets of people who signed in: `onSocket('asr', '/ws/asr/recording', ...)`. */
export function onSocket(host: Host, path: string, handler: SocketHandler) {
  handlers.set(host + path, handler)
}

/** Opens WebSockets for a service; gives what a server does when a client asks for one. */
export function openSockets(worlds: Worlds) {
  const sockets = new WebSocketServer({ noServer: true, handleProtocols: () => 'voxiny' })

  async function upgrade(incoming: IncomingMessage, connection: Duplex, head: Buffer) {
    connection.on('error', () => connection.destroy())
    const { pathname, searchParams: query } = new URL(incoming.url ?? '', 'http://localhost')
    const place = readPlace(pathname)
    const world = place && (await worlds.find(place))
    const handler = place && handlers.get(place.host + place.path)
    if (!world || !handler) return refuse(connection, '404 Not Found')
    const asker = readAsker(world, readHeaders(incoming).get('authorization') ?? '', place.path)
    if (!asker) return refuse(connection, '401 Unauthorized')
    sockets.handleUpgrade(incoming, connection, head, (socket) => {
      socket.on('error', () => socket.terminate())
      handler(socket, { world, asker, query })
    })
  }

  return {
    upgrade,
    close() {
      for (const socket of sockets.clients) socket.terminate()
    },
  }
}

/** Browsers send no headers of one's own with a WebSocket, so these come as a second subprotocol. */
function readHeaders(incoming: IncomingMessage) {
  const protocols = incoming.headers['sec-websocket-protocol'] ?? ''
  const [, text = ''] = /\bheaders\.([\w-]+)/.exec(protocols) ?? []
  try {
    return new Headers(JSON.parse(Buffer.from(text, 'base64url').toString()))
  } catch {
    return new Headers()
  }
}

function refuse(connection: Duplex, status: string) {
  connection.end(`HTTP/1.1 ${status}\r\nConnection: close\r\n\r\n`)
}
