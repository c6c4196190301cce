import { once } from 'node:events'
import { createServer, type IncomingMessage, type ServerResponse } from 'node:http'
import type { AddressInfo } from 'node:net'
import { setTimeout as pause } from 'node:timers/promises'
import type { TestProject } from 'vitest/node'
import { WebSocketServer } from 'ws'
import type { OddAnswer } from './oddAnswers'

/**
 * A server beside the tests for what the local service never does: it cuts connections, splits
 * bodies at odd places and keeps callers waiting, each time as the address asks.
 */
export default async function startOddServer(project: TestProject) {
  const server = createServer((request, response) => {
    allowOtherOrigins(request, response)
    if (request.method === 'OPTIONS') response.writeHead(204).end()
    else if (request.url?.startsWith('/film')) sendFilm(request, response)
    else if (request.url === '/sink') void swallow(request, response)
    else void answer(request, response)
  })
  const sockets = new WebSocketServer({ server, handleProtocols: () => 'voxiny' })
  sockets.on('connection', (socket, request) => {
    socket.send(JSON.stringify(request.headers['sec-websocket-protocol'] ?? ''))
    socket.on('message', (data, isBinary) => {
      if (String(data) === 'close') socket.close(4001, 'enough')
      else socket.send(isBinary ? `${(data as Buffer).length} bytes` : String(data))
    })
  })
  server.listen(0, '127.0.0.1')
  await once(server, 'listening')
  const { port } = server.address() as AddressInfo
  project.provide('oddServer', `http://127.0.0.1:${port}`)
  return () => {
    server.closeAllConnections()
    server.close()
  }
}

function allowOtherOrigins(request: IncomingMessage, response: ServerResponse) {
  response.setHeader('Access-Control-Allow-Origin', '*')
  response.setHeader('Access-Control-Expose-Headers', '*')
  response.setHeader(
    'Access-Control-Allow-Methods',
    request.headers['access-control-request-method'] ?? '*',
  )
  response.setHeader(
    'Access-Control-Allow-Headers',
    request.headers['access-control-request-headers'] ?? '*',
  )
}

async function answer(request: IncomingMessage, response: ServerResponse) {
  const { searchParams } = new URL(request.url ?? '/', 'http://localhost')
  const asked = searchParams.get('answer')
  if (!asked) {
    await echo(request, response)
    return
  }
  const { status = 200, header = {}, parts = [], every = 5, end }: OddAnswer = JSON.parse(asked)
  if (!status) return
  response.writeHead(status, header)
  response.flushHeaders()
  for (const part of parts) {
    response.write(typeof part === 'string' ? part : Buffer.from(part))
    await pause(every)
  }
  if (end === 'flood') flood(response)
  else if (end === 'cut') response.destroy()
  else if (end !== 'never') response.end()
}

/** As many bytes as asked for, of which each tells its place. In parts where they are wanted. */
function sendFilm(request: IncomingMessage, response: ServerResponse) {
  const { searchParams } = new URL(request.url ?? '/', 'http://localhost')
  const size = Number(searchParams.get('size'))
  const [, from, to] = /^bytes=(\d+)-(\d+)$/.exec(request.headers.range ?? '') ?? []
  const start = Number(from ?? 0)
  const end = Math.min(Number(to ?? size - 1), size - 1)
  response.writeHead(from ? 206 : 200, {
    'Content-Length': end - start + 1,
    ...(from && { 'Content-Range': `bytes ${start}-${end}/${size}` }),
  })
  let at = start
  const send = () => {
    while (at <= end) {
      const offset = at % filmPattern.length
      const piece = filmPattern.subarray(offset, offset + end - at + 1)
      at += piece.length
      if (!response.write(piece)) return
    }
    response.end()
  }
  response.on('drain', send)
  send()
}

/** Its length shares no factor with that of any part. */
const filmPattern = Buffer.from(Uint8Array.from({ length: 1_048_573 }, (_, at) => at * 7))

/** Sends as fast as the reader takes it, until the reader has enough. */
function flood(response: ServerResponse) {
  const words = Buffer.alloc(1024 * 1024, 'more ')
  const send = () => {
    while (!response.destroyed && response.write(words));
  }
  response.on('drain', send)
  send()
}

/** As fast as it comes, however long it is. */
async function swallow(request: IncomingMessage, response: ServerResponse) {
  await once(request.resume(), 'end')
  response.writeHead(204).end()
}

/** Tells what arrived, in the envelope of the API. */
async function echo(request: IncomingMessage, response: ServerResponse) {
  const { method, url, headers: header } = request
  const parts: Buffer[] = []
  for await (const part of request) parts.push(part)
  const body = Buffer.concat(parts).toString()
  const data = { method, url, header, body }
  response.setHeader('Content-Type', 'application/json')
  response.end(JSON.stringify({ code: 200, message: '', data }))
}
