import { createHash } from 'node:crypto'
import { existsSync, readFileSync, readdirSync, renameSync, rmSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { fileURLToPath, pathToFileURL } from 'node:url'

const home = fileURLToPath(new URL('..', import.meta.url))
const sources = ['src', 'public', 'index.html', 'vite.config.ts', 'package-lock.json']

/** The folder of the built app. */
export const builtApp = join(home, 'dist')
const builtFrom = join(builtApp, 'sources.txt')

/**
 * Builds the app unless the last build was made from the same sources. The new build takes the
 * place of the old one in one step: nobody is served half of each.
 */
export async function buildWhenChanged() {
  const fingerprint = fingerprintOf(sources)
  if (existsSync(builtFrom) && readFileSync(builtFrom, 'utf8') === fingerprint) return

  const fresh = join(home, '.cache', `build-${process.pid}`)
  const { build } = await import('vite')
  await build({ root: home, logLevel: 'warn', build: { outDir: fresh, emptyOutDir: true } })
  writeFileSync(join(fresh, 'sources.txt'), fingerprint)
  rmSync(builtApp, { recursive: true, force: true })
  renameSync(fresh, builtApp)
}

/** @param {string[]} paths */
function fingerprintOf(paths) {
  const hash = createHash('sha256')
  for (const path of paths) {
    for (const file of filesAt(path)) hash.update(file).update(readFileSync(join(home, file)))
  }
  return hash.digest('hex')
}

/**
 * @param {string} path
 * @returns {string[]}
 */
function filesAt(path) {
  if (path.endsWith('.test.ts')) return []
  try {
    const names = readdirSync(join(home, path)).toSorted()
    return names.flatMap((name) => filesAt(join(path, name)))
  } catch {
    return [path]
  }
}

if (import.meta.url === pathToFileURL(process.argv[1] ?? '').href) await buildWhenChanged()
