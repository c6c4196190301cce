import { randomUUID } from 'node:crypto'
import { on } from 'node:events'
import { ServerResponse, type IncomingMessage } from 'node:http'
import type { Socket } from 'node:net'
import { inspect } from 'node:util'
import { WebSocketServer, type WebSocket } from 'ws'
import { readAsker, type Asker } from './data/tokens.ts'
import { readJsonObject, type JsonObject } from './json.ts'
import { isFromOtherSite } from './plumbing/otherSites.ts'
import { readPlace, type Host } from './plumbing/places.ts'
import { sandbox } from './plumbing/sandbox.ts'
import type { Worlds } from './plumbing/worlds.ts'
import { Refusal } from './refusals.ts'
import type { World } from './world.ts'

export interface SocketCall {
  world: World
  query: Record<string, string | undefined>
  /** By their names in small letters. */
  headers: Record<string, string | undefined>
  /** What arrives until the socket closes: bytes, such as sound, and JSON objects. */
  messages: AsyncIterable<Buffer | JsonObject>
  /**
   * Sends a JSON object, once everything written so far is on disk. It knows nothing of writes that
   * the disk refused before: whoever waits between a write and its message tracks the save.
   */
  send(message: object): void
  /** Resolves once the other side has all that was sent so far; never, when the connection is dead. */
  arrived(): Promise<void>
}

/** The socket stays open as long as its handler runs. */
type SocketHandler<Call = SocketCall> = (call: Call) => Promise<void>

/** What is known before a socket opens. */
type SocketRequest = Omit<SocketCall, 'messages' | 'send' | 'arrived'>

/** Each gives the handler for whoever asks, or refuses them. */
const handlers = new Map<
  string,
  (asker: Asker | Refusal, request: SocketRequest) => SocketHandler | Refusal
>()

/**
 * Takes WebSockets of people who signed in: `onSocket('asr', '/ws/asr/recording', ...)`. What `admit`
 * refuses never opens.
 */
export function onSocket(
  host: Host,
  path: string,
  handler: SocketHandler<SocketCall & { asker: Asker }>,
  admit: (request: SocketRequest & { asker: Asker }) => Refusal | undefined = () => undefined,
) {
  handlers.set(host + path, (asker, request) => {
    if (asker instanceof Refusal) return asker
    return admit({ ...request, asker }) ?? ((call) => handler({ ...call, asker }))
  })
}

/** Takes WebSockets of everybody. */
export function onPublicSocket(host: Host, path: string, handler: SocketHandler) {
  handlers.set(host + path, () => handler)
}

/** Opens the WebSockets of a service. */
export function openSockets(worlds: Worlds, print: (line: string) => void) {
  const sockets = new WebSocketServer({ noServer: true, handleProtocols: () => 'voxiny' })

  async function open(incoming: IncomingMessage, connection: Socket, head: Buffer) {
    if (isFromOtherSite(incoming)) return refuse(incoming, connection, 403)
    const { pathname, searchParams } = new URL(`http://localhost${incoming.url}`)
    const place = readPlace(pathname)
    const world = place && (await worlds.find(place))
    const handlerFor = place && handlers.get(place.host + place.path)
    if (!world || !handlerFor) return refuse(incoming, connection, 404)

    const headers = readHeaders(incoming.headers['sec-websocket-protocol'])
    const call = { world, query: Object.fromEntries(searchParams), headers }
    const request = { method: 'GET', path: place.path }
    const handler = handlerFor(readAsker(world, headers.authorization ?? '', request), call)
    if (handler instanceof Refusal) return refuse(incoming, connection, handler.code)
    sockets.handleUpgrade(incoming, connection, head, (socket) => {
      void serve(socket, handler, call)
    })
  }

  async function serve(socket: WebSocket, handler: SocketHandler, request: SocketRequest) {
    socket.on('error', () => socket.terminate())
    const { state } = request.world
    const send = (message: object) => {
      const text = JSON.stringify(message)
      const saved = state.trackSaves()
      saved().then(
        () => socket.send(text),
        () => socket.close(1011),
      )
    }
    const arrived = async () => {
      const saved = state.trackSaves()
      await saved()
      await answerOf(socket)
    }
    try {
      await handler({ ...request, messages: messagesOf(socket), send, arrived })
      const saved = state.trackSaves()
      await saved()
      socket.close()
    } catch (fault) {
      print(inspect(fault))
      socket.close(1011)
    } finally {
      // While messages wait for a reader, the other side's goodbye would wait behind them.
      socket.resume()
    }
  }

  return {
    /** What a server does with a connection that wants to become a WebSocket. */
    upgrade(incoming: IncomingMessage, connection: Socket, head: Buffer) {
      connection.on('error', () => connection.destroy())
      open(incoming, connection, head).catch((fault) => {
        print(inspect(fault))
        connection.destroy()
      })
    },
    close() {
      for (const socket of sockets.clients) socket.terminate()
    },
  }
}

/** Frames keep their order: whoever answers this one has those before it. */
function answerOf(socket: WebSocket): Promise<void> {
  const ping = randomUUID()
  return new Promise((resolve) => {
    const hear = (answer: Buffer) => {
      if (String(answer) !== ping) return
      socket.off('pong', hear)
      resolve()
    }
    socket.on('pong', hear)
    socket.ping(ping)
  })
}

/** Listens from now on, and lets the sender wait while nobody reads. */
function messagesOf(socket: WebSocket): AsyncIterable<Buffer | JsonObject> {
  const arriving = on(socket, 'message', { close: ['close'], highWaterMark: 100 })
  return (async function* () {
    try {
      for await (const [data, isBinary] of arriving) {
        const message = isBinary ? data : readJsonObject(String(data))
        if (message) yield message
      }
    } catch {
      // A broken connection ends like a closed one.
    }
  })()
}

/** Browsers can't add headers to a WebSocket, so these come as a second subprotocol. */
function readHeaders(protocols = '') {
  const [, encoded = ''] = /\bheaders\.([\w-]+)/.exec(protocols) ?? []
  const headers = readJsonObject(Buffer.from(encoded, 'base64url').toString()) ?? {}
  return Object.fromEntries(
    Object.entries(headers).map(([name, value]) => [name.toLowerCase(), String(value)]),
  )
}

function refuse(incoming: IncomingMessage, connection: Socket, status: number) {
  const answer = new ServerResponse(incoming)
  answer.assignSocket(connection)
  answer.on('finish', () => connection.end())
  sandbox(answer)
  answer.writeHead(status, { Connection: 'close' }).end()
}
