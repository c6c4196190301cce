/*
 * Turns stored records into the fields that the API answers with. The list item builds on the
 * status answer, which works out progress anew on each call, so the same stored record gives
 * different answers as time passes. Titles and names depend on that progress too: a title taken
 * from the conversation appears only once processing has succeeded. Sounds and pictures go out as
 * addresses, never as their bare keys.
 */
import { foldWidth, textIn, type Text } from '../../src/texts.ts'
import { dateText } from '../dates.ts'
import type { Visit } from '../hosts.ts'
import { localeOf } from '../locale.ts'
import { conversationNamed } from '../speech/conversations.ts'
import { messagesAbout } from './agentConversations.ts'
import { bookmarkOf } from './bookmarks.ts'
import { folders } from './folders.ts'
import { signedAddress } from './objectAddresses.ts'
import { progressOf } from './progress.ts'
import { attachments, numberOf, type AudioRecord } from './records.ts'

/** A record as lists of the API show it to somebody. */
export function recordItem(visit: Visit, record: AudioRecord, account: string) {
  const { isRead, collectedAt } = bookmarkOf(visit.world, record.id, account)
  // A folder that isn't found, or none at all, gives id 0 and empty strings rather than missing
  // fields.
  const folder = folders(visit.world).get(record.folder)
  return {
    ...recordStatus(visit, record, account),
    id: numberOf(record),
    public_id: record.id,
    file_name: record.fileName,
    file_size: record.size,
    duration: record.duration,
    format: record.format,
    file_url: soundAddress(visit, record),
    source: record.source,
    created_at: dateText(record.createdAt),
    transcript_id: record.id,
    transcript_oss_key: record.liveTranscript,
    attachments: picturesOf(visit, record),
    is_collect: collectedAt > 0,
    collect_time: collectedAt ? dateText(collectedAt) : '',
    network_platform: record.platform,
    share_id: '',
    is_read: Number(isRead),
    folder: {
      id: folder ? numberOf(folder) : 0,
      public_id: folder?.id ?? '',
      name: folder?.name ?? '',
    },
  }
}

/** How far the service is with a record, and what it has made of it by now. */
export function recordStatus(visit: Visit, record: AudioRecord, account: string) {
  // The two states differ for a while: from 5000 to 8000 ms after the start, `transcript` is
  // 'success' while `status` is still 'processing'. Topics wait for the latter.
  const { status, transcript, stage, label } = progressOf(record)
  const heard = conversationNamed(record.conversation)
  // Topics follow the language of the record, while the label of the stage follows the locale of
  // the request.
  const inItsLanguage = (text: Text) => textIn(record.language, text)
  return {
    audio_id: numberOf(record),
    audio_public_id: record.id,
    task_status: status,
    list_status: status,
    transcript_status: transcript,
    sub_task_status: { transcript_status: transcript, ai_task_status: status },
    generation_status: { stage, label: textIn(localeOf(visit.incoming), label) },
    ai_title: titleOf(record),
    ai_topics: status === 'success' ? (heard?.topics.map(inItsLanguage) ?? []) : [],
    outputs: [
      { key: 'attachments', total: attachmentsOf(visit, record).length },
      { key: 'ai_message_count', total: messagesAbout(visit.world, record, account) },
    ],
  }
}

/** What the app calls a recording until somebody names it. */
const defaultName = /^\d\d-\d\d \d\d:\d\d( (实时录音|即時錄音|Recording|録音))?$/

/** Recordings that nobody named get a title from what was said; all others keep their name. */
export function titleOf({ title, fileName, conversation, language, ...record }: AudioRecord) {
  const heard = conversationNamed(conversation)
  // "05-12 09:30 Recording" matches the default and may get a title; "Interview.mp3" doesn't, and
  // counts as named even with an empty title.
  const isNamed = title || !defaultName.test(fileName)
  // For an unnamed record this gives "", on which recordName relies to fall back to the file name.
  if (isNamed || !heard || progressOf(record).status !== 'success') return title
  return textIn(language, heard.title)
}

/** The name that people see, and by which they search. */
export function recordName(record: AudioRecord) {
  return titleOf(record) || record.fileName
}

/**
 * Both sides are folded and put in lower case alike, so width and case don't matter. Words that
 * are blank or left out match every record.
 */
export function isNamedLike(record: AudioRecord, words = '') {
  return foldWidth(recordName(record)).toLowerCase().includes(foldWidth(words.trim()).toLowerCase())
}

/** Where anybody can read the sound for a day; "" when somebody deleted it. */
export function soundAddress(visit: Visit, { sound }: Pick<AudioRecord, 'sound'>) {
  if (!sound) return ''
  // Keys under "app/" need a signed address; any other value is a path that is put behind the
  // media host as it stands.
  const isUpload = sound.startsWith('app/')
  return isUpload ? signedAddress(visit, sound) : `${visit.addressOf('media')}/${sound}`
}

/**
 * The file and its preview share one signed address. The time point stays in milliseconds, unlike
 * the duration of a record, which is in seconds.
 */
export function picturesOf(visit: Visit, record: AudioRecord) {
  return attachmentsOf(visit, record).map((attachment) => {
    const address = signedAddress(visit, attachment.key)
    const id = numberOf(attachment)
    const public_id = attachment.id
    return { id, public_id, file_url: address, preview_url: address, time_point: attachment.time }
  })
}

function attachmentsOf({ world }: Visit, { id }: AudioRecord) {
  return attachments(world)
    .all()
    .filter(({ record }) => record === id)
}
