import { asFailure } from './failure'
import { logFor } from './log'

const { warn } = logFor('platform/permissions')

export type Permission = 'microphone' | 'camera' | 'notifications'

/** What the phone's system calls them. */
const systemNames: Record<Permission, string> = {
  microphone: 'android.permission.RECORD_AUDIO',
  camera: 'android.permission.CAMERA',
  notifications: 'android.permission.POST_NOTIFICATIONS',
}

const permissions: Permission[] = ['microphone', 'camera', 'notifications']
const states = new Map<Permission, PermissionState>()
const followers = new Set<() => void>()

/** Tells of every change, also of one in the browser's settings; the answer ends it. */
export function onPermissionChange(changed: () => void): () => void {
  followers.add(changed)
  return () => followers.delete(changed)
}

function setState(permission: Permission, state: PermissionState) {
  states.set(permission, state)
  for (const changed of followers) changed()
}

/** Both get the system's names. */
export interface PermissionRequestListener {
  /** The user is asked from now on. */
  confirm: (names: string[]) => void
  /** They have answered. */
  complete: (names: string[]) => void
}

const listeners = new Set<PermissionRequestListener>()

/** Follows the questions that the browser asks the user; the answer ends it. */
export function onPermissionRequest(listener: PermissionRequestListener): () => void {
  listeners.add(listener)
  return () => listeners.delete(listener)
}

/** For whatever makes the browser ask, unless it knows the user's answer. */
export async function whileAskingFor<T>(permission: Permission, ask: () => Promise<T>): Promise<T> {
  const names = permissionState(permission) === 'prompt' ? [systemNames[permission]] : []
  for (const { confirm } of listeners) confirm(names)
  try {
    return await ask()
  } finally {
    for (const { complete } of listeners) complete(names)
  }
}

/**
 * Asks the browser what the user has allowed, and follows it from then on. Runs before the app's
 * modules load: they want the answer at once.
 */
export async function openPermissions() {
  await Promise.all(permissions.map(follow))
}

async function follow(permission: Permission) {
  try {
    const status = await navigator.permissions.query({ name: permission })
    const note = () => setState(permission, refusesAnyway(permission) ? 'denied' : status.state)
    status.addEventListener('change', note)
    note()
  } catch (reason) {
    // Some browsers only tell when they are asked for the thing itself.
    warn(`the browser doesn't tell about the ${permission}:`, asFailure(reason).errMsg)
  }
}

/** Some browsers have no notifications, or none for pages like this one, and say "prompt" all the same. */
function refusesAnyway(permission: Permission) {
  const isKnown = 'Notification' in globalThis && Notification.permission !== 'denied'
  return permission === 'notifications' && !isKnown
}

/** Answered at once. */
export function permissionState(permission: Permission): PermissionState {
  return states.get(permission) ?? 'prompt'
}

/** Asks the browser itself, whose notice of a change can come late. */
export async function currentPermission(permission: Permission): Promise<PermissionState> {
  const status = await navigator.permissions.query({ name: permission }).catch(() => undefined)
  return status?.state ?? permissionState(permission)
}

/** Asks the user, unless the answer is known to be yes. Never rejects. */
export async function requestPermission(permission: Permission): Promise<boolean> {
  if (permissionState(permission) === 'granted') return true
  if (permission === 'notifications') await untilTapped()
  try {
    const granted = await whileAskingFor(permission, requests[permission])
    // The browser's own notice may come later than the caller's next look.
    if (granted) setState(permission, 'granted')
    return granted
  } catch (reason) {
    warn(`no ${permission}:`, asFailure(reason).errMsg)
    return false
  }
}

/** But for Chromium, browsers ask for notifications only when the user has just tapped. */
async function untilTapped() {
  if ('userAgentData' in navigator || navigator.userActivation.isActive) return
  await new Promise((resolve) => addEventListener('click', resolve, { once: true, capture: true }))
}

const requests: Record<Permission, () => Promise<boolean>> = {
  microphone: () => openOnce({ audio: true }),
  camera: () => openOnce({ video: true }),
  notifications: async () => (await Notification.requestPermission()) === 'granted',
}

/** Browsers ask for a device only when it is opened. */
async function openOnce(devices: MediaStreamConstraints) {
  try {
    const stream = await navigator.mediaDevices.getUserMedia(devices)
    for (const track of stream.getTracks()) track.stop()
    return true
  } catch (reason) {
    // The user allowed it, but another app has it just now.
    if (reason instanceof DOMException && reason.name === 'NotReadableError') return true
    throw reason
  }
}
