import { spaceIdentity } from '@/store/spaceIdentity'
import type { HomeListItem } from './homeListItem'

type Card = Pick<HomeListItem, 'detailId' | 'title' | 'durationSeconds'>

let opened: (Card & { owner: unknown }) | undefined

/** The page of a record begins with what its card showed. */
export function noteOpenedRecord({ detailId, title, durationSeconds }: Card) {
  opened = { detailId, title, durationSeconds, owner: spaceIdentity() }
}

export const openedRecord = (id: string) =>
  opened?.detailId === id && opened.owner === spaceIdentity() ? opened : undefined
