import { asFailure, type Failure } from '../failure'
import { hideRunning, showRunning } from '../notifications'
import { permissionState } from '../permissions'

interface NoticeText {
  title: string
  content: string
  fail?: (failure: Failure) => void
}

/** A browser has one place for such notices, with the app's own icon. */
interface KeepAliveOptions extends NoticeText {
  channelId: string
  channelName: string
  smallIcon: string
  enableSound: boolean
  success?: () => void
}

/** The one service of the phone, whichever instance started it. */
let isActive = false

/**
 * Shows in a notification what goes on while the app is out of sight. What keeps a recording itself
 * alive is part of the recorder, so that it needs no permission.
 */
export class KeepAlive {
  isActive = () => isActive

  async start({ title, content, success, fail }: KeepAliveOptions) {
    try {
      if (permissionState('notifications') !== 'granted') throw new Error('not allowed')
      isActive = true
      await showRunning({ title, content })
      success?.()
    } catch (reason) {
      isActive = false
      fail?.(asFailure(reason))
    }
  }

  update({ title, content, fail }: NoticeText) {
    if (isActive) showRunning({ title, content }).catch((reason) => fail?.(asFailure(reason)))
  }

  /** Also takes away what a killed app has left. */
  stop({ fail }: { fail?: (failure: Failure) => void } = {}) {
    isActive = false
    hideRunning().catch((reason) => fail?.(asFailure(reason)))
  }
}
