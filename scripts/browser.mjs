import { spawnSync } from 'node:child_process'
import { findChromium } from './chromium.mjs'

const fonts = ['fonts-noto-cjk', 'fonts-noto-color-emoji']

/**
 * Sees to a browser and to fonts for the tests: from the system's packages where it has apt-get and
 * lets us use it, else a sentence tells what to install. Answers whether there is a browser.
 */
export function provideBrowser() {
  const hasApt = succeeds(['apt-get', '--version'])
  const missing = hasApt ? fonts.filter((font) => !succeeds(['dpkg', '-s', font])) : []
  if (!findChromium()) missing.unshift('chromium')
  if (missing.length === 0 || (hasApt && installFromSystem(missing))) return true

  console.error(`The tests need ${missing.join(', ')}: please install what is missing.`)
  if (findChromium()) return true
  console.error('A browser that is not on the PATH can be named in CHROMIUM.')
  return false
}

/** @param {string[]} packages */
function installFromSystem(packages) {
  const isRoot = process.getuid?.() === 0
  if (!isRoot && !succeeds(['sudo', '-n', 'true'])) return false
  console.log(`Installing ${packages.join(', ')} ...`)
  const apt = [
    ...(isRoot ? [] : ['sudo', '-n']),
    'env',
    'DEBIAN_FRONTEND=noninteractive',
    'apt-get',
  ]
  return (
    succeeds([...apt, '-qq', 'update'], 'inherit') &&
    succeeds([...apt, '-qq', '-y', 'install', '--no-install-recommends', ...packages], 'inherit')
  )
}

/**
 * @param {string[]} command
 * @param {'ignore' | 'inherit'} complaints
 */
function succeeds([program = '', ...parts], complaints = 'ignore') {
  return spawnSync(program, parts, { stdio: ['ignore', 'ignore', complaints] }).status === 0
}
