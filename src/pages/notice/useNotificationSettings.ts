import { ref } from 'vue'
import { fetchNotificationSettings, saveNotificationSetting } from '@/common/account/accountApi'
import { failureText } from '@/common/failureText'
import type { ApiResponse } from '@/common/request'
import { showAppToast } from '@/common/toast'
import {
  readNotificationSettings,
  type NotificationSetting,
} from '@/common/types/notificationSetting'

/** What the user hears of, as the service names it. */
export function useNotificationSettings() {
  const settings = ref<NotificationSetting[]>([])
  let isLoading = false

  async function loadNotificationSettings() {
    if (isLoading) return
    isLoading = true
    const answer = await fetchNotificationSettings()
    isLoading = false
    const { code, data } = answer
    if (code === 200 && data) settings.value = readNotificationSettings(data)
    // Who is signed out has nothing to set here.
    else if (code !== 401) tellFailure(answer)
  }

  /** Turns the switch at once, and back when the service refuses. */
  async function toggleNotificationSetting(setting: NotificationSetting) {
    const { event_key, channel, enabled } = setting
    setting.enabled = !enabled
    const change = { event_key, channel, enabled: !enabled }
    const answer = await saveNotificationSetting(change)
    if (answer.code === 200) return
    setting.enabled = enabled
    tellFailure(answer)
  }

  return { settings, loadNotificationSettings, toggleNotificationSetting }
}

function tellFailure(answer: ApiResponse) {
  showAppToast({ title: failureText(answer) })
}
