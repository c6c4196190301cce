import { coerceBoolean, coerceString, listOf, recordOf } from '../json'

/** Whether the user hears of one kind of event. */
export interface NotificationSetting {
  event_key: string
  /** For the user to read. */
  name: string
  event_type: string
  /** How the news arrives, such as "push". */
  channel: string
  enabled: boolean
}

export type NotificationSettingUpdate = Pick<
  NotificationSetting,
  'event_key' | 'channel' | 'enabled'
>

export const readNotificationSettings = listOf(
  recordOf<NotificationSetting>({
    event_key: coerceString,
    name: coerceString,
    event_type: coerceString,
    channel: (value) => coerceString(value) || 'push',
    enabled: coerceBoolean,
  }),
)
