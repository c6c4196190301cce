import { join } from 'node:path'
import { home } from './home.mjs'

/** What every start loads after the index page's own script. */
const firstModules = ['src/main.ts', 'src/pages/index/index.vue']

/**
 * Lets the browser fetch the app and its first page at once, not each only when the one before has
 * run.
 *
 * @returns {import('vite').Plugin}
 */
export function preloadFirstPage() {
  return {
    name: 'preload-first-page',
    transformIndexHtml: {
      order: 'post',
      handler: (page, { bundle = {} }) =>
        filesOfModules(bundle, firstModules)
          .filter((file) => !page.includes(file))
          .map((file) => ({ tag: 'link', attrs: preloading(file), injectTo: 'head' })),
    },
  }
}

/**
 * The scripts of some modules, with all that they import, and their styles.
 *
 * @param {import('vite').Rolldown.OutputBundle} bundle
 * @param {string[]} modules
 */
export function filesOfModules(bundle, modules) {
  const paths = modules.map((path) => join(home, path))
  /** @type {Set<string>} */
  const files = new Set()
  /** @param {string} file */
  const addWithImports = (file) => {
    const chunk = bundle[file]
    if (chunk?.type !== 'chunk' || files.has(file)) return
    files.add(file)
    for (const style of chunk.viteMetadata?.importedCss ?? []) files.add(style)
    chunk.imports.forEach(addWithImports)
  }
  for (const chunk of Object.values(bundle)) {
    const module = chunk.type === 'chunk' ? chunk.facadeModuleId : undefined
    if (module && paths.includes(module)) addWithImports(chunk.fileName)
  }
  return [...files]
}

/** @param {string} file */
function preloading(file) {
  const kind = file.endsWith('.css') ? { rel: 'preload', as: 'style' } : { rel: 'modulepreload' }
  return { ...kind, crossorigin: true, href: `/${file}` }
}
