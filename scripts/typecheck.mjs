/*
 * Checks the types of four projects at once, a compiler process for each, and ends with 0 if all
 * of them pass. Each has its own build info file, so that parallel runs don't overwrite each
 * other's.
 */
import { spawn } from 'node:child_process'
import { once } from 'node:events'
import { join } from 'node:path'
import { home } from './home.mjs'

// Side by side, and each keeps what it found for the next time.
const checks = ['app', 'worker', 'node', 'e2e'].map(async (room) => {
  const compiler = room === 'app' ? 'vue-tsc/bin/vue-tsc.js' : 'typescript/bin/tsc'
  const memory = ['--incremental', '--tsBuildInfoFile', `.cache/types-${room}.json`]
  const options = [
    join(home, 'node_modules', compiler),
    '--noEmit',
    '-p',
    `tsconfig.${room}.json`,
    ...memory,
  ]
  const run = spawn(process.execPath, options, { cwd: home, stdio: 'inherit' })
  const [status] = await once(run, 'exit')
  return status === 0
})
process.exitCode = (await Promise.all(checks)).every(Boolean) ? 0 : 1
