import { spawn } from 'node:child_process'
import { once } from 'node:events'
import { onEnding } from './ending.mjs'
import { home } from './home.mjs'
import { startVitest } from './vitest.mjs'

// All side by side: the tests wait a lot, and the types of the app keep one core busy for long.
const tests = startVitest(['run', ...process.argv.slice(2)])
const running = [tests]
onEnding(() => running.forEach((run) => run.kill()))
const checks = ['typecheck', 'lint'].map(check)
const [exitCode] = await once(tests, 'exit')

const failed = (await Promise.all(checks)).filter(({ passed }) => !passed).map(({ name }) => name)
if (failed.length > 0) console.error(`Failed beside the tests, see above: ${failed.join(', ')}`)
process.exitCode = failed.length === 0 && exitCode === 0 ? 0 : 1

/**
 * Runs a script of package.json beside others and shows its output in one piece, if it fails.
 *
 * @param {string} name
 */
async function check(name) {
  const started = Date.now()
  const run = spawn('npm', ['run', '--silent', name], { cwd: home })
  running.push(run)
  /** @type {Buffer[]} */
  const output = []
  run.stdout.on('data', (part) => output.push(part))
  run.stderr.on('data', (part) => output.push(part))
  const status = await new Promise((resolve) => run.on('close', resolve))

  const seconds = ((Date.now() - started) / 1000).toFixed(1)
  const passed = status === 0
  console.log(`${name}: ${passed ? 'passed' : 'FAILED'} (${seconds} s)`)
  if (!passed) console.log(Buffer.concat(output).toString())
  return { name, passed }
}
