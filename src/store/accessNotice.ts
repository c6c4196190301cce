import { shallowReactive, watchEffect } from 'vue'
import { openPages } from '@/platform/pages/pages'

/** A refusal that stays in front of the user until they act. */
export interface AccessNoticeContent {
  title: string
  message: string
  /** Rows below the message. */
  details?: readonly { label: string; value: string }[]
  /** Below the rows; only shown with them. */
  footer?: string
  /** Text of a line that runs the notice's link action. */
  linkText?: string
  /** Without it, or when the notice blocks, there is no button to cancel. */
  cancelText?: string
  confirmText: string
  /** Only the button that confirms leads on. */
  blocking: boolean
}

export interface AccessNotice extends AccessNoticeContent {
  id: number
  /** Of the page that shows it. */
  route: string
}

interface NoticeHooks {
  isValid: () => boolean
  confirm: () => Promise<void>
  link?: () => void
}

/** The one notice of the app. */
export const accessNotice = shallowReactive({ current: undefined as AccessNotice | undefined })

/** Routes of the open pages that can show it, with the number of such pages. */
const accessNoticeHosts = new Map<string, number>()

let hooks: NoticeHooks | undefined
let latestId = 0

// Who goes to another space or signs out leaves the notice behind.
watchEffect(() => {
  const { current } = accessNotice
  if (current && !isAccessNoticeValid()) dismissAccessNotice(current.id)
})

/**
 * Shows the notice on the page on top. False when that page can't: the caller then tells the user in
 * another way. A notice that stands there already stays, unless only the new one blocks.
 *
 * @param isValid Once false, the notice no longer concerns the user and goes.
 */
export function showAccessNotice(
  content: AccessNoticeContent,
  isValid: () => boolean,
  confirm: () => Promise<void>,
  link?: () => void,
): boolean {
  const route = openPages().at(-1)?.route ?? ''
  if (!isValid() || !accessNoticeHosts.has(route)) return false
  const { current } = accessNotice
  const stands = current?.route === route && isAccessNoticeValid()
  if (stands && (current.blocking || !content.blocking)) return true
  hooks = { isValid, confirm, link }
  accessNotice.current = { ...content, id: ++latestId, route }
  return true
}

/** Does nothing when another notice has come since. */
export function dismissAccessNotice(id: number) {
  if (accessNotice.current?.id !== id) return
  accessNotice.current = undefined
  hooks = undefined
}

function isAccessNoticeValid(): boolean {
  return hooks?.isValid() ?? false
}

/** Ends the notice and does what its button promises, once. */
export async function confirmAccessNotice(id: number) {
  const confirm = accessNotice.current?.id === id && isAccessNoticeValid() && hooks?.confirm
  dismissAccessNotice(id)
  if (confirm) await confirm()
}

export function followAccessNoticeLink(id: number) {
  if (accessNotice.current?.id === id && isAccessNoticeValid()) hooks?.link?.()
}

export function addAccessNoticeHost(route: string) {
  accessNoticeHosts.set(route, (accessNoticeHosts.get(route) ?? 0) + 1)
}

/** With the last page that could show it, the notice goes, too. */
export function removeAccessNoticeHost(route: string) {
  const left = (accessNoticeHosts.get(route) ?? 0) - 1
  if (left > 0) {
    accessNoticeHosts.set(route, left)
    return
  }
  accessNoticeHosts.delete(route)
  const { current } = accessNotice
  if (current?.route === route) dismissAccessNotice(current.id)
}
