import { isInstalled } from './installed'
import { sleep } from './sleep'

/**
 * One copy of the app at a time, as on a phone: the tab that holds this lock is the app. Nothing of
 * the app loads without it, so two tabs never write over each other's records. The browser frees
 * it when its tab is left, closed or has crashed; nobody takes it by force.
 */
const appLock = 'voxiny-app'
/** Held beside it while the app records, where every tab can see it. */
const recordingLock = 'voxiny-recording'
/** Held while the app runs in a tab: what other apps share opens another window then. */
const tabLock = 'voxiny-in-tab'

type Message = 'who is the app?' | 'I am' | 'let me go on'
const tabs = new BroadcastChannel('voxiny-tabs')

/** A frozen tab doesn't answer, and neither does the page that a reload leaves behind. */
const answerPatience = 3000
const askAgainAfter = 500

let recordings = 0

/**
 * Makes this tab the app, unless another tab is. After a reload the page before may hold the lock a
 * moment longer; it doesn't answer any more, so this one waits for it.
 */
export async function becomeApp(): Promise<boolean> {
  let giveUpAt = performance.now() + answerPatience
  const listen = ({ data }: MessageEvent<Message>) => {
    if (data === 'I am') giveUpAt = 0
  }
  tabs.addEventListener('message', listen)
  say('who is the app?')
  let isApp = await takeLock({ ifAvailable: true })
  while (!isApp && performance.now() < giveUpAt) {
    await sleep(20)
    isApp = await takeLock({ ifAvailable: true })
  }
  tabs.removeEventListener('message', listen)
  return isApp
}

/** Ends the app in the other tab and makes this tab the app; false when that tab records. */
export async function takeOver(): Promise<boolean> {
  const otherRecords = new AbortController()
  // This tab stands in line before it asks: the lock is its own the moment that it comes free.
  const taken = takeLock({ signal: otherRecords.signal })
  say('let me go on')
  const asking = setInterval(async () => {
    if ((await appElsewhere()) === 'recording') otherRecords.abort()
    else say('let me go on')
  }, askAgainAfter)
  const isApp = await taken
  clearInterval(asking)
  return isApp
}

export type AppElsewhere = 'closed' | 'running' | 'recording'

/** What the app does in another tab, as seen by one that isn't the app. */
export async function appElsewhere(): Promise<AppElsewhere> {
  const { held = [] } = await navigator.locks.query()
  const names = held.map(({ name }) => name)
  if (names.includes(recordingLock)) return 'recording'
  return names.includes(appLock) ? 'running' : 'closed'
}

/** No other tab may become the app before the answer is called: it would end the recording. */
export function holdWhileRecording(): () => void {
  recordings++
  let end: (() => void) | undefined
  const ended = new Promise<void>((resolve) => (end = resolve))
  void navigator.locks.request(recordingLock, { mode: 'shared' }, () => ended)
  return () => {
    recordings--
    end?.()
  }
}

export const isRecording = () => recordings > 0

function takeLock(options: LockOptions): Promise<boolean> {
  return new Promise((resolve) => {
    const keep = (lock: Lock | null) => {
      resolve(lock !== null)
      if (!lock) return undefined
      actAsApp()
      return new Promise<never>(() => {})
    }
    navigator.locks.request(appLock, options, keep).catch(() => resolve(false))
  })
}

function actAsApp() {
  if (!isInstalled()) void navigator.locks.request(tabLock, () => new Promise<never>(() => {}))
  tabs.addEventListener('message', ({ data }: MessageEvent<Message>) => {
    if (data === 'who is the app?') say('I am')
    if (data === 'let me go on') void giveWay()
  })
  startAnewWhenBroughtBack()
  say('I am')
}

/** The browser may keep a page that is left, and bring it back when another tab has become the app. */
function startAnewWhenBroughtBack() {
  let isLeft = false
  addEventListener('pagehide', () => (isLeft = true))
  addEventListener('pageshow', ({ persisted }) => {
    if (persisted) location.reload()
  })
  // Before "pageshow", the browser says that the page is visible: the app would show once more.
  const keepQuiet = (event: Event) => {
    if (isLeft && document.visibilityState === 'visible') event.stopImmediatePropagation()
  }
  addEventListener('visibilitychange', keepQuiet, { capture: true })
}

/** A reload ends every timer, transfer and open file, and frees the lock. */
async function giveWay() {
  // The one who asked may be gone: a frozen tab reads its messages late.
  const { pending = [] } = await navigator.locks.query()
  const isAwaited = pending.some(({ name }) => name === appLock)
  if (isAwaited && !isRecording()) location.reload()
}

function say(message: Message) {
  tabs.postMessage(message)
}
