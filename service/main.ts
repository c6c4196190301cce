/*
 * Starts the service with the options of the command line and prints its address; for port 0 the
 * system chooses a free port.
 */
import { parseArgs } from 'node:util'
import { StartProblem } from './plumbing/startProblem.ts'
import { startService } from './server.ts'

/** Runs the service by itself: `tsx service/main.ts --port 5180 --data data --app dist`. */
const { values } = parseArgs({
  options: {
    port: { type: 'string', default: '0' },
    data: { type: 'string' },
    app: { type: 'string' },
  },
})

try {
  const { address } = await startService({
    port: Number(values.port),
    dataFolder: values.data,
    appFolder: values.app,
  })
  console.log(address)
} catch (problem) {
  // A StartProblem shows its message alone; anything else keeps its stack.
  if (!(problem instanceof StartProblem)) throw problem
  console.error(problem.message)
  process.exitCode = 1
}
