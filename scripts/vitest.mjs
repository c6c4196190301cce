import { spawn } from 'node:child_process'
import { join } from 'node:path'
import { provideBrowser } from './browser.mjs'
import { home } from './home.mjs'
import { installPackages } from './packages.mjs'

/**
 * Starts Vitest with what it needs: the packages and a browser.
 *
 * @param {string[]} args
 */
export function startVitest(args) {
  installPackages()
  if (!provideBrowser()) process.exit(1)
  const program = join(home, 'node_modules/vitest/vitest.mjs')
  return spawn(process.execPath, [program, ...args], { cwd: home, stdio: 'inherit' })
}
