import { defaultLocale, textIn, type Text } from '../../src/texts.ts'
import { table, type World } from '../world.ts'
import { accounts } from './accounts.ts'

interface MutedEvents {
  /** That of the account. */
  id: string
  keys: string[]
}

/** What people don't want to be told about. */
export const mutedEvents = table<MutedEvents>('mutedEvents')

/** The phones that a push reaches now, by their ids: those with an open connection. */
export const phones = new Map<string, (push: object) => void>()

interface Notice {
  /** One of those that people can mute. */
  type: string
  /** What a tap on it opens. */
  public_id: string
  title: Text
  values: Record<string, string>
  content: string
}

/** Tells somebody on their phone, unless they don't want that. */
export function notify(
  world: World,
  account: string,
  { title, values, content, ...extra }: Notice,
) {
  const { pushClient = '', pushLocale } = accounts(world).get(account) ?? {}
  if (mutedEvents(world).get(account)?.keys.includes(extra.type)) return
  const locale = pushLocale ?? (world.region === 'mainland' ? 'zh-CN' : defaultLocale)
  phones.get(pushClient)?.({ title: textIn(locale, title, values), content, extra })
}
