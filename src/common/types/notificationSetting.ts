import { coerceBoolean, coerceString, listOf, recordOf, type ReadBy } from '../json'

/** Whether the user hears of one kind of event. */
export type NotificationSetting = ReadBy<typeof readNotificationSetting>
const readNotificationSetting = recordOf({
  event_key: coerceString,
  /** For the user to read. */
  name: coerceString,
  event_type: coerceString,
  /** How the news arrives, such as "push". */
  channel: (value) => coerceString(value) || 'push',
  enabled: coerceBoolean,
})

export type NotificationSettingUpdate = Pick<
  NotificationSetting,
  'event_key' | 'channel' | 'enabled'
>

export const readNotificationSettings = listOf(readNotificationSetting)
