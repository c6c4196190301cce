import type { RecordingItem } from '@/common/types/recording'
import { asFailure } from '@/platform/failure'
import { fileExists } from '@/platform/files/files'
import { logFor } from '@/platform/log'
import { mendSoundFile } from '@/platform/recorder/soundFile'
import { LocalListStore, patchRecord } from './localList'
import { checkLocalUpload } from './uploadQueue'

const { warn } = logFor('store/localRecords/openRecordings', '[STALE_RECORD]')

let closing: Promise<void> | undefined

/**
 * Completes what recordings have left open that nobody ended: their sound gets its length, and goes
 * out with the next upload. Only for when nothing is recorded.
 */
export function closeOpenRecordings(): Promise<void> {
  closing ??= closeAll().finally(() => (closing = undefined))
  return closing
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
    return 0
  })
  patchRecord(id, { status: 'waiting', duration: Math.floor(duration / 1000) || null })
}
