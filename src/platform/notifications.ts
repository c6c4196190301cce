import { asFailure } from './failure'
import { logFor } from './log'
import { permissionState } from './permissions'

export interface PhoneNotification {
  title: string
  content: string
  /** Whatever its sender wants back when it is tapped. */
  extra?: unknown
}

interface NotificationEvents {
  click: (notification: PhoneNotification) => void
  /** The user has swept it away. */
  remove: (notification: PhoneNotification) => void
}

interface Message {
  event: keyof NotificationEvents
  notification: PhoneNotification & { isRunning?: true }
}

const { info } = logFor('platform/notifications')

let events: NotificationEvents | undefined
/** A tap can have opened the app, which listens only later. */
const early: Message[] = []

/** Runs while the page loads: what the service worker tells is lost when nobody listens then. */
export function hearOfNotifications() {
  navigator.serviceWorker?.addEventListener('message', ({ data }: MessageEvent<Message>) => {
    if (!data.notification.isRunning) tell(data)
    else if (data.event === 'remove') isSweptAway = true
  })
}

export function onNotificationEvents(listeners: NotificationEvents) {
  events = listeners
  for (const message of early.splice(0)) tell(message)
}

function tell(message: Message) {
  if (events) events[message.event](message.notification)
  else early.push(message)
}

/** Shows nothing when the user doesn't allow it. `vibration` is in ms: on, off, on ... */
export async function showNotification(notification: PhoneNotification, vibration: number[] = []) {
  if (permissionState('notifications') !== 'granted') return
  try {
    await show(notification, { vibrate: vibration })
  } catch (reason) {
    info('the browser shows no notification:', asFailure(reason).errMsg)
  }
}

/** Each notification with this tag takes the place of the one before. */
const runningTag = 'running'
let isSweptAway = false

/**
 * Tells what the app does just now, as often as that changes. Once the user has swept it away, it
 * stays away until the next begins. Rejects when the browser shows none.
 */
export async function showRunning(notification: PhoneNotification) {
  if (isSweptAway) return
  const look = { tag: runningTag, silent: true, requireInteraction: true }
  await show({ ...notification, isRunning: true }, look)
}

/** Also hides one that a killed app has left. */
export async function hideRunning() {
  isSweptAway = false
  withoutWorker?.close()
  const worker = await activeWorker()
  worker?.postMessage({ closeTag: runningTag })
}

let withoutWorker: Notification | undefined

/** The service worker shows them where there is one: phones refuse those of a page. */
async function show(notification: Message['notification'], look: ShownOptions) {
  const { title, content } = notification
  const options = {
    ...look,
    body: content,
    icon: '/static/app/icon.png',
    badge: '/static/app/notification.png',
  }
  const worker = await activeWorker()
  if (worker) return worker.postMessage({ notification, options })
  const shown = new Notification(title, options)
  if (look.tag) withoutWorker = shown
  shown.addEventListener('click', () => {
    window.focus()
    shown.close()
    if (!look.tag) tell({ event: 'click', notification })
  })
}

type ShownOptions = NotificationOptions & { vibrate?: number[] }

async function activeWorker() {
  const worker = (await navigator.serviceWorker?.getRegistration())?.active
  // What it is told before it is ready gets lost.
  if (worker?.state === 'activating') {
    await new Promise((changed) => {
      worker.addEventListener('statechange', changed, { once: true })
    })
  }
  return worker
}
