import { reactive } from 'vue'
import { isJsonObject } from '@/common/json'
import { storedText } from '@/common/storedText'
import { readRecordingItem, type RecordingItem } from '@/common/types/recording'
import { logFor } from '@/platform/log'
import { readStorage, writeStorage } from '@/platform/storage'
import { recordId, recordingStatus } from '../recording/recordingState'

const { error } = logFor('store/listStore')

const listKey = 'local_list'
/** Texts that could not be read: what they name is still on the phone. */
const unreadableKey = 'local_list_unreadable'

/** What was recorded or imported on this phone and is not at the service yet, the newest first. */
export const LocalListStore = reactive({
  list: [] as RecordingItem[],
  loading: false,
  /** Why the last operation failed. */
  error: null as string | null,
  /** Grows with every change of the list or of a record. Transfers count their steps elsewhere. */
  localListEpoch: 0,
})

/** The stored text that the list holds already. */
let knownText = ''

// The list is there before anybody can write to it.
readStoredList()

/** Reads the list anew if somebody else has stored another one. */
export async function loadLocalList(): Promise<RecordingItem[]> {
  readStoredList()
  return LocalListStore.list
}

function readStoredList() {
  const text = storedText(listKey)
  if (text === knownText) return
  knownText = text
  LocalListStore.list = (text && parseList(text)) || []
  bumpLocalListEpoch()
}

function parseList(text: string): RecordingItem[] | undefined {
  try {
    const records: unknown = JSON.parse(text)
    if (Array.isArray(records)) return records.filter(isJsonObject).map(readRecordingItem)
  } catch {
    // Told below.
  }
  error('the stored list is not readable, and is kept apart')
  const kept = readStorage(unreadableKey)
  writeStorage(unreadableKey, [...new Set([...(Array.isArray(kept) ? kept : []), text])])
  return undefined
}

/**
 * All that the storage tells of local files; "" when that can't be known. Who deletes what nobody
 * names must not believe in a list that is missing.
 */
export function storedListTexts(): string {
  const text = storedText(listKey)
  const kept = JSON.stringify(readStorage(unreadableKey))
  return text && !kept.includes(JSON.stringify(text)) ? text + kept : ''
}

/** Steps of a transfer are not worth it: they are stored along with the next change. */
export function persistLocalList() {
  knownText = JSON.stringify(LocalListStore.list)
  writeStorage(listKey, knownText)
}

export function bumpLocalListEpoch() {
  LocalListStore.localListEpoch++
}

/** Ids come as numbers or as texts; 0 is none. */
export function toRecordId(id: unknown): number {
  return Number.parseInt(String(id), 10) || 0
}

/** -1 when there is none. */
export function indexOfLocalRecord(id: number | string): number {
  const wanted = toRecordId(id)
  return LocalListStore.list.findIndex((record) => record.id === wanted)
}

export function findLocalRecord(id: number | string): RecordingItem | null {
  return LocalListStore.list[indexOfLocalRecord(id)] ?? null
}

/** False once the user has deleted it, or the service has it. */
export function isInList(record: RecordingItem): boolean {
  return findLocalRecord(record.id) === record
}

/** Whether the record is being recorded right now. */
export function isLiveRecord({ id, status }: RecordingItem): boolean {
  if (recordingStatus.value === 'idle') return false
  return status === 'recording' || (recordId.value > 0 && id === recordId.value)
}

export function addLocalRecord(entry: Omit<RecordingItem, 'id'>): RecordingItem {
  const record = reactive({ ...entry, id: newLocalRecordId() })
  LocalListStore.list = [record, ...LocalListStore.list]
  bumpLocalListEpoch()
  persistLocalList()
  return record
}

function newLocalRecordId(): number {
  const id = Math.floor(Math.random() * 1_000_000)
  return id && !findLocalRecord(id) ? id : newLocalRecordId()
}

const patchable = [
  'creation_scope',
  'public_id',
  'folder_public_id',
  'source',
  'network_task_id',
  'name',
  'duration',
  'status',
  'size',
  'process',
  'file_path',
  'origin_path',
  'transcription_file_path',
  'marks',
  'ai_notes',
  'user_notes',
  'file_path_oss_key',
  'transcription_file_path_oss_key',
  'submitted_at',
  'lang',
  'trans_lang',
  'recording_session_id',
  'attach',
] as const

type Patchable = Pick<RecordingItem, (typeof patchable)[number]>

/** What is absent or null stays as it is; an empty text counts. Numbers may come as texts. */
export type RecordPatch = {
  [Field in keyof Patchable]?:
    Patchable[Field] | (Field extends NumberField ? string : never) | null
}

type NumberField = 'duration' | 'process'

/**
 * Changes a record, at once and on the disk: a phone that ends the app doesn't wait. Rejects when
 * there is no such record any more.
 */
export async function updateRecord(
  id: number | string,
  patch: RecordPatch,
): Promise<RecordingItem> {
  LocalListStore.error = null
  const record = patchRecord(id, patch)
  if (record) return record
  LocalListStore.error = '记录不存在'
  throw new Error(LocalListStore.error)
}

/** The same for who doesn't mind that the record is gone. */
export function patchRecord(id: number | string, patch: RecordPatch): RecordingItem | undefined {
  const record = findLocalRecord(id)
  if (!record) return undefined
  const given = patchable.filter((field) => (patch[field] ?? null) !== null)
  for (const field of given) {
    const isNumber = field === 'duration' || field === 'process'
    Object.assign(record, { [field]: isNumber ? toWholeNumber(patch[field]) : patch[field] })
  }
  if (given.some((field) => field !== 'process')) {
    persistLocalList()
    bumpLocalListEpoch()
  }
  return record
}

function toWholeNumber(value: unknown): number {
  return typeof value === 'number' ? value : Number.parseInt(String(value), 10) || 0
}
