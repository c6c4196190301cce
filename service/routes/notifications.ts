/*
 * Tells which push messages an account wants and changes that. Only the muted events are stored,
 * so somebody without an entry gets all of them, and so would an event added to the table later.
 */
import { textIn, type Text } from '../../src/texts.ts'
import { api } from '../api.ts'
import { mutedEvents } from '../data/notices.ts'
import { texts } from '../json.ts'
import { localeOf } from '../locale.ts'
import { refusals } from '../refusals.ts'

/** What people are told about, by the type of the push message. */
const events: Record<string, Text> = {
  'audio.file.completed': ['转写完成', '轉寫完成', 'Transcript ready', '文字起こしの完了'],
  'audio.file.shared': ['收到分享', '收到分享', 'Shared with you', '共有の受信'],
}

api.get('/api/notification/settings', ({ world, asker, incoming }) => {
  const muted = mutedEvents(world).get(asker.account.id)?.keys ?? []
  return Object.entries(events).map(([event_key, name]) => ({
    event_key,
    name: textIn(localeOf(incoming), name),
    event_type: event_key.split('.')[0],
    channel: 'push',
    enabled: !muted.includes(event_key),
  }))
})

api.put('/api/notification/settings', ({ world, asker: { account }, body }) => {
  const { event_key, channel } = texts(body, 'event_key', 'channel')
  // Own keys only: a name such as "toString", which every object inherits, must not pass as an
  // event.
  const isKnown = Object.hasOwn(events, event_key) && channel === 'push'
  if (!isKnown || typeof body.enabled !== 'boolean') return refusals.invalid
  const muted = mutedEvents(world).get(account.id)?.keys ?? []
  // Taking the key out first keeps it from being listed twice when somebody mutes the same event
  // again. Unmuting then just stores the rest.
  const others = muted.filter((key) => key !== event_key)
  mutedEvents(world).put({ id: account.id, keys: body.enabled ? others : [...others, event_key] })
  return undefined
})
