import { table, type World } from '../world.ts'
import { onRecordEnd } from './records.ts'

/** What a recording is to one of those who see it. */
interface Bookmark {
  /** Made of the two ids that follow. */
  id: string
  record: string
  account: string
  isRead: boolean
  /** When it became a favourite; 0 when it is none. */
  collectedAt: number
}

const bookmarks = table<Bookmark>('bookmarks')

export function bookmarkOf(world: World, record: string, account: string): Bookmark {
  const id = `${record}/${account}`
  const unread = { id, record, account, isRead: false, collectedAt: 0 }
  return bookmarks(world).get(id) ?? unread
}

export function putBookmark(world: World, bookmark: Bookmark) {
  bookmarks(world).put(bookmark)
}

onRecordEnd((world, ended) => bookmarks(world).removeWhere(({ record }) => ended.has(record)))
