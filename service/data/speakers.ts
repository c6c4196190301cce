import { textIn, type Text } from '../../src/texts.ts'
import type { Visit } from '../hosts.ts'
import { conversationNamed } from '../speech/conversations.ts'
import { table, type World } from '../world.ts'
import { accounts, onAccountEnd } from './accounts.ts'
import { pictureAddress } from './objectAddresses.ts'
import { newNumber, onRecordEnd, type AudioRecord } from './records.ts'
import { onSpaceEnd } from './spaces.ts'
import { nameOf } from './teamAnswers.ts'
import { membersOf, membershipOf } from './teams.ts'
import type { Asker } from './tokens.ts'

/** Where a name comes from. */
export interface NameSource {
  type: 'profile' | 'team_member' | 'personal_user'
  /** That of the profile or of the account. */
  id: string
}

/** Who one of the voices of a recording is. */
export interface Speaker {
  /** Made of the two that follow. */
  id: string
  record: string
  number: number
  name: string
  source?: NameSource
}

/** A name that somebody gave to a voice, for the next recording with it. */
interface SpeakerProfile {
  /** "spk_" and a number. */
  id: string
  account: string
  space: string
  name: string
  usedAt: number
}

const speakers = table<Speaker>('speakers')
const profiles = table<SpeakerProfile>('speakerProfiles')

/** What a voice is called that has no name. */
export const speakerLabel: Text = [
  '发言人 {number}',
  '發言人 {number}',
  'Speaker {number}',
  '話者 {number}',
]

export const longestName = 50
const mostProfiles = 30

/**
 * A voice has no name until somebody gives it one; in the sample speech, somebody did. People are called
 * as they call themselves by now.
 */
export function speakersOf(world: World, record: AudioRecord): Speaker[] {
  const { speech, conversation, language } = record
  const sample = (speech && conversationNamed(conversation)?.speakers) || []
  const known = new Map(
    sample.map((name, number) => [number, speakerOf(record, number, textIn(language, name))]),
  )
  for (const speaker of speakers(world).all()) {
    if (speaker.record !== record.id) continue
    const name = nameIn(world, record.space, personOf(speaker.source)) || speaker.name
    known.set(speaker.number, { ...speaker, name })
  }
  return [...known.values()].toSorted((one, other) => one.number - other.number)
}

/** Tells what a voice of a recording is called, by its number. Two with one name are one speaker. */
export function speakerNamer(world: World, record: AudioRecord) {
  const names = new Map(speakersOf(world, record).map(({ number, name }) => [number, name]))
  return (number: number) =>
    names.get(number) ?? textIn(record.language, speakerLabel, { number: number + 1 })
}

export function nameSpeaker(
  world: World,
  record: AudioRecord,
  number: number,
  name: string,
  source?: NameSource,
) {
  const speaker = speakerOf(record, number, name, source)
  speakers(world).put(speaker)
  return speaker
}

function speakerOf(
  { id: record }: AudioRecord,
  number: number,
  name: string,
  source?: NameSource,
): Speaker {
  return { id: `${record}/${number}`, record, number, name, source }
}

export function speakerItem(visit: Visit, record: AudioRecord, { number, name, source }: Speaker) {
  return { speaker_id: number, name, avatar: avatarOf(visit, record.space, personOf(source)) }
}

/** The account of somebody who was chosen; "" for a name that somebody typed. */
function personOf(source: NameSource | undefined) {
  return source && source.type !== 'profile' ? source.id : ''
}

/** "" once their account has gone. */
function nameIn(world: World, space: string, account: string) {
  const member = membershipOf(world, space, account)?.member
  return member ? nameOf(world, member) : (accounts(world).get(account)?.nickname ?? '')
}

function avatarOf(visit: Visit, space: string, account: string) {
  const own = membershipOf(visit.world, space, account)?.member.avatar
  return pictureAddress(visit, own || (accounts(visit.world).get(account)?.avatar ?? ''))
}

/** Keeps a name that somebody typed, to offer it again. */
export function profileNamed(world: World, { account, space }: Asker, name: string): NameSource {
  const own = profilesOf(world, { account, space })
  const id = own.find((profile) => profile.name === name)?.id ?? `spk_${newNumber()}`
  profiles(world).put({ id, account: account.id, space, name, usedAt: Date.now() })
  const others = own.filter((profile) => profile.id !== id)
  for (const old of others.slice(mostProfiles - 1)) profiles(world).remove(old.id)
  return { type: 'profile', id }
}

function profilesOf(world: World, { account, space }: Asker) {
  return profiles(world)
    .all()
    .filter((profile) => profile.account === account.id && profile.space === space)
    .toSorted((one, other) => other.usedAt - one.usedAt)
}

/** False when the account has no such profile. */
export function removeProfile(world: World, asker: Asker, id: string) {
  const isOwn = profilesOf(world, asker).some((profile) => profile.id === id)
  if (isOwn) profiles(world).remove(id)
  return isOwn
}

interface Candidate {
  source: NameSource
  name: string
}

/** All whom somebody may name as a speaker, beside those who have been. */
export function candidatesFor(world: World, asker: Asker): Candidate[] {
  const { account, space, membership } = asker
  const people: Candidate[] = membership
    ? membersOf(world, space)
        .filter(({ status }) => status === 'active')
        .map((member) => ({
          source: { type: 'team_member', id: member.account },
          name: nameOf(world, member),
        }))
    : [{ source: { type: 'personal_user', id: account.id }, name: account.nickname }]
  const used = profilesOf(world, asker).map(({ id, name }): Candidate => ({
    source: { type: 'profile', id },
    name,
  }))
  return [...people, ...used]
}

export function isSameSource(one: NameSource | undefined, other: NameSource) {
  return one?.type === other.type && one.id === other.id
}

/** The candidates as the app reads them, with those who speak in the recording already. */
export function candidateItems(visit: Visit, record: AudioRecord, asker: Asker) {
  const named = speakersOf(visit.world, record)
  const candidates = candidatesFor(visit.world, asker)
  // Somebody whose name stands there already is no second one of that name.
  const isSame = (speaker: Speaker, { source, name }: Candidate) =>
    speaker.source ? isSameSource(speaker.source, source) : speaker.name === name
  const known = candidates.map((candidate) => {
    const { source, name } = candidate
    const speaker = named.find((one) => isSame(one, candidate))
    return {
      source_type: source.type,
      source_public_id: source.id,
      // The app names the members of a team by their numbers.
      source_id: Number(personOf(source)),
      speaker_id: speaker?.number ?? null,
      name,
      avatar: avatarOf(visit, asker.space, personOf(source)),
      bound: speaker !== undefined,
      source_status: 'active',
    }
  })
  const others = named
    .filter((speaker) => !candidates.some((one) => isSame(speaker, one)))
    .map((speaker) => ({
      ...speakerItem(visit, record, speaker),
      source_type: 'audio_speaker',
      source_public_id: String(speaker.number),
      source_id: speaker.number,
      bound: true,
      source_status: 'active',
    }))
  return [...known, ...others]
}

onRecordEnd((world, ended) => speakers(world).removeWhere(({ record }) => ended.has(record)))

onAccountEnd((world, { id }) => profiles(world).removeWhere(({ account }) => account === id))

onSpaceEnd((world, ended) => profiles(world).removeWhere(({ space }) => space === ended))
