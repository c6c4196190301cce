import type { Visit } from '../hosts.ts'
import { dateText } from '../dates.ts'
import type { World } from '../world.ts'
import { accounts } from './accounts.ts'
import { pictureAddress } from './objectAddresses.ts'
import { marks, numberOf, type AudioRecord, type Mark } from './records.ts'
import { nameOf } from './teamAnswers.ts'
import { membershipOf } from './teams.ts'

/**
 * The comments on a recording, the newest first; each has its answers below it, the oldest first.
 * Those with whom it was shared learn who wrote them, but not which accounts these are.
 */
export function markThreads(visit: Visit, record: AudioRecord, isShared = false) {
  const all = marks(visit.world)
    .all()
    .filter((mark) => mark.record === record.id)
    .toSorted((one, other) => one.createdAt - other.createdAt)
  const item = (mark: Mark) => {
    const shown = markItem(visit, record, mark)
    return isShared ? { ...shown, user_id: '' } : shown
  }
  return all
    .filter(({ parent }) => !parent)
    .toReversed()
    .map((mark) => ({
      ...item(mark),
      replies: all.filter(({ parent }) => parent === mark.id).map(item),
    }))
}

export function markItem(visit: Visit, record: AudioRecord, mark: Mark) {
  const { world } = visit
  const author = accounts(world).get(mark.account)
  const member = membershipOf(world, record.space, mark.account)?.member
  return {
    id: numberOf(mark),
    public_id: mark.id,
    parent_public_id: mark.parent || null,
    mark_time: mark.time,
    user_id: mark.account,
    display_name: (member ? nameOf(world, member) : author?.nickname) ?? '',
    nickname: author?.nickname ?? '',
    avatar: pictureAddress(visit, member?.avatar || author?.avatar || ''),
    content: mark.content,
    created_at: dateText(mark.createdAt),
  }
}

export function removeMark(world: World, { id }: Mark) {
  for (const mark of marks(world).all()) {
    if (mark.id === id || mark.parent === id) marks(world).remove(mark.id)
  }
}
