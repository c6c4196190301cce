import { spawnSync } from 'node:child_process'
import { readFileSync } from 'node:fs'
import { join } from 'node:path'
import { home } from './home.mjs'

/** Installs the packages of the lock file unless they are there. */
export function installPackages() {
  if (arePackagesInstalled()) return
  console.log('Installing packages ...')
  // No package here needs its install script, and some npm versions don't run them anyway.
  const command = 'npm ci --ignore-scripts --include=dev --include=optional'
  const { status } = spawnSync(command, { cwd: home, stdio: 'inherit', shell: true })
  if (status === 0) return
  console.error(
    'The packages could not be installed. Voxiny needs the network for its first start.',
  )
  process.exit(1)
}

/** npm notes what it installed once it is done; an install that was cut off leaves no note. */
function arePackagesInstalled() {
  const installed = packagesIn('node_modules/.package-lock.json')
  return Object.entries(packagesIn('package-lock.json')).every(([path, { version, optional }]) => {
    const found = installed[path]
    return path === '' || (found ? found.version === version : optional)
  })
}

/**
 * @param {string} lockFile
 * @returns {Record<string, { version: string, optional?: boolean }>}
 */
function packagesIn(lockFile) {
  try {
    return JSON.parse(readFileSync(join(home, lockFile), 'utf8')).packages
  } catch {
    return {}
  }
}
