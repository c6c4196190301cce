import { withRoom } from './diskRoom'
import { asFailure } from './failure'
import { logFor } from './log'

const { info } = logFor('platform/offlineBuild')

/** Absent while the dev server serves the app. */
const buildId = document.documentElement.dataset.build
const cachePrefix = 'voxiny-build-'
const cacheName = cachePrefix + buildId

/** In ms. A network that stumbles is soon back, one that is gone may stay away. */
const [firstRetry, lastRetry] = [2000, 60_000]
/** In ms: the start comes first. */
const restBefore = 2000
/** A slow network brings them sooner side by side. */
const filesAtOnce = 6

/**
 * Goes on beside the start of the app, at once when this build is new here: the network may go any
 * moment, and without its files nobody can record.
 */
export async function startKeepingBuild() {
  setTimeout(keepBuild, (await isKept()) ? restBefore : 0)
}

async function isKept(): Promise<boolean> {
  try {
    return (await caches.match('/', { cacheName })) !== undefined
  } catch {
    return false
  }
}

/**
 * Keeps the whole running build: the app starts and every page opens offline, and also after the
 * server got a newer build. Files that went missing since the last start are fetched again.
 */
async function keepBuild(retryAfter = firstRetry) {
  if (!buildId) return
  try {
    await withRoom(() => navigator.serviceWorker.register('/sw.js'))
    await fill(await withRoom(() => caches.open(cacheName)))
    await dropOtherBuilds()
  } catch (reason) {
    info('the files for offline use are not complete yet:', asFailure(reason).errMsg)
    setTimeout(keepBuild, retryAfter, Math.min(retryAfter * 2, lastRetry))
  }
}

/** The index page goes in last, for without it a build never starts: none does with a file missing. */
async function fill(cache: Cache) {
  const kept = new Set((await cache.keys()).map(({ url }) => new URL(url).pathname))
  const missing = (await filesOnServer()).filter((file) => !kept.has(file)).values()
  const addFiles = async () => {
    for (const file of missing) await withRoom(() => cache.add(fresh(file)))
  }
  await Promise.all(Array.from({ length: filesAtOnce }, addFiles))
  if (kept.has('/')) return
  const indexPage = await fetch(fresh('/index.html'))
  // Files without a hash in their name may have come from a newer build.
  await filesOnServer()
  await withRoom(() => cache.put('/', indexPage))
}

async function filesOnServer(): Promise<string[]> {
  const build = await buildOnServer()
  if (build.id !== buildId) throw new Error('the server has another build now')
  return build.files.map((file) => `/${file}`)
}

async function buildOnServer(signal?: AbortSignal): Promise<{ id: string; files: string[] }> {
  const answer = await fetch(fresh('/build.json'), { signal })
  return answer.json()
}

/** In ms. Somebody waits to hear why a page doesn't open. */
const patience = 2000

/** The server has another build now: what this one hasn't kept yet is gone. */
export async function isBuildReplaced(): Promise<boolean> {
  if (!buildId) return false
  try {
    const { id } = await buildOnServer(AbortSignal.timeout(patience))
    return id !== buildId
  } catch {
    return false
  }
}

async function dropOtherBuilds() {
  for (const name of await caches.keys()) {
    if (name.startsWith(cachePrefix) && name !== cacheName) await caches.delete(name)
  }
}

/** From the server and nowhere else: the header keeps the service worker from answering. */
function fresh(path: string) {
  return new Request(path, { cache: 'no-cache', headers: { 'For-Cache': 'yes' } })
}
