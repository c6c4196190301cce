import type { MessageKey } from '../i18n/messages'
import { noReason, type ApiResponse } from '../request'
import type { authorizeTeamAction, explainTeamDenial } from '../team/teamAccess'
import type { fetchAudioDetail, fetchRecentRecipients, shareToUser } from './shareApi'
import type { buildShareLink } from './shareLink'
import type { SharePlatform } from './sharePlatform'
import { ShareError, type ShareScope } from './shareScope'
import { closedShareSheet, type ShareSheetState } from './shareSheetState'

/** What a share sheet needs of the rest of the app. */
export interface ShareServices {
  scope: () => ShareScope
  online: () => boolean
  authorize: typeof authorizeTeamAction
  denied: typeof explainTeamDenial
  link: typeof buildShareLink
  recent: typeof fetchRecentRecipients
  send: typeof shareToUser
  audio: typeof fetchAudioDetail
  platform: SharePlatform
}

/** Something that takes time, for the record and the user with whom the sheet was opened. */
export interface ShareTask {
  recordId: string
  owner: ShareScope
  /** False once the sheet was closed, or stands before another user: then nothing may follow. */
  isCurrent: () => boolean
}

export type ShareSheet = ReturnType<typeof createShareSheet>

/** The life of a share sheet: nothing that was begun in it outlives it. */
export function createShareSheet(state: ShareSheetState, { scope, platform }: ShareServices) {
  let owner: ShareScope | undefined
  let opening = 0
  let isBusy = false
  const endings = new Set<() => void>()

  function close() {
    opening++
    owner = undefined
    for (const end of endings) end()
    endings.clear()
    showBusy()
    Object.assign(state, closedShareSheet())
  }

  /** False for a visitor, who can share nothing. */
  function open(recordId: string, filename: string): boolean {
    close()
    const user = scope()
    if (!user.account || !user.token) return false
    owner = user
    Object.assign(state, { visible: true, recordId, filename, mainland: user.mainland })
    return true
  }

  /** Undefined when the sheet is closed. One that was opened by another user closes now. */
  function begin(): ShareTask | undefined {
    const started = opening
    const user = owner
    const isCurrent = () => {
      if (started !== opening || !user || !state.visible) return false
      if (scope().signature === user.signature) return true
      close()
      return false
    }
    return user && isCurrent() ? { recordId: state.recordId, owner: user, isCurrent } : undefined
  }

  /** Another one for each opening. */
  function identity(): number {
    begin()
    return opening
  }

  /** Runs when the sheet closes, unless it is released before. */
  function atEnd(end: () => void) {
    endings.add(end)
    return () => endings.delete(end)
  }

  function after(ms: number, run: () => void) {
    const timer = setTimeout(() => {
      release()
      run()
    }, ms)
    const release = atEnd(() => clearTimeout(timer))
  }

  /** Without a text, the indicator goes. */
  function showBusy(text?: MessageKey, cancel?: () => void) {
    if (!text && !isBusy) return
    isBusy = text !== undefined
    platform.loading(text, cancel)
  }

  /** Tells why something failed: in the service's words, else in those of the text. */
  function explain(reason: unknown, text: MessageKey) {
    if (reason instanceof ShareError && reason.kind === 'stale') return
    const isOffline = reason instanceof ShareError && reason.kind === 'offline'
    const words = reason instanceof ShareError ? reason.message : ''
    platform.toast(isOffline ? 'menu.checkNetworkText' : text, { words })
  }

  return { open, close, begin, identity, atEnd, after, showBusy, explain }
}

/** The data of an answer; its refusal becomes the reason of a `ShareError`. */
export function dataOf({ code, message, data }: ApiResponse): unknown {
  if (code === 200) return data
  throw new ShareError('failed', code > 0 && message !== noReason ? message : '')
}
