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

interface MissedPush {
  push: object
  isFor: (phone: string) => boolean
  endsAt: number
}

/** In ms: a phone that loads its page anew or changes its network is back by then. */
const patience = 10 * 60_000
let missed: MissedPush[] = []

/** What a phone missed while it had no connection for a moment. */
export function takeMissedPushes(phone: string): object[] {
  const waiting = missed.filter(({ endsAt }) => endsAt > Date.now())
  missed = waiting.filter(({ isFor }) => !isFor(phone))
  return waiting.filter(({ isFor }) => isFor(phone)).map(({ push }) => push)
}

interface Notice {
  /** One of those that people can mute. */
  type: string
  /** What a tap on it opens. */
  public_id: string
  /** The team where that is; "" for the personal space. Missing where it opens in any space. */
  team_id?: string
  title: Text
  values: Record<string, string>
  content: string
}

/** Tells somebody on their phone, now or when it is back, unless they don't want that. */
export function notify(
  world: World,
  account: string,
  { title, values, content, ...extra }: Notice,
) {
  const { pushClient = '', pushLocale } = accounts(world).get(account) ?? {}
  if (mutedEvents(world).get(account)?.keys.includes(extra.type)) return
  const locale = pushLocale ?? (world.region === 'mainland' ? 'zh-CN' : defaultLocale)
  const push = { title: textIn(locale, title, values), content, extra }
  const reach = phones.get(pushClient)
  if (reach) return reach(push)
  // By then, the login or the account may have ended.
  const isFor = (phone: string) => accounts(world).get(account)?.pushClient === phone
  if (pushClient) missed.push({ push, isFor, endsAt: Date.now() + patience })
}
