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
  /** By their names in small letters. */
  headers: Map<string, string>
}

type SocketHandler = (socket: WebSocket, request: SocketRequest) => void

const handlers = new Map<string, SocketHandler>()

/** Takes WebSockets of people who signed in: `onSocket('asr', '/ws/asr/recording', ...)`. */
export function onSocket(host: Host, path: string, handler: SocketHandler) {
  handlers.set(host + path, handler)
}

/** Opens the WebSockets of a service. */
export function openSockets(worlds: Worlds, print: (line: string) => void) {
  const sockets = new WebSocketServer({ noServer: true, handleProtocols: () => 'voxiny' })

  async function open(incoming: IncomingMessage, connection: Duplex, head: Buffer) {
    const { pathname, searchParams: query } = new URL(incoming.url ?? '', 'http://localhost')
    const place = readPlace(pathname)
    const world = place && (await worlds.find(place))
    const handler = place && handlers.get(place.host + place.path)
    if (!world || !handler) return refuse(connection, '404 Not Found')

    const headers = readHeaders(incoming.headers['sec-websocket-protocol'])
    const asker = readAsker(world, headers.get('authorization') ?? '', place.path)
    if (!asker) return refuse(connection, '401 Unauthorized')
    sockets.handleUpgrade(incoming, connection, head, (socket) => {
      socket.on('error', () => socket.terminate())
      handler(socket, { world, asker, query, headers })
    })
  }

  return {
    /** What a server does with a connection that wants to become a WebSocket. */
    upgrade(incoming: IncomingMessage, connection: Duplex, head: Buffer) {
      connection.on('error', () => connection.destroy())
      open(incoming, connection, head).catch((fault: Error) => {
        print(fault.stack ?? fault.message)
        connection.destroy()
      })
    },
    close() {
      for (const socket of sockets.clients) socket.terminate()
    },
  }
}

/** Browsers can't add headers to a WebSocket, so these come as a second subprotocol. */
function readHeaders(protocols = '') {
  const [, encoded = ''] = /\bheaders\.([\w-]+)/.exec(protocols) ?? []
  try {
    const headers: object = JSON.parse(Buffer.from(encoded, 'base64url').toString())
    const entries = Object.entries(headers)
    return new Map(entries.map(([name, value]) => [name.toLowerCase(), String(value)]))
  } catch {
    return new Map<string, string>()
  }
}

function refuse(connection: Duplex, status: string) {
  connection.end(`HTTP/1.1 ${status}\r\nConnection: close\r\n\r\n`)
}
