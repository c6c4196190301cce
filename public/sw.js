// Starts the app and opens its pages offline, from the builds that the app itself keeps in caches.
// It answers for the index page and the build's files, takes the files that other apps share, and
// does nothing else with requests. It also tells the app what becomes of its notifications.

const cachePrefix = 'voxiny-build-'
const buildFiles = /^\/(assets\/|static\/|manifest\.)/
const patience = 3000
const sharePage = new URL('/share', location.origin).href

addEventListener('install', () => skipWaiting())
addEventListener('activate', (event) => event.waitUntil(clients.claim()))
addEventListener('fetch', (event) => {
  const { method, url, headers } = event.request
  const { origin, pathname } = new URL(url)
  const isShare = method === 'POST' && url === sharePage && !isOfOtherSite(headers)
  if (isShare) event.respondWith(passOn(event.request))
  if (method !== 'GET' || origin !== location.origin) return
  // An older build's file must not get into the cache of this one.
  if (headers.has('for-cache')) return
  const answer = pathname === '/' ? indexPage : buildFiles.test(pathname) && buildFile
  // Caches that a phone has damaged fail: the server can still answer.
  if (answer) event.respondWith(answer(event.request).catch(() => fetch(event.request)))
})

// Any site can post a form here, whose files would come in as if the user had shared them: the server
// refuses it. One that hides its origin can't be told from a phone, which has none.
function isOfOtherSite(headers) {
  return !['null', location.origin].includes(headers.get('origin') ?? 'null')
}

async function indexPage(request) {
  const kept = await caches.match('/')
  const online = askServer(request).then((page) => openBuild(page, kept))
  return inTime(online, kept)
}

// A build that starts gets its cache at once: from then on, files come from no older build.
async function openBuild(page, kept) {
  const text = await page.clone().text()
  const build = /data-build="(\w+)"/.exec(text)
  if (!build) return page
  const cacheName = cachePrefix + build[1]
  const isNew = !(await caches.match('/', { cacheName }))
  if (kept && isNew && !(await fetchAll(text.match(/\/assets\/[^"]+/g)))) return Response.error()
  await caches.open(cacheName)
  return page
}

// A new build may begin only with all that its start needs: on a bad network, the older one is better
// than none. The browser remembers the files for the page, and for the next try.
async function fetchAll(files) {
  const isThere = async (file) => {
    const answer = await buildFile(new Request(file))
    await answer.arrayBuffer()
    return answer.ok
  }
  const found = await Promise.all(files.map(isThere)).catch(() => [false])
  return found.every(Boolean)
}

// Files with a hash in their name are the same in every build. Of the others, an older build's is
// right when the server has no answer.
async function buildFile(request) {
  const isHashed = new URL(request.url).pathname.startsWith('/assets/')
  const builds = (await caches.keys()).filter((name) => name.startsWith(cachePrefix))
  const kept = await caches.match(request, isHashed ? {} : { cacheName: builds.at(-1) })
  return kept ?? inTime(askServer(request), await caches.match(request))
}

// The server's answer unless it is late or a refusal, else the one that was kept.
async function inTime(online, kept) {
  if (!kept) return online
  const late = new Promise((resolve) => setTimeout(resolve, patience, kept))
  const first = await Promise.race([online, late])
  return first.ok ? first : kept
}

function askServer(request) {
  return fetch(request).catch(() => Response.error())
}

// What other apps have shared, by the id of the share. The app copies the files itself: a disk that is
// filled from here costs all that is stored.
const forms = new Map()

async function passOn(request) {
  // However large it is, nothing of it is read yet. The page tells the user of one that broke off: an
  // error in place of the page would end the app, and its recording.
  const form = await request.blob().catch(() => new Blob())
  const { held } = await navigator.locks.query()
  const names = held.map(({ name }) => name)
  if (names.includes('voxiny-recording')) {
    new BroadcastChannel('voxiny-shared').postMessage(form)
    // Another page would end the recording. With 204, the browser stays where it is. But when a tab
    // records, the share has opened a window of its own, which would stay blank.
    const isInTab = names.includes('voxiny-in-tab')
    return isInTab ? Response.redirect('/', 303) : new Response(null, { status: 204 })
  }
  const share = crypto.randomUUID()
  forms.set(share, form)
  return Response.redirect(`/#shared=${share}`, 303)
}

// They stay here until the page says that it has them: the next share can take its place before.
function giveForms(page) {
  const given = [...forms]
  page.postMessage(given)
  if (!given.length) return undefined
  return new Promise((resolve) => {
    page.addEventListener('message', ({ data }) => {
      forms.delete(data)
      if (!given.some(([share]) => forms.has(share))) resolve()
    })
    page.start()
  })
}

// Phones show only those notifications that come from here. One after the other, so that none shows
// after it was closed.
let turn = Promise.resolve()
addEventListener('message', (event) => {
  if (event.data === 'shared forms') return event.waitUntil(giveForms(event.ports[0]))
  const run = () => (event.data.closeTag ? closeTagged(event.data.closeTag) : show(event))
  turn = turn.then(run, run)
  event.waitUntil(turn)
})

function show({ data: { notification, options }, source }) {
  const data = { notification, app: source.id }
  return registration.showNotification(notification.title, { ...options, data })
}

async function closeTagged(tag) {
  for (const shown of await registration.getNotifications({ tag })) shown.close()
}

addEventListener('notificationclick', (event) => event.waitUntil(clicked(event.notification)))
addEventListener('notificationclose', (event) => event.waitUntil(removed(event.notification)))

async function clicked(shown) {
  shown.close()
  const open = await appOf(shown)
  const app = open ?? (await clients.openWindow('/'))
  app?.postMessage({ event: 'click', notification: shown.data.notification })
  await open?.focus()
}

async function removed(shown) {
  const app = await appOf(shown)
  app?.postMessage({ event: 'remove', notification: shown.data.notification })
}

// After a reload the app has another id. The tab that was used last is the best guess then.
async function appOf({ data }) {
  const pages = await clients.matchAll({ type: 'window', includeUncontrolled: true })
  const tabs = pages.filter(({ url }) => new URL(url).pathname === '/')
  return tabs.find(({ id }) => id === data.app) ?? tabs[0]
}
