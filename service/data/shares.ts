import { randomBytes } from 'node:crypto'
import { table, type World } from '../world.ts'
import { accounts, onAccountEnd } from './accounts.ts'
import { exampleByShareId } from './examples.ts'
import { newNumber, onRecordEnd, records, type AudioRecord } from './records.ts'
import { membershipOf } from './teams.ts'

/** Opens a recording of somebody's personal space to all who have the link. */
interface ShareLink {
  /** In the address; nobody can guess it. */
  id: string
  record: string
}

/** A recording that somebody shared with somebody. */
interface Share {
  /** "shr_" and a number. */
  id: string
  /** Opens a personal recording for the one who got it, and for nobody else. */
  key: string
  record: string
  from: string
  to: string
  /** The phone number or e-mail address by which the one knows the other, or "". */
  address: string
  /** Removed by the one who got it. */
  state: 'new' | 'seen' | 'removed'
  sharedAt: number
}

const shareLinks = table<ShareLink>('shareLinks')
export const shares = table<Share>('shares')

/**
 * What the link to a recording names. Those of a team keep their own id, which publishes nothing: it
 * is good for the team's members only.
 */
export function linkIdOf(world: World, record: AudioRecord) {
  if (!isPersonal(world, record)) return record.id
  const known = shareLinks(world)
    .all()
    .find((link) => link.record === record.id)
  if (known) return known.id
  const id = newKey()
  shareLinks(world).put({ id, record: record.id })
  return id
}

/** By what the one who got a recording opens it. */
export function openingIdOf(world: World, { key }: Share, record: AudioRecord) {
  return isPersonal(world, record) ? key : record.id
}

/** What a link shows to everybody. */
export function publishedRecord(world: World, linkId: string) {
  const record = records(world).get(shareLinks(world).get(linkId)?.record ?? '')
  return record && isShown(world, record) ? record : exampleByShareId(linkId)
}

/** Who wants their account deleted shows nothing more to others, unless they come back in time. */
function isShown(world: World, { space, binnedAt }: AudioRecord) {
  return !binnedAt && !accounts(world).get(space)?.endsAt
}

/** What a link, or the id of a received recording, opens for somebody. */
export function sharedRecord(world: World, id: string, account = '') {
  const published = publishedRecord(world, id)
  if (published || !account) return published
  const ofTeam = records(world).get(id)
  if (ofTeam) return isMemberOf(world, ofTeam, account) && !ofTeam.binnedAt ? ofTeam : undefined
  return receivedShares(world, account).find(({ share }) => share.key === id)?.record
}

/** A recording of a team is for its members only. */
export function mayReceive(world: World, record: AudioRecord, account: string) {
  return isPersonal(world, record) || isMemberOf(world, record, account)
}

/** What others shared with somebody and they can open, the latest first. */
export function receivedShares(world: World, account: string) {
  return shares(world)
    .all()
    .filter((share) => share.to === account && share.state !== 'removed')
    .flatMap((share) => {
      const record = records(world).get(share.record)
      const isOpen = record && isShown(world, record) && mayReceive(world, record, account)
      return isOpen ? [{ share, record }] : []
    })
    .toReversed()
    .toSorted((one, other) => other.share.sharedAt - one.share.sharedAt)
}

/** The same recording shared with the same person once more is new to them again. */
export function giveShare(
  world: World,
  { record, from, to, address = '' }: Pick<Share, 'record' | 'from' | 'to'> & { address?: string },
): Share {
  const known = shares(world)
    .all()
    .find((share) => share.record === record && share.from === from && share.to === to)
  const share: Share = {
    id: known?.id ?? `shr_${newNumber()}`,
    key: known?.key ?? newKey(),
    record,
    from,
    to,
    address: address || (known?.address ?? ''),
    state: 'new',
    sharedAt: Date.now(),
  }
  shares(world).put(share)
  return share
}

export function noteAsSeen(world: World, record: string, account: string) {
  for (const share of shares(world).all()) {
    const isNew = share.record === record && share.to === account && share.state === 'new'
    if (isNew) shares(world).put({ ...share, state: 'seen' })
  }
}

/** A recording of somebody's own, or of a team that they are in now. */
export function ownRecord(world: World, account: string, id: string) {
  const record = records(world).get(id)
  const isOwn = record && (record.space === account || isMemberOf(world, record, account))
  return isOwn && !record.binnedAt ? record : undefined
}

/** What a team that is gone leaves behind belongs to nobody. */
function isPersonal(world: World, { space }: AudioRecord) {
  return accounts(world).get(space) !== undefined
}

function isMemberOf(world: World, { space }: AudioRecord, account: string) {
  return membershipOf(world, space, account)?.member.status === 'active'
}

/** Letters and digits: the app opens no other links. */
function newKey() {
  return randomBytes(16).toString('hex')
}

onRecordEnd((world, ended) => {
  shareLinks(world).removeWhere(({ record }) => ended.has(record))
  shares(world).removeWhere(({ record }) => ended.has(record))
})

onAccountEnd((world, { id }) =>
  shares(world).removeWhere(({ from, to }) => from === id || to === id),
)
