import { api } from '../api.ts'
import { findFolder } from '../data/folders.ts'
import { forgetHeard } from '../data/heardSentences.ts'
import { linkOf } from '../data/links.ts'
import { marks } from '../data/marks.ts'
import { contentsOf, isForNewRecord, moveObject, objects } from '../data/objects.ts'
import { findSession, unknownSession } from '../data/recordingSessions.ts'
import { longestName } from '../data/recordChanges.ts'
import {
  attachments,
  newNumber,
  newRecord,
  numberOf,
  recordNotes,
  records,
  type AudioRecord,
} from '../data/records.ts'
import { readSoundFile } from '../data/soundFiles.ts'
import { membershipOf } from '../data/teams.ts'
import { putTodosOf } from '../data/todos.ts'
import type { Asker } from '../data/tokens.ts'
import { anyConversation, languageOf, recordedConversation } from '../data/transcripts.ts'
import { amount, objectList, texts, type JsonObject } from '../json.ts'
import { localeOf } from '../locale.ts'
import { refuse, refusals } from '../refusals.ts'
import type { World } from '../world.ts'

/**
 * Makes a record of uploaded files. An app that heard no answer asks again, with the same key: it
 * gets the record that there is.
 */
api.post('/api/upload-v2', async ({ world, incoming, asker, body }) => {
  const { oss_key: key } = texts(body, 'oss_key')
  const file = objects(world).get(key)
  // Only who uploaded a file may use it: its key alone proves nothing.
  if (file?.owner !== asker.account.id) return noSuchFile
  const sound = await readSoundFile(contentsOf(world, file))
  if (sound && !sound.hasSound) return noSound
  const given = texts(body, 'source', 'filename', 'lang', 'format', 'transcript_oss_key')
  const more = texts(body, 'translation_language', 'recording_session_id', 'folder_public_id')
  const live = given.transcript_oss_key
  const pictures = picturesIn(body)
  const files = [key, live, ...pictures.map((picture) => picture.key)].filter(Boolean)
  const areFree = () => files.every((one) => isForNewRecord(world, asker.account.id, one))
  const recorded = areFree() ? await recordedConversation(world, live) : undefined

  // Looked for after the last wait, so that of two equal requests only one makes a record.
  const known = records(world)
    .all()
    .find((record) => record.sound === key)
  // What its team has deleted stays that: whoever still has the recording makes another one.
  if (known && !known.binnedAt) return answerFor(known)
  if (!areFree()) return noSuchFile
  // Whoever is no longer in the team wouldn't find it there: the phone has to keep it.
  const isMember = membershipOf(world, asker.space, asker.account.id)?.member.status === 'active'
  if (asker.membership && !isMember) return refusals.notAllowed
  const session = findSession(world, asker, more.recording_session_id)
  if (more.recording_session_id && !session) return unknownSession

  const link = linkOf(world, asker.account.id, amount(body, 'network_task_id'))
  const record = newRecord({
    space: asker.space,
    manager: asker.account.id,
    source: cut(given.source),
    duration: sound ? Math.max(1, Math.round(sound.duration)) : amount(body, 'duration'),
    sound: key,
    format: sound?.format ?? cut(given.format),
    size: amount(body, 'file_size'),
    fileName: cut(given.filename),
    language: languageOf(given.lang, localeOf(incoming)),
    conversation: recorded ?? anyConversation(),
    liveTranscript: live,
    heard: session?.heard,
    translation: more.translation_language,
    session: more.recording_session_id,
    // A folder that is gone by now must not keep a recording from being saved.
    folder: findFolder(world, asker.space, more.folder_public_id)?.id ?? '',
    ...link,
  })
  records(world).put(record)
  forgetHeard(world, record.session)
  putTodosOf(world, record)
  putWhatBelongs(world, asker, record, body)
  for (const picture of pictures) {
    attachments(world).put({ ...picture, id: `att_${newNumber()}`, record: record.id })
  }
  // What was uploaded before a change of the space goes with the record all the same.
  for (const one of files) moveObject(world, one, asker.space)
  return answerFor(record)
})

/** No recording is refused for its name. Half an emoji at the end goes, too. */
function cut(text: string) {
  return text.slice(0, longestName).replace(/\p{Cs}$/u, '')
}

/** Each once. One that never reached the storage has no key. */
function picturesIn(body: JsonObject) {
  const some = objectList(body, 'attach')
    .map((picture) => ({
      key: texts(picture, 'oss_key').oss_key,
      time: amount(picture, 'time_point'),
    }))
    .filter(({ key }) => key)
  return [...new Map(some.map((picture) => [picture.key, picture])).values()]
}

function answerFor(record: AudioRecord) {
  return { id: numberOf(record), public_id: record.id }
}

function putWhatBelongs(world: World, asker: Asker, { id }: AudioRecord, body: JsonObject) {
  const { ai_notes: ai, user_notes: user } = texts(body, 'ai_notes', 'user_notes')
  if (ai || user) recordNotes(world).put({ id, ai, user })

  for (const mark of objectList(body, 'marks')) {
    const { content, created_at } = texts(mark, 'content', 'created_at')
    marks(world).put({
      id: `mrk_${newNumber()}`,
      record: id,
      account: asker.account.id,
      parent: '',
      time: amount(mark, 'mark_time'),
      content,
      createdAt: Date.parse(created_at) || Date.now(),
    })
  }
}

/** The app uploads all files again when it reads this code. */
const noSuchFile = refuse(
  400,
  [
    '服务中没有这个文件，请重新上传',
    '服務中沒有這個檔案，請重新上傳',
    'The service doesn’t have this file. Please upload it again.',
    'ファイルがサービスに見つかりません。もう一度アップロードしてください。',
  ],
  { error_code: 'FILE_NOT_FOUND' },
)

/** The app knows by the Chinese words that another try would be in vain. */
const noSound = refuse(
  400,
  [
    '文件中不包含音频流',
    '檔案中找不到音訊串流',
    'This file contains no sound',
    'このファイルには音声が含まれていません',
  ],
  { error: '文件中不包含音频流' },
)
