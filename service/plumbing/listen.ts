import { createServer, type Server } from 'node:http'
import type { AddressInfo } from 'node:net'
import { StartProblem } from './startProblem.ts'

/** Listens on this machine only, at both of its own addresses: "localhost" can mean either. */
export async function listenLocally(port: number, setUp: (server: Server) => void) {
  const ipv4 = await listen('127.0.0.1', port, setUp)
  const { port: taken } = ipv4.address() as AddressInfo
  const ipv6 = await listen('::1', taken, setUp).catch(async (error: NodeJS.ErrnoException) => {
    if (['EADDRNOTAVAIL', 'EAFNOSUPPORT'].includes(error.code ?? '')) return undefined
    ipv4.close()
    throw error
  })
  return { port: taken, servers: ipv6 ? [ipv4, ipv6] : [ipv4] }
}

/** The speech WebSocket has the user's hot words in its address: 300 of them, encoded. */
const maxHeaderSize = 128 * 1024

function listen(address: string, port: number, setUp: (server: Server) => void) {
  // A large upload over a slow line may take longer than the five minutes that are usual. Its headers
  // keep the usual limit, which would end with the other one.
  const server = createServer({ requestTimeout: 0, headersTimeout: 60_000, maxHeaderSize })
  setUp(server)
  return new Promise<Server>((resolve, reject) => {
    server.once('error', (error: NodeJS.ErrnoException) => {
      const problems: Record<string, string> = {
        EADDRINUSE: `Port ${port} is taken by another program.`,
        EACCES: `This system keeps port ${port} for its administrator. Ports from 1024 on are free.`,
      }
      const problem = problems[error.code ?? '']
      reject(problem ? new StartProblem(problem, error.code) : error)
    })
    server.listen(port, address, () => resolve(server))
  })
}
