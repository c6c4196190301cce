/*
 * Loads the public link of a record into the sheet's state and sends it out by clipboard, share
 * page or chat app. A link has to be there first: the ways out start with beginWithLink, which
 * refuses while state.link is empty. The sheet may close or change during an await, so results
 * reach the state only while their task is current.
 */
import { shareHosts } from '@/config/settings'
import { ShareError } from './shareScope'
import type { ShareServices, ShareSheet, ShareTask } from './shareSheet'
import type { ShareSheetState } from './shareSheetState'

/** They take a link only from the clipboard. */
const chatApps = {
  wechat: 'weixin://',
  qq: 'mqq://',
  dingtalk: 'dingtalk://',
  feishu: 'lark://',
}

/** Pages that pass a link on; it comes encoded. */
const sharePages = {
  // Here the link is the whole query; the other pages take it as a named parameter.
  line: (link: string) => `${shareHosts.line}/R/msg/text/?${link}`,
  whatsapp: (link: string) => `${shareHosts.whatsapp}/?text=${link}`,
  telegram: (link: string) => `${shareHosts.telegram}/share/url?url=${link}`,
  x: (link: string) => `${shareHosts.x}/intent/tweet?url=${link}`,
  linkedin: (link: string) => `${shareHosts.linkedin}/sharing/share-offsite/?url=${link}`,
}

export type ShareApp = keyof typeof chatApps | keyof typeof sharePages | 'more'

export const mainlandApps: ShareApp[] = ['wechat', 'qq', 'dingtalk', 'feishu', 'more']
export const otherApps: ShareApp[] = ['line', 'whatsapp', 'telegram', 'x', 'linkedin', 'more']

const copiedFor = 2000
/** Long enough to read what to do in the other app. */
const readingTime = 1500

/** The link of a share sheet, and the ways by which it leaves the app. */
export function linkSharing(sheet: ShareSheet, state: ShareSheetState, services: ShareServices) {
  const { authorize, online, platform } = services

  async function load() {
    const task = sheet.begin()
    // A second call during a load is dropped, so two answers can't compete for state.link.
    if (!task || state.linkLoading) return
    Object.assign(state, { linkLoading: true, linkError: '' })
    try {
      const link = await services.link(task.recordId, online())
      if (task.isCurrent()) state.link = link
    } catch (reason) {
      if (!task.isCurrent()) return
      // The connection is asked about again, as it may have gone during the request.
      state.linkError = online() ? 'failed' : 'offline'
      // The sheet says that it failed; only the service knows more.
      const hasWords = reason instanceof ShareError && reason.message !== ''
      if (hasWords) sheet.explain(reason, 'components.convert.linkFailed')
    }
    if (task.isCurrent()) state.linkLoading = false
  }

  /** The task that uses the link; the user is told when there is none. */
  function beginWithLink(): ShareTask | undefined {
    const task = sheet.begin()
    if (!task || state.link) return task
    const { linkLoading } = state
    platform.toast(`components.convert.${linkLoading ? 'linkGenerating' : 'linkFailed'}`)
    return undefined
  }

  async function copy() {
    const task = beginWithLink()
    if (!task || !(await authorize('copy')) || !task.isCurrent()) return
    if (await putOnClipboard(task)) platform.toast('utils.copySuccess')
  }

  // False means that the copy failed, which the user is told, or that the task ended meanwhile,
  // which stays silent.
  async function putOnClipboard({ isCurrent }: ShareTask): Promise<boolean> {
    const isCopied = await platform.copy(state.link)
    if (!isCurrent()) return false
    if (!isCopied) {
      platform.toast('utils.copyFailed')
      return false
    }
    state.copied = true
    sheet.after(copiedFor, () => (state.copied = false))
    return true
  }

  async function shareToPlatform(app: ShareApp) {
    const task = beginWithLink()
    if (!task || !(await authorize('send')) || !task.isCurrent()) return
    if (isChatApp(app)) return openChatApp(task, chatApps[app])
    // Encoding keeps the link's own "?" and "&" from splitting the query of the page: "?" becomes
    // "%3F".
    const isShared =
      app === 'more'
        ? await platform.share(state.link)
        : await platform.open(sharePages[app](encodeURIComponent(state.link)))
    if (!isShared) platform.track('分享失败', 215)
  }

  async function openChatApp(task: ShareTask, scheme: string) {
    // Stays set until the app has been tried, so a second tap starts no second timer.
    if (state.launching) return
    state.launching = true
    // Without a copied link there is nothing to paste, so the app stays shut and another try is
    // allowed.
    if (!(await putOnClipboard(task))) {
      if (task.isCurrent()) state.launching = false
      return
    }
    platform.toast('invitation.linkCopiedBeforeOpen', { duration: readingTime })
    // The task is checked twice: a sheet closed during the delay opens no app, and one closed
    // while the app opens brings no toast.
    sheet.after(readingTime, async () => {
      const isOpen = task.isCurrent() && (await platform.open(scheme))
      if (!task.isCurrent()) return
      state.launching = false
      if (!isOpen) platform.toast('invitation.appUnavailable')
    })
  }

  return { load, copy, shareToPlatform }
}

function isChatApp(app: ShareApp): app is keyof typeof chatApps {
  // As a type guard this leaves only "more" and the keys of sharePages for the rest of
  // shareToPlatform.
  return Object.hasOwn(chatApps, app)
}
