import { showAppWith } from './appLife'
import { asFailure } from './failure'
import { fileExists, writeFile } from './files/files'
import { inTurn } from './files/inTurn'
import { filesInForm, firstNameInForm } from './formFiles'
import { isInstalled } from './installed'
import { logFor } from './log'
import { sleep } from './sleep'
import { readStorage, removeStorage, writeStorage } from './storage'
import { temporaryPath } from './temporaryFiles'

// Other apps share files by posting a form to this one. The service worker takes it and hands it to the
// page that opens, or to the one that records. Its files are copied as those that the user chooses are.

const { warn } = logFor('platform/sharedFiles')

const listKey = 'shared_files'

/** In ms. The app starts without files that take longer. */
const patience = 1000
/** The service worker has been ended, and the forms with it. */
const lostAfter = 10_000
/** In ms. Until then, a share opens its page, which takes the place of this one. */
const arrivalPatience = 10_000

type Form = [share: string, form: Blob]

interface Delivery {
  /** The share that has opened this page, if one has. */
  own?: string
  forms: Promise<Form[]>
  /** The service worker lets go of the form. */
  confirm: (share: string) => void
}

/** Runs as soon as the page loads: the service worker doesn't keep the forms for long. */
export function askForSharedForms(): Delivery | undefined {
  const [, own] = /^#shared=(\w+-[\w-]+)$/.exec(location.hash) ?? []
  return own ? { own, ...askForForms() } : undefined
}

function askForForms(): Delivery {
  const { port1, port2 } = new MessageChannel()
  const forms = new Promise<Form[]>((resolve) => {
    port1.addEventListener('message', ({ data }: MessageEvent<Form[]>) => resolve(data))
    port1.start()
    const { controller } = navigator.serviceWorker
    controller?.postMessage('shared forms', [port2])
    setTimeout(() => resolve([]), controller ? lostAfter : 0)
  })
  return { forms, confirm: (share) => port1.postMessage(share) }
}

/** Runs before the app loads, which asks for the files as soon as it shows. */
export async function receiveSharedFiles(delivery: Delivery) {
  const taken = takeDelivery(delivery)
  const count = await Promise.race([taken, sleep(patience)])
  if (count === undefined) void taken.then(() => showAppWith(''))
  history.replaceState(history.state, '', location.pathname)
}

/** Answers how many there were. */
async function takeDelivery({ own, forms, confirm }: Delivery) {
  const given = await forms
  // The page before may have copied it, as this one was late.
  const known = [...given.map(([share]) => share), ...rememberedFiles().map(({ share }) => share)]
  // One that is lost can't be read: the user is told.
  const isLost = own && !known.includes(own) && !isOpenedByLink()
  if (isLost) given.push([own, new Blob()])
  const noted: { share: string; take: () => Promise<unknown> }[] = []
  for (const [share, form] of given) {
    // Any website can post a form, but only the phone opens the installed app with it.
    const isFromPhone = share === own && isInstalled()
    noted.push({ share, take: await noteForm(form, { share, isFromPhone }) })
  }
  for (const { share, take } of noted) {
    await take()
    confirm(share)
  }
  return given.length
}

/** Anybody can make a link with the address of a share, but the service worker redirects to it. */
function isOpenedByLink() {
  const [opening] = performance.getEntriesByType('navigation')
  if (!(opening instanceof PerformanceNavigationTiming)) return false
  return opening.type === 'navigate' && opening.redirectCount === 0
}

/** While the app records, a share must not load its page anew: it hears of the files where it is. */
export function hearOfSharedFiles() {
  const arrivals = new BroadcastChannel('voxiny-shared')
  arrivals.addEventListener('message', async ({ data }: MessageEvent<Blob>) => {
    const isFromPhone = isInstalled() && document.visibilityState === 'visible'
    const take = await noteForm(data, { share: crypto.randomUUID(), isFromPhone })
    await take()
    showAppWith('')
  })

  // Who opens a page of the app just then breaks off the way to the share's own.
  let timer = 0
  addEventListener('beforeunload', () => {
    clearTimeout(timer)
    timer = setTimeout(takeLeftForms, arrivalPatience)
  })
}

async function takeLeftForms() {
  if (await takeDelivery(askForForms())) showAppWith('')
}

