import type { TestProject } from 'vitest/node'
import { startService } from '../../service/server'

/** Starts the local service for the browser tests, and ends it after the last one. */
export default async function startTestService({ config }: TestProject) {
  const service = await startService({
    port: config.provide.servicePort,
    testWorlds: true,
    print: () => {},
  })
  return service.stop
}
