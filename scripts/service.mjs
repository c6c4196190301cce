import { join } from 'node:path'
import { register } from 'tsx/esm/api'
import { onEnding } from './ending.mjs'
import { home } from './home.mjs'

register()

/**
 * Runs the local service in this process for as long as that lasts.
 *
 * @param {number} port
 * @param {string} [appFolder]
 * @param {() => void} [beforeGivingUp]
 */
export async function runService(port, appFolder, beforeGivingUp) {
  const { startService } = await import('../service/server.ts')
  const dataFolder = join(home, 'data')
  const service = await startService({ port, appFolder, dataFolder }).catch((problem) => {
    if (problem.name !== 'StartProblem') throw problem
    console.error(problem.message)
    if (problem.code === 'EADDRINUSE') {
      console.error(`Choose another one: npm start -- --port ${port + 1}`)
    }
    beforeGivingUp?.()
    return process.exit(1)
  })

  onEnding(async () => {
    await service.stop()
    process.exit()
  })
  return service
}
