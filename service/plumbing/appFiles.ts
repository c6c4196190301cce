import type { HttpBindings } from '@hono/node-server'
import type { Context } from 'hono'
import { readFile, stat } from 'node:fs/promises'
import { join } from 'node:path'
import { sendFile } from '../sendFile.ts'
import { confineCharts, releaseFromSandbox } from './sandbox.ts'

/** Answers with the file of the built app that has this path, if there is one. */
export async function sendAppFile(
  appFolder: string,
  { req, env }: Context<{ Bindings: HttpBindings }>,
) {
  const name = readName(new URL(req.url).pathname)
  const path = join(appFolder, name)
  const file = name ? await stat(path).catch(() => undefined) : undefined
  if (!file?.isFile()) return undefined
  if (name === chartPage) confineCharts(env.outgoing, chartLibraryIn(await readFile(path, 'utf8')))
  else releaseFromSandbox(env.outgoing)
  return sendFile(env, {
    path,
    name,
    version: `${file.size}-${file.mtimeMs}`,
    // A new build must show at once; only files with a hash in their name never change.
    cacheControl: name.startsWith('assets/') ? 'public, max-age=31536000, immutable' : 'no-cache',
  })
}

const chartPage = 'static/chart.html'

/** The origin that the build names in `<meta name="chart-library" content="https://...">`, or "". */
function chartLibraryIn(page: string) {
  const [, origin = ''] = /<meta name="chart-library" content="([^"]*)"/.exec(page) ?? []
  return /^https:\/\/[\w.-]+(:\d+)?$/.test(origin) ? origin : ''
}

/** The files of the app have plain names, and no such name leads out of its folder. */
function readName(pathname: string) {
  if (pathname === '/') return 'index.html'
  return /^(\/[\w@-][\w@.-]*)+$/.test(pathname) ? pathname.slice(1) : ''
}
