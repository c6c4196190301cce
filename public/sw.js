// Starts the app and opens its pages offline, from the builds that the app itself keeps in caches.
// It answers for the index page and the build's files, and for nothing else.

const indexPatience = 3000

addEventListener('install', () => skipWaiting())
addEventListener('activate', (event) => event.waitUntil(clients.claim()))
addEventListener('fetch', (event) => {
  const { origin, pathname } = new URL(event.request.url)
  if (event.request.method !== 'GET' || origin !== location.origin) return
  if (pathname === '/') event.respondWith(indexPage(event.request))
  if (/^\/(assets|static)\//.test(pathname)) event.respondWith(buildFile(event.request))
})

// The server's build when it answers in time, else the one that was kept.
async function indexPage(request) {
  const online = askServer(request)
  const kept = await caches.match('/')
  if (!kept) return online
  const late = new Promise((resolve) => setTimeout(resolve, indexPatience, kept))
  const first = await Promise.race([online, late])
  return first.ok ? first : kept
}

// The latest cache belongs to the running build: files without a hash in their name are right there.
async function buildFile(request) {
  const builds = (await caches.keys()).filter((name) => name.startsWith('voxiny-build-'))
  const kept = await caches.match(request, { cacheName: builds.at(-1) })
  if (kept) return kept
  const online = await askServer(request)
  return online.ok ? online : ((await caches.match(request)) ?? online)
}

function askServer(request) {
  return fetch(request).catch(() => Response.error())
}
