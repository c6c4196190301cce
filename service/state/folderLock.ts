import { createHash } from 'node:crypto'
import { realpath, rm } from 'node:fs/promises'
import { connect, createServer, type Server, type Socket } from 'node:net'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { StartProblem } from '../plumbing/startProblem.ts'

/**
 * Keeps a second service away from a data folder. The lock is a local socket, because the system
 * takes that back from a killed process; other programs of this machine reach the service by it.
 * Gives the function that unlocks.
 */
export async function lockFolder(folder: string, visited: (connection: Socket) => void) {
  const address = await lockAddress(folder)
  const lock = createServer(visited).unref()
  const isOurs =
    (await tryListen(lock, address)) ||
    ((await removeAbandoned(address)) && (await tryListen(lock, address)))
  if (!isOurs) throw new StartProblem(`Another Voxiny service is running on the data in ${folder}.`)
  return () => new Promise<void>((resolve) => lock.close(() => resolve()))
}

/** Reaches the service that runs on the data of a folder. */
export async function visitService(folder: string): Promise<Socket> {
  return connect(await lockAddress(folder))
}

async function lockAddress(folder: string) {
  const hash = createHash('sha256').update(await realpath(folder))
  const name = `voxiny-${hash.digest('hex').slice(0, 24)}`
  if (process.platform === 'win32') return `\\\\.\\pipe\\${name}`
  return process.platform === 'linux' ? `\0${name}` : join(tmpdir(), name)
}

function tryListen(lock: Server, address: string) {
  return new Promise<boolean>((resolve, reject) => {
    lock.on('error', (error: NodeJS.ErrnoException) =>
      error.code === 'EADDRINUSE' ? resolve(false) : reject(error),
    )
    lock.listen(address, () => resolve(true))
  })
}

/** Where sockets are files, that of a killed process stays behind, and nobody answers at it. */
async function removeAbandoned(address: string) {
  const isAbandoned = await new Promise<boolean>((resolve) => {
    const probe = connect(address, () => resolve(false))
    probe.on('error', (error: NodeJS.ErrnoException) => resolve(error.code === 'ECONNREFUSED'))
    probe.on('connect', () => probe.destroy())
  })
  if (isAbandoned) await rm(address, { force: true })
  return isAbandoned
}
