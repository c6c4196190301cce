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
  notification: PhoneNotification
}

const { info } = logFor('platform/notifications')

let events: NotificationEvents | undefined
/** A tap can have opened the app, which listens only later. */
const early: Message[] = []

/** Runs while the page loads: what the service worker tells is lost when nobody listens then. */
export function hearOfNotifications() {
  navigator.serviceWorker?.addEventListener('message', ({ data }: MessageEvent<Message>) =>
    tell(data),
  )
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
  const { title, content } = notification
  const options = {
    body: content,
    icon: '/static/app/icon.png',
    badge: '/static/app/notification.png',
  }
  try {
    // The service worker shows them where there is one: phones refuse those of a page.
    const worker = await navigator.serviceWorker.getRegistration()
    if (worker?.active) {
      worker.active.postMessage({ notification, options: { ...options, vibrate: vibration } })
      return
    }
    const shown = new Notification(title, options)
    shown.addEventListener('click', () => {
      window.focus()
      shown.close()
      tell({ event: 'click', notification })
    })
  } catch (reason) {
    info('the browser shows no notification:', asFailure(reason).errMsg)
  }
}
