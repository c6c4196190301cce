import {
  checkAudioPermission,
  checkNotificationPermission,
  requestAudioPermission,
  requestNotificationPermission,
} from '@/platform/plugins/ts-utils'

/** The microphone. Only the status "granted" means that the app may use it. */
export class AudioPermission {
  checkPermission(): string {
    return checkAudioPermission()
  }

  requestPermission(): Promise<boolean> {
    return requestAudioPermission()
  }

  /** Asks the user only when the app has no permission yet. */
  async requestRecordingPermission(): Promise<boolean> {
    return this.checkPermission() === 'granted' || this.requestPermission()
  }
}

export class NotificationPermission {
  checkPermission(): string {
    return checkNotificationPermission()
  }

  requestPermission(): Promise<boolean> {
    return requestNotificationPermission()
  }
}
