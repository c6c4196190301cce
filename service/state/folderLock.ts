import { createHash } from 'node:crypto'
import { realpath, rm } from 'node:fs/promises'
import { connect, createServer, type Server } from 'node:net'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { StartProblem } from '../startProblem.ts'

/**
 * Keeps a second service away from a data folder. The lock is a local socket, because the system
 * takes that back from a killed process. Gives the function that unlocks.
 */
export async function lockFolder(folder: string) {
  const address = await lockAddress(folder)
  const lock = createServer((connection) => connection.destroy()).unref()
  const isOurs =
    (await tryListen(lock, address)) ||
    ((await removeAbandoned(address)) && (await tryListen(lock, address)))
  if (!isOurs) throw new StartProblem(`Another Voxiny service is running on the data in ${folder}.`)
  return () => new Promise<void>((resolve) => lock.close(() => resolve()))
}

async function lockAddress(folder: string) {
  const hash = createHash('sha256').update(await realpath(folder))
  const name = `voxiny-${hash.digest('hex').slice(0, 24)}`
  if (process.platform === 'win32') return `\\\\.\\pipe\\${name}`
  return process.platform === 'linux' ? `\0${name}` : join(tmpdir(), name)
}

function tryListen(lock: Server, address: string) {
  return new Promise<boolean>((resolve, reject) => {
    lock.once('error', (error: NodeJS.ErrnoException) =>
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
