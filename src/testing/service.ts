import type { TestProject } from 'vitest/node'
import { startService } from '../../service/server.ts'

/** Runs the local service beside the browser tests. */
export default async function startTestService(project: TestProject) {
  const { stop } = await startService({
    port: project.getProvidedContext().servicePort,
    testWorlds: true,
  })
  return stop
}
