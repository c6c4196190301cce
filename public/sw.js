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
  if (isShare) event.respondWith(takeSharedFiles(event))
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
  const online = askServer(request).then(openCache)
  return inTime(online, await caches.match('/'))
}

// A build that starts gets its cache at once: from then on, files come from no older build.
async function openCache(page) {
  const build = /data-build="(\w+)"/.exec(await page.clone().text())
  if (build) await caches.open(cachePrefix + build[1])
  return page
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

async function takeSharedFiles(event) {
  const taken = keepSharedFiles(event.request)
  if (!(await isRecording())) {
    const mark = await taken
    if (!(await isRecording())) return Response.redirect(`/${mark}`, 303)
  }
  // Another page would end the recording, also that of an error if the phone ended this worker. With
  // this answer, the browser stays where it is.
  event.waitUntil(taken.then((mark) => new BroadcastChannel('voxiny-shared').postMessage(mark)))
  return new Response(null, { status: 204 })
}

async function isRecording() {
  const { held } = await navigator.locks.query()
  return held.some(({ name }) => name === 'voxiny-recording')
}

// The app finds them in this folder when it starts. In a cache, they could fill the disk, which then
// costs all that is stored. Answers a mark that tells the app what has come.
async function keepSharedFiles(form) {
  // The same for all of them: they were shared together.
  const time = Date.now()
  const files = []
  try {
    const root = await navigator.storage.getDirectory()
    const inbox = await root.getDirectoryHandle('shared', { create: true })
    for await (const { name, pieces } of filesIn(form)) {
      const order = `${time}-${String(files.length).padStart(4, '0')}`
      const plainName = name.replace(/[/\\]/g, '_')
      const file = await inbox.getFileHandle(`${order} ${plainName}`, { create: true })
      const writable = await file.createWritable()
      files.push({ file, writable })
      for await (const piece of pieces) await writable.write(piece)
    }
    // Until then, all of them are empty: none comes in twice when the user shares them again.
    for (const { writable } of files) await writable.close()
  } catch (reason) {
    await Promise.allSettled(files.map(({ writable }) => writable.abort()))
    // Otherwise the empty files tell the app what didn't arrive.
    if (reason.name === 'QuotaExceededError') {
      await Promise.allSettled(files.map(({ file }) => file.remove()))
      return '#disk-full'
    }
  }
  return `#shared=${time}`
}

// Reads the form as it comes in: a phone's memory has no room for a long video.
async function* filesIn({ headers, body }) {
  const chunks = body.getReader()
  // After five minutes, the browser would end this worker and open an error in place of the app.
  setTimeout(() => chunks.cancel(), 280_000)
  // Every part follows a new line, but for the first one.
  let rest = bytesOf('\r\n')

  async function* piecesUntil(text) {
    const end = bytesOf(text)
    for (;;) {
      const at = find(end, rest)
      // The end may lie across two chunks.
      const length = at < 0 ? Math.max(0, rest.length - end.length + 1) : at
      if (length) yield rest.subarray(0, length)
      rest = rest.subarray(at < 0 ? length : at + end.length)
      if (at >= 0) return
      const { value, done } = await chunks.read()
      if (done) throw new Error('the form broke off')
      rest = joined(rest, value)
    }
  }

  async function textUntil(end) {
    const pieces = []
    for await (const piece of piecesUntil(end)) pieces.push(piece)
    return new Blob(pieces).text()
  }

  const [, boundary] = /boundary="?([^";]+)/.exec(headers.get('content-type'))
  const partEnd = `\r\n--${boundary}`
  await textUntil(partEnd)
  while ((await textUntil('\r\n')) !== '--') {
    const [, name] = /filename="([^"]*)"/.exec(await textUntil('\r\n\r\n')) ?? []
    if (name === undefined) await textUntil(partEnd)
    else yield { name: name.replaceAll('%22', '"'), pieces: piecesUntil(partEnd) }
  }
}

const bytesOf = (text) => new TextEncoder().encode(text)

function find(wanted, bytes) {
  let at = bytes.indexOf(wanted[0])
  while (at >= 0 && wanted.some((byte, index) => byte !== bytes[at + index])) {
    at = bytes.indexOf(wanted[0], at + 1)
  }
  return at
}

function joined(start, end) {
  const bytes = new Uint8Array(start.length + end.length)
  bytes.set(start)
  bytes.set(end, start.length)
  return bytes
}

// Phones show only those notifications that come from here. One after the other, so that none shows
// after it was closed.
let turn = Promise.resolve()
addEventListener('message', (event) => {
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
