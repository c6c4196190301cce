/*
 * Runs the command scripts as real processes and checks what a user gets from them: their output,
 * their exit code and that they end. Each test has a temporary folder for the small programs that
 * it writes, which is removed afterwards.
 */
import { spawn, spawnSync } from 'node:child_process'
import { once } from 'node:events'
import { mkdir, mkdtemp, rm, writeFile } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { afterEach, beforeEach, expect, test } from 'vitest'
import { lockFolder } from '../service/state/folderLock.ts'
import { home } from './home.mjs'

let folder: string
beforeEach(async () => {
  folder = await mkdtemp(join(tmpdir(), 'voxiny-commands-'))
})
afterEach(() => rm(folder, { recursive: true }))

test('a Node that is too old is told in plain words', async () => {
  const pretend = join(folder, 'pretend.cjs')
  const check = join(home, 'scripts/oldNode.cjs')
  // The preloaded file replaces process.versions before the check runs, so one installed Node can
  // pose as any version.
  const complaintOf = async (node: string) => {
    await writeFile(
      pretend,
      `Object.defineProperty(process, 'versions', { value: { node: '${node}' } })`,
    )
    return String(spawnSync(process.execPath, ['-r', pretend, check]).stderr)
  }
  // 21.7.0 is refused although it is above 20.19: the lower limit holds for Node 20 alone, and
  // later versions count from 22.12.
  for (const node of ['12.22.0', '20.18.3', '21.7.0', '22.11.0']) {
    expect(await complaintOf(node)).toBe(
      `Voxiny needs Node 20.19, 22.12 or newer. This is Node ${node}.\n`,
    )
  }
  for (const node of ['20.19.0', '22.12.0', '24.0.0']) expect(await complaintOf(node)).toBe('')
})

// SIGKILL can't be caught or passed on, so there the program can only notice that npm is gone.
test.each(['SIGTERM', 'SIGKILL'] as const)('a command ends when npm gets %s', async (signal) => {
  const ending = JSON.stringify(join(home, 'scripts/ending.mjs'))
  const program = `import { onEnding } from ${ending}
    onEnding(() => process.exit())
    setTimeout(() => {}, 100_000)
    console.log('running')`
  await writeFile(join(folder, 'program.mjs'), program)
  await writeFile(join(folder, 'package.json'), '{"scripts":{"start":"node program.mjs"}}')

  const npm = spawn('npm', ['start', '--silent'], { cwd: folder })
  // The program prints after it has called onEnding, so its handlers are in place before the
  // signal is sent.
  await once(npm.stdout, 'data')
  const started = Date.now()
  npm.kill(signal)
  // The last process that could still write has ended.
  await once(npm.stdout, 'close')
  // The program's own timer would end it after 100 seconds: less than 50 shows that onEnding did
  // it.
  expect(Date.now() - started).toBeLessThan(50_000)
})

test('the sources are not served beside another service, and the command says so', async () => {
  const data = join(home, 'data')
  await mkdir(data, { recursive: true })
  // Where somebody uses the app meanwhile, the folder is taken as well.
  const unlock = await lockFolder(data, () => {}).catch(() => undefined)
  const dev = spawn(process.execPath, [join(home, 'scripts/dev.mjs')])
  let said = ''
  dev.stderr.on('data', (part) => (said += part))
  // Unlike "exit", "close" comes when stderr has been read to its end, so the message is complete.
  const [exitCode] = await once(dev, 'close')
  // Unlocked before the checks, so that a failing one doesn't leave the folder locked.
  await unlock?.()
  expect(said).toContain('Another Voxiny service is running')
  // dev.mjs gives 1 when its watcher ends without a signal to dev.mjs itself.
  expect(exitCode).toBe(1)
})
