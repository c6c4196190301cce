import { spawn, spawnSync } from 'node:child_process'
import { provideBrowser } from './browser.mjs'
import { home } from './home.mjs'
import { installPackages } from './packages.mjs'

installPackages()
if (!provideBrowser()) process.exit(1)

const checks = await Promise.all(['typecheck', 'lint'].map(check))
const tests = spawnSync('npx', ['vitest', 'run', ...process.argv.slice(2)], {
  cwd: home,
  stdio: 'inherit',
})

const failed = checks.filter(({ passed }) => !passed).map(({ name }) => name)
if (failed.length > 0) console.error(`Failed before the tests, see above: ${failed.join(', ')}`)
process.exitCode = failed.length === 0 && tests.status === 0 ? 0 : 1

/**
 * Runs a script of package.json beside others and shows its output in one piece, if it fails.
 *
 * @param {string} name
 */
async function check(name) {
  const started = Date.now()
  const run = spawn('npm', ['run', '--silent', name], { cwd: home })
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