/** The service worker of earlier versions left the files in a folder. */
export async function takeFilesOfOldInbox() {
  const root = await navigator.storage.getDirectory()
  const inbox = await root.getDirectoryHandle('shared').catch(() => undefined)
  if (!inbox) return
  const found: File[] = []
  for await (const entry of inbox.values()) {
    // Beside a file that isn't whole lies what the browser has of it.
    const isFile = entry instanceof FileSystemFileHandle && !entry.name.endsWith('.crswap')
    if (isFile) found.push(await entry.getFile())
  }
  found.sort((a, b) => (a.name < b.name ? -1 : 1))
  // Before each name stand the time of its share and a number.
  const timeOf = ({ name }: File) => name.split('-', 1)[0] ?? ''
  let left = found.length
  for (const time of new Set(found.map(timeOf))) {
    const together = found.filter((file) => timeOf(file) === time)
    const files = together.map((file) => new File([file], file.name.replace(/^\S+ /, '')))
    // What is left of a share comes later, as another one.
    const share = together.map(({ name }) => name).join('/')
    const copied = await takeFiles(() => Promise.resolve(files), { share })
    left -= copied.length
    for (const file of copied) {
      await inbox.removeEntry(together[files.indexOf(file)]?.name ?? '')
    }
  }
  if (!left) await root.removeEntry('shared', { recursive: true })
  if (found.length) showAppWith('')
}

/** Shares that are still being copied. */
const coming = new Set<string>()

/** Whether the files of a share can be read; it settles once they are copied. */
type Arrival = Promise<boolean>

let latest: Arrival | undefined
let followArrival = (_arrival: Arrival) => {}

/** Whoever draws the phone's notices shows the user that files are coming, also those from before. */
export function followShares(follow: (arrival: Arrival) => void) {
  followArrival = follow
  if (latest) follow(latest)
}

/**
 * Gives the step that takes its files. To find them takes long in a large form, and others may come
 * first: if the app ends meanwhile, the next start tells by name what can't be read.
 */
async function noteForm(form: Blob, origin: Origin) {
  coming.add(origin.share)
  const note = await noteFirstFile(form, origin).catch(noteFailure)
  return () => takeFiles(() => filesInForm(form), origin, note)
}

async function noteFirstFile(form: Blob, origin: Origin) {
  const name = await firstNameInForm(form)
  // An earlier page may have copied the same share.
  if (!name || rememberedFiles().some(({ share }) => share === origin.share)) return undefined
  const path = temporaryPath(name)
  await writeFile(path, '')
  writeStorage(listKey, [...rememberedFiles(), { path, ...origin }])
  return path
}

/** Answers those that were copied. */
async function takeFiles(read: () => Promise<File[]>, origin: Origin, note?: string) {
  coming.add(origin.share)
  let copied: File[] = []
  latest = inTurn(listKey, async () => {
    const files = await read().catch(noteFailure)
    if (files) copied = (await copyFiles(files, origin).catch(noteFailure)) ?? []
    // Whoever follows the arrival tells of it now.
    else if (note) clearLastSharedFiles([note])
    coming.delete(origin.share)
    return files !== undefined
  })
  followArrival(latest)
  await latest
  return copied
}

function noteFailure(reason: unknown): undefined {
  warn('shared files did not come in:', asFailure(reason).errMsg)
}

async function copyFiles(files: File[], origin: Origin) {
  const paths = files.map(({ name }) => temporaryPath(name))
  // An empty file is left of a copy that never ends. The user learns that it can't be imported.
  for (const path of paths) await writeFile(path, '')
  // An earlier page may have begun with the same share.
  const others = rememberedFiles().filter(({ share }) => share !== origin.share)
  writeStorage(listKey, [...others, ...paths.map((path) => ({ path, ...origin }))])
  const copied: File[] = []
  for (const [index, file] of files.entries()) {
    const copy = writeFile(paths[index] ?? '', file)
    await copy.then(() => copied.push(file), noteFailure)
  }
  return copied
}

interface Origin {
  /** The same for all that were shared together. */
  share: string
  /** Else a website may have sent it. */
  isFromPhone?: boolean
}

interface SharedFile extends Origin {
  path: string
}

function sharedFiles(): SharedFile[] {
  return rememberedFiles().filter(({ path, share }) => fileExists(path) && !coming.has(share))
}

function rememberedFiles(): SharedFile[] {
  const files = readStorage(listKey)
  return Array.isArray(files) ? files.map(readSharedFile) : []
}

/** Earlier versions kept the path alone. */
function readSharedFile(file: SharedFile | string): SharedFile {
  return typeof file === 'string' ? { path: file, share: '' } : file
}

/**
 * The files that another app shared and that are still to be imported: JSON, [{ filePath, isFromPhone }].
 * Those of the next share come once these are forgotten.
 */
export function getLastSharedFiles(): string {
  const files = sharedFiles()
  const together = files.filter(({ share }) => share === files[0]?.share)
  return JSON.stringify(together.map(({ path, isFromPhone }) => ({ filePath: path, isFromPhone })))
}

export function clearLastSharedFiles(paths: readonly string[]) {
  const left = rememberedFiles().filter(({ path }) => !paths.includes(path))
  if (left.length) writeStorage(listKey, left)
  else removeStorage(listKey)
}
