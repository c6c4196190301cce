import type { Locale } from '../../src/texts.ts'
import { spokenConversation, type Speech } from '../speech/spoken.ts'
import { table, type World } from '../world.ts'
import { onAccountEnd } from './accounts.ts'
import { newNumber, type AudioRecord } from './records.ts'

/** A link to an online platform that somebody had resolved. The app downloads its media itself. */
interface Link {
  /** A number: the app names it when it uploads what it downloaded. */
  id: string
  account: string
  platform: string
  speech: Speech
  language: Locale
}

const links = table<Link>('links')

export function putLink(world: World, link: Omit<Link, 'id'>) {
  const id = newNumber()
  links(world).put({ ...link, id: String(id) })
  return id
}

/** What is known of a recording that came by a link. */
export function linkOf(world: World, account: string, id: number): Partial<AudioRecord> {
  const link = links(world).get(String(id))
  if (link?.account !== account) return {}
  const { platform, speech, language } = link
  return { platform, speech, language, conversation: spokenConversation }
}

onAccountEnd((world, { id }) => links(world).removeWhere(({ account }) => account === id))
