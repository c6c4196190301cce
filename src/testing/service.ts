import type { TestProject } from 'vitest/node'
import { startService } from '../../service/server.ts'

/** Runs the local service beside the browser tests. */
export default async function startTestService(project: TestProject) {
  // The service of a phone's owner has the same day as the phone.
  process.env.TZ = 'Asia/Shanghai'
  const { stop } = await startService({
    port: project.getProvidedContext().servicePort,
    testWorlds: true,
  })
  return stop
}
