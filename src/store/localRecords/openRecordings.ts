import { translate } from '@/common/i18n'
import { formatDate } from '@/common/time'
import { readRecordingItem, type RecordingItem } from '@/common/types/recording'
import { asFailure } from '@/platform/failure'
import { fileExists, fileSize } from '@/platform/files/files'
import { nameOf } from '@/platform/files/paths'
import { logFor } from '@/platform/log'
import { mendSoundFile } from '@/platform/recorder/soundFile'
import { headerSize, soundDuration } from '@/platform/recorder/wav'
import { addLocalRecord, findLocalRecord, LocalListStore, patchRecord } from './localList'
import { recorderScope } from './recorderScope'
import { checkLocalUpload } from './uploadQueue'

const { warn } = logFor('store/localRecords/openRecordings', '[STALE_RECORD]')

let closing: Promise<void> | undefined

/**
 * Completes what recordings have left open that nobody ended: their sound gets its length, and goes
 * out with the next upload. Only for when nothing is recorded.
 *
 * @param killedPath The file of a recording that a kill has ended, perhaps before it had a record.
 */
export function closeOpenRecordings(killedPath = ''): Promise<void> {
  if (killedPath) addMissingRecord(killedPath)
  closing ??= closeAll().finally(() => (closing = undefined))
  return closing
}

function addMissingRecord(path: string) {
  const isKnown = LocalListStore.list.some(({ origin_path }) => origin_path === path)
  if (isKnown || !hasSound(path)) return
  // The recorder names its files by the time.
  const time = Number.parseInt(nameOf(path), 10) || Date.now()
  const name = recordingNameAt(time)
  const about = { status: 'recording', source: 'recording', list_status: 'processing' } as const
  const creation_scope = recorderScope()
  const record = { name, time: String(time), origin_path: path, creation_scope, ...about }
  addLocalRecord(readRecordingItem(record))
}

/** What a recording is called until its user names it. */
export function recordingNameAt(time: number): string {
  return `${formatDate(time, 'MM-DD HH:mm')} ${translate('store.record.realtimeRecording')}`
}

/** The microphone may have been open for a moment only, or muted all the time. */
function hasSound(path: string) {
  return fileSize(path) > headerSize
}

/** For a record whose file is written to its end: without any sound, no upload will ever take it. */
export function failWithoutSound(id: number) {
  const path = findLocalRecord(id)?.origin_path
  if (path && !hasSound(path)) patchRecord(id, { status: 'failed' })
}

async function closeAll() {
  const open = LocalListStore.list.filter(({ status }) => status === 'recording')
  for (const record of open) await close(record)
  if (open.length) checkLocalUpload('check')
}

async function close({ id, origin_path, file_path }: RecordingItem) {
  const path = [origin_path, file_path].find((one) => one && fileExists(one))
  warn(id, path ?? '没有音频')
  if (!path) return void patchRecord(id, { status: 'failed' })
  // Whatever is wrong with the file, the service gets to see it.
  const duration = await mendSoundFile(path).catch((reason) => {
    warn(id, asFailure(reason).errMsg)
    return soundDuration(fileSize(path))
  })
  const status = hasSound(path) ? 'waiting' : 'failed'
  patchRecord(id, { status, duration: Math.floor(duration / 1000) || null })
}
