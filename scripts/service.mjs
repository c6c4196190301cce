import { join } from 'node:path'
import { home } from './home.mjs'

/**
 * Runs the local service in this process until Ctrl-C.
 *
 * @param {number} port
 * @param {string} [appFolder]
 */
export async function runService(port, appFolder) {
  const { register } = await import('tsx/esm/api')
  register()
  const { startService } = await import('../service/server.ts')
  const service = await startService({ port, appFolder, dataFolder: join(home, 'data') }).catch(
    (error) => {
      if (error.code !== 'EADDRINUSE') throw error
      console.error(`Port ${port} is taken. Choose another one: npm start -- --port ${port + 1}`)
      process.exit(1)
    },
  )
  for (const signal of ['SIGINT', 'SIGTERM', 'SIGHUP']) {
    process.once(signal, async () => {
      await service.stop()
      process.exit()
    })
  }
  return service
}
