/*
 * Loads the notification settings of the signed-in user and saves single switches. The switch
 * turns in the shared `settings` before the request goes out, and turns back if the save fails.
 * The same fetch serves the list and the check whether a change has arrived.
 */
import { reactive } from 'vue'
import { fetchNotificationSettings, saveNotificationSetting } from '@/common/account/accountApi'
import { sendForAccount } from '@/common/account/accountWork'
import { createContentLoad, freshContent } from '@/common/contentLoad'
import { writeFailure } from '@/common/failureText'
import { translate } from '@/common/i18n'
import { lookUp } from '@/common/lookup'
import { showAppToast } from '@/common/toast'
import {
  readNotificationSettings,
  type NotificationSetting,
} from '@/common/types/notificationSetting'
import { loginIdentity } from '@/store/spaceIdentity'

/** What the user hears of, as the service names it. */
export function useNotificationSettings() {
  // Deeply reactive, unlike a shallow list, because `turn` sets `enabled` inside an entry.
  const settings = reactive(freshContent<NotificationSetting[]>([]))
  const { load: loadNotificationSettings } = createContentLoad(settings, {
    identity: loginIdentity,
    fetch: fetchNotificationSettings,
    // Null marks anything but an array as unreadable, rather than as no settings.
    read: (data) => (Array.isArray(data) ? readNotificationSettings(data) : null),
    content: 'notification',
  })

  /** Turns the switch at once, and back when it could not be saved. */
  async function toggleNotificationSetting({ event_key, channel, enabled }: NotificationSetting) {
    // Both fields are needed: one event may have a switch for more than one channel.
    const isIt = (one: NotificationSetting) =>
      one.event_key === event_key && one.channel === channel
    // Looks the entry up anew, as a load may have replaced it, and flips it only if it still
    // stands at `from`. For a switch that is on, `turn(true)` sets it off and, after a failure,
    // `turn(false)` sets it on; if it is on by then, nothing happens.
    const turn = (from: boolean) => {
      const shown = settings.value.find(isIt)
      if (shown?.enabled === from) shown.enabled = !from
    }
    turn(enabled)
    // `enabled` was copied out before the turn, so it still holds the old value here.
    const change = { event_key, channel, enabled: !enabled }
    const answer = await sendForAccount(() => saveNotificationSetting(change), {
      name: `notification:${event_key}`,
      find: lookUp(fetchNotificationSettings, (data) =>
        readNotificationSettings(data).some((one) => isIt(one) && one.enabled === !enabled),
      ),
    })
    if (answer?.code === 200) return
    turn(!enabled)
    const failed = translate('recording.defaultSettingSaveFailed')
    // Without an answer the switch still turns back, but no toast is shown from here.
    if (answer) showAppToast({ title: writeFailure(answer, failed) })
  }

  return { settings, loadNotificationSettings, toggleNotificationSetting }
}
