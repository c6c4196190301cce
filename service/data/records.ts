import { randomInt } from 'node:crypto'
import { defaultLocale, type Locale } from '../../src/texts.ts'
import type { Speech } from '../speech/spoken.ts'
import type { Stretch } from '../speech/stretches.ts'
import { table, type World } from '../world.ts'
import { inPieces, onSpaceEnd } from './spaces.ts'

/** A recording that the service holds. Its texts are beside it: what people change is small. */
export interface AudioRecord {
  /** "aud_" and a number. Some endpoints know it by the number alone. */
  id: string
  /** The inner id of a team, or the id of the account in its personal space. */
  space: string
  /** The account that looks after it: at first, whoever made it. */
  manager: string
  /** How it came: "recording" for one made with the app, anything else for an import. */
  source: string
  /** In seconds; 0 when nobody knows. */
  duration: number
  /** The key of the file that people uploaded, or the path of a sample on the media host. */
  sound: string
  format: string
  size: number
  /** What it was called when it came. */
  fileName: string
  /** What somebody called it since then, or "". */
  title: string
  /** The language of its texts. */
  language: Locale
  /** Which of the prepared conversations it holds, or "". */
  conversation: string
  /** The sample speech that it holds, whose sentences have their exact times; "" for all others. */
  speech: Speech | ''
  /** The key of the transcript that was written during the recording, or "". */
  liveTranscript: string
  /** What was heard of it by then; absent when nobody knows. */
  heard?: readonly Stretch[]
  /** The language into which it was translated during the recording, or "". */
  translation: string
  /** The online platform that it comes from, or "". */
  platform: string
  /** The recording session in which it was made, or "". */
  session: string
  /** The id of its folder, or "", and when it came there. */
  folder: string
  filedAt: number
  createdAt: number
  /** When the service began to work on it, for the last time. */
  startedAt: number
  /** Nothing could be made of it. */
  isFailure: boolean
  /** It failed, and somebody had it processed once more. */
  isRetried?: boolean
  /** Somebody had its speakers told apart, which isn't done while people record. */
  hasSpeakers?: boolean
  /** It failed the last time. */
  isSpeakerFailure?: boolean
  /** When it went to the recycle bin of its team; 0 for all others. */
  binnedAt: number
  /** Somebody had it deleted from there for good, which takes a while and can fail. */
  purge?: { startedAt: number; isFailure: boolean }
}

/** What was written about a recording while it was made. */
interface RecordNotes {
  /** That of the record. */
  id: string
  ai: string
  user: string
}

/** A picture of a recording. */
interface Attachment {
  id: string
  record: string
  key: string
  /** In milliseconds from the start of the recording. */
  time: number
}

export const records = table<AudioRecord>('records')
export const recordNotes = table<RecordNotes>('recordNotes')
export const attachments = table<Attachment>('attachments')

type Known = Pick<AudioRecord, 'space' | 'manager' | 'sound'> & Partial<AudioRecord>

/** A record that came just now, and that the service begins to work on. */
export function newRecord(known: Known): AudioRecord {
  const now = Date.now()
  return {
    id: `aud_${newNumber()}`,
    source: 'recording',
    duration: 0,
    format: '',
    size: 0,
    fileName: '',
    title: '',
    language: defaultLocale,
    conversation: '',
    speech: '',
    liveTranscript: '',
    translation: '',
    platform: '',
    session: '',
    folder: '',
    filedAt: now,
    createdAt: now,
    startedAt: now,
    isFailure: false,
    binnedAt: 0,
    ...known,
  }
}

/** What a space holds, the bin included, or what one of its people looks after there. */
export function recordsOf(world: World, space: string, manager?: string) {
  return records(world)
    .all()
    .filter((record) => record.space === space && (!manager || record.manager === manager))
}

/** What a space shows, the newest first. */
export function listedRecords(world: World, space: string) {
  return recordsOf(world, space)
    .filter((record) => !record.binnedAt)
    .toReversed()
    .toSorted((one, other) => other.createdAt - one.createdAt)
}

/** Finds a record that a space shows, by its id or by the number in it. */
export function findRecord(world: World, space: string, id: string) {
  const record = recordNamed(world, space, id)
  return record?.binnedAt ? undefined : record
}

/** Also finds what its team has deleted. */
export function recordNamed(world: World, space: string, id: string) {
  const record = records(world).get(/^\d+$/.test(id) ? `aud_${id}` : id)
  return record?.space === space ? record : undefined
}

export function numberOf({ id }: { id: string }) {
  return Number(id.replace(/^\w+_/, ''))
}

/** The numbers say nothing, and none comes twice: an app may still know a record that was deleted. */
export function newNumber() {
  return randomInt(10 ** 12, 10 ** 14)
}

type Farewell = (world: World, ended: ReadonlySet<string>) => void

const farewells: Farewell[] = []

/** Each family of data removes what hangs on records that are gone for good. */
export function onRecordEnd(farewell: Farewell) {
  farewells.push(farewell)
}

/** Gives the keys of the files that nothing names any more. */
export function removeRecords(world: World, some: AudioRecord[]) {
  const ended = new Set(some.map(({ id }) => id))
  const hasEnded = ({ record }: { record: string }) => ended.has(record)
  const pictures = attachments(world).all().filter(hasEnded)
  for (const farewell of farewells) farewell(world, ended)
  attachments(world).removeWhere(hasEnded)
  for (const id of ended) {
    recordNotes(world).remove(id)
    records(world).remove(id)
  }
  return [
    ...some.flatMap(({ sound, liveTranscript }) => [sound, liveTranscript]),
    ...pictures.map(({ key }) => key),
  ]
}

/** Their files go with all others of the space. */
onSpaceEnd((world, space) =>
  inPieces(recordsOf(world, space), (some) => removeRecords(world, some)),
)
