import { loginIdentity, spaceIdentity } from '@/store/spaceIdentity'
import { isWorkspaceReady } from '@/store/workspaceSession'
import type { HomeListItem } from './homeListItem'

type Card = Pick<HomeListItem, 'detailId' | 'title' | 'durationSeconds'>

let opened: (Card & { isOwn: () => boolean }) | undefined

/** The page of a record begins with what its card showed. */
export function noteOpenedRecord({ detailId, title, durationSeconds }: Card) {
  // While the app starts, only the login is known yet.
  const identity = isWorkspaceReady() ? spaceIdentity : loginIdentity
  const owner = identity()
  opened = { detailId, title, durationSeconds, isOwn: () => owner === identity() }
}

export const openedRecord = (id: string) =>
  opened?.detailId === id && opened.isOwn() ? opened : undefined
