import { spawn } from 'node:child_process'
import { once } from 'node:events'
import { createInterface } from 'node:readline'
import { home } from '../../scripts/home.mjs'

interface Folders {
  /** Where the data is kept. */
  data: string
  /** The built app. */
  app?: string
}

/** The local service as a program of its own, so that a test can also kill it. 0 takes any free port. */
export async function startProgram({ data, app }: Folders, port = 0) {
  const options = ['--port', String(port), '--data', data, ...(app ? ['--app', app] : [])]
  const program = spawn(process.execPath, ['--import', 'tsx', 'service/main.ts', ...options], {
    cwd: home,
    stdio: ['ignore', 'pipe', 'inherit'],
  })
  const kill = () => program.kill('SIGKILL')
  process.once('exit', kill)

  const printed: string[] = []
  const lines = createInterface({ input: program.stdout })
  lines.on('line', (line) => printed.push(line))
  await Promise.race([once(lines, 'line'), once(program, 'exit')])
  const address = printed[0]
  if (!address) throw new Error('the local service did not start')

  return {
    address,
    port: Number(new URL(address).port),
    printed,
    kill,
    isKilled: () => program.killed,
    async stop() {
      process.off('exit', kill)
      if (program.exitCode !== null || program.signalCode) return
      program.kill()
      await once(program, 'exit')
    },
  }
}
