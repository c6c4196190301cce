/*
 * Works out what the home lists look like after a delete, read, rename or collect, and writes them
 * into the state passed in. The request becomes a set of changed fields, which is merged into the
 * matching entry of both favorites and shared, or the entry is dropped.
 */
import type { HomeListItem } from '@/common/records/homeListItem'
import type { FileActionRequest } from '@/common/records/recordActionApi'
import type { HomeCollectionsState } from '../homeState'

/**
 * Shows what an action has done to a record, without loading a list anew. That of all records knows it
 * already.
 */
export function showFileChange(
  state: HomeCollectionsState,
  id: string,
  request: FileActionRequest,
) {
  const { action, collect } = request
  const isGone = action === 'delete'
  const item = changedItem(request)
  const isIt = (one: HomeListItem) => one.id === id
  if (!isGone && !item) return
  // With `collect` false, the entry leaves favorites but stays in shared, where its `favorite`
  // becomes false.
  state.favorites = changed(state.favorites, isIt, item, isGone || collect === false)
  state.shared = changed(state.shared, isIt, item, isGone)
}

function changed<Entry extends object>(
  entries: Entry[],
  isIt: (entry: Entry) => boolean,
  change: Partial<Entry> | undefined,
  isGone: boolean,
): Entry[] {
  // The same array goes back, so a list without the record is not replaced.
  if (!entries.some(isIt)) return entries
  if (isGone) return entries.filter((entry) => !isIt(entry))
  return entries.map((entry) => (isIt(entry) ? { ...entry, ...change } : entry))
}

function changedItem({ action, title, collect }: FileActionRequest) {
  const changes: Partial<Record<typeof action, Partial<HomeListItem>>> = {
    read: { unread: false },
    rename: { title },
    collect: { favorite: collect },
  }
  return changes[action]
}
