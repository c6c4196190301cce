import { createHash } from 'node:crypto'
import { readFileSync, readdirSync, renameSync, rmSync, statSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { home } from './home.mjs'
import { filesOfModules, preloadFirstPage } from './preload.mjs'

const sources = [
  'src',
  'public',
  'index.html',
  'scripts/build.mjs',
  'scripts/preload.mjs',
  'vite.config.ts',
  'package-lock.json',
]

/** The folder of the built app. */
export const builtApp = join(home, 'dist')

/**
 * Builds the app unless the last build was made from the same sources. The new build takes the
 * place of the old one at once: nobody is served half of each.
 */
export async function buildWhenChanged() {
  const id = fingerprintOfSources()
  if (buildIn(builtApp).id === id) return
  console.log('Building the app ...')
  const fresh = join(home, '.cache', `build-${process.pid}`)
  await buildInto(fresh, id)
  rmSync(builtApp, { recursive: true, force: true })
  renameSync(fresh, builtApp)
}

/**
 * The index page names its build, and `build.json` beside it lists the files: the app reads both to
 * keep itself for offline use. What a recording needs comes first: it can't wait for a network.
 *
 * @param {string} folder
 * @param {string} id
 * @param {import('vite').InlineConfig} [settings]
 */
export async function buildInto(folder, id, settings = {}) {
  const { build, mergeConfig } = await import('vite')
  /** @type {string[]} */
  const recorder = []
  const ours = {
    root: home,
    logLevel: 'warn',
    plugins: [
      {
        name: 'build-id',
        /** @param {string} page */
        transformIndexHtml: (page) => page.replace('<html', `<html data-build="${id}"`),
        /** @param {unknown} _ @param {import('vite').Rolldown.OutputBundle} bundle */
        writeBundle(_, bundle) {
          const workers = Object.keys(bundle).filter((file) => /\/sound\w+\.worker/.test(file))
          recorder.push(...workers, ...filesOfModules(bundle, ['src/pages/recording/index.vue']))
        },
      },
      preloadFirstPage(),
    ],
    build: {
      outDir: folder,
      emptyOutDir: true,
      // Else a slow machine gets advice on the speed of the build.
      rolldownOptions: { checks: { pluginTimings: false } },
    },
  }
  await build(mergeConfig(ours, settings))
  const files = filesIn(folder).filter((file) => file !== 'index.html' && file !== 'sw.js')
  const inOrder = [...new Set([...recorder, ...files])]
  writeFileSync(join(folder, 'build.json'), JSON.stringify({ id, files: inOrder }))
}

/** @param {string} folder */
function buildIn(folder) {
  try {
    return JSON.parse(readFileSync(join(folder, 'build.json'), 'utf8'))
  } catch {
    return {}
  }
}

function fingerprintOfSources() {
  const hash = createHash('sha256')
  const settings = Object.entries(process.env).filter(([name]) => name.startsWith('VITE_'))
  hash.update(JSON.stringify(settings.toSorted()))
  const settingFiles = readdirSync(home).filter((name) => name.startsWith('.env'))
  const files = filesIn(home, [...sources, ...settingFiles]).filter(
    (file) => !file.endsWith('.test.ts'),
  )
  for (const file of files) hash.update(file).update(readFileSync(join(home, file)))
  return hash.digest('hex').slice(0, 16)
}

/**
 * The files of a folder at any depth, with "/" in their paths on every system.
 *
 * @param {string} folder
 * @param {string[]} entries
 * @returns {string[]}
 */
function filesIn(folder, entries = readdirSync(folder)) {
  return entries.toSorted().flatMap((entry) => {
    const path = join(folder, entry)
    if (!statSync(path).isDirectory()) return [entry]
    return filesIn(path).map((file) => `${entry}/${file}`)
  })
}
