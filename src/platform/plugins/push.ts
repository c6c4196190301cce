import { openAppSettings } from '../appSettings'
import { asFailure, type Failure } from '../failure'
import { request } from '../http/request'
import { onNotificationEvents, showNotification, type PhoneNotification } from '../notifications'
import { permissionState, requestPermission } from '../permissions'
import { forgetPushKey, keepPushConnection, pushAddress, pushHeader } from '../pushConnection'

/** The local service is the provider. It reaches the app only while that is open. */

type Listener = (notification: PhoneNotification) => void
type Fail = (failure: Failure) => void
type Message =
  { type: 'connected'; deviceId: string } | ({ type: 'notification' } & PhoneNotification)

let notified: Listener = () => {}
let vibration: number[] = []
let badge = 0
let disconnect = () => {}

/** The provider sends no messages without a notification. */
export function setCallbacks(
  _onMessage: (message: unknown) => void,
  onNotification: Listener,
  onClick: Listener,
  onRemoved: Listener,
) {
  notified = onNotification
  onNotificationEvents({ click: onClick, remove: onRemoved })
}

/** Succeeds as soon as the provider is reached, however late that is. It wants no id or key. */
export function start(
  _appId: string,
  _appKey: string,
  success: (started: { deviceId: string }) => void,
  _fail: Fail,
) {
  let isStarted = false
  disconnect()
  disconnect = keepPushConnection((text) => {
    const message: Message = JSON.parse(text)
    if (message.type === 'notification') {
      receive(message)
    } else if (!isStarted) {
      isStarted = true
      success(message)
    }
  })
}

/** Nobody reaches the phone by its old id any more, also while it has no connection. */
export function endDevice() {
  disconnect()
  forgetPushKey()
}

function receive({ title, content, extra }: PhoneNotification) {
  const notification = { title, content, extra }
  notified(notification)
  void showNotification(notification, vibration)
  if (document.hidden) setBadgeNum(badge + 1)
}

/** How the phone treats the notifications; a browser only takes over how it vibrates. */
export type ChannelSettings = readonly [
  id: string,
  name: string,
  description: string,
  importance: number,
  null,
  boolean,
  lightColor: string,
  boolean,
  null,
  null,
  null,
  null,
  boolean,
  /** In ms: off, on, off ... */
  vibration: readonly number[],
]

export function createChannel(...call: [...ChannelSettings, success: () => void, fail: Fail]) {
  vibration = call[13].slice(1)
  call[14]()
}

/** Vendors wake apps that are closed. No browser can. */
export function initVendorChannel(_vendor: string, _settings: Record<string, string>) {}

/** The number on the app's icon; 0 takes it away. Only browsers that install web apps have one. */
export function setBadgeNum(count: number, success: () => void = () => {}, fail: Fail = () => {}) {
  badge = count
  if (!navigator.setAppBadge) {
    fail({ errCode: -1, errMsg: 'setBadgeNum:fail not available in this browser' })
    return
  }
  navigator.setAppBadge(count).then(success, (reason: unknown) => fail(asFailure(reason)))
}

export function listDeviceTags(success: (found: { tags: string[] }) => void, fail: Fail) {
  askForTags('GET', undefined, (answer) => success(answer as { tags: string[] }), fail)
}

export function bindDeviceTag(tags: string[], success: () => void, fail: Fail) {
  askForTags('POST', { tags }, success, fail)
}

export function unbindDeviceTag(tags: string[], success: () => void, fail: Fail) {
  askForTags('DELETE', { tags }, success, fail)
}

async function askForTags(
  method: string,
  data: object | undefined,
  success: (answer: unknown) => void,
  fail: Fail,
) {
  const answer = await request({ url: `${pushAddress()}/tags`, method, data, header: pushHeader() })
  if (!answer.answered) fail(answer)
  else if (answer.statusCode >= 400) fail({ errCode: answer.statusCode, errMsg: 'tags:fail' })
  else success(answer.data)
}

export function isNotificationEnabled(): boolean {
  return permissionState('notifications') === 'granted'
}

/** A browser asks once. After a "no", only its own settings can change that. False when it fails. */
export async function goNotificationSettings(): Promise<boolean> {
  if (permissionState('notifications') === 'prompt') return requestPermission('notifications')
  void openAppSettings()
  return true
}
