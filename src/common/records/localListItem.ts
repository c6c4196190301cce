import type { UploadProgress } from '@/store/listStore'
import { translate } from '../i18n'
import type { HomeTexts } from '../i18n/homeTexts'
import type { RecordingItem } from '../types/recording'
import { toHomeListItem, type HomeListItem } from './homeListItem'

interface Circumstances {
  /** Of its transfer, when one runs: it knows better than the record. */
  transfer?: UploadProgress
  /** Nobody knows whether the service took it, and the user may have it sent again. */
  isUnanswered?: boolean
  /** It is being recorded, and waits. */
  isPaused?: boolean
  /** The clock of the recording, when it is being recorded. */
  recordingElapsed?: string
}

/** A record of this phone as the lists show it. */
export function toLocalListItem(
  record: RecordingItem,
  { transfer, isUnanswered, isPaused, recordingElapsed }: Circumstances,
  texts: HomeTexts,
  locale?: string,
): HomeListItem {
  const known = isUnanswered ? 'error' : record.status
  const status = isPaused ? 'paused' : (transfer?.status ?? known)
  const process = transfer?.process ?? record.process
  const { file_path, origin_path, network_platform, attach, id } = record
  const isLive = status === 'recording' || status === 'paused'
  return {
    ...toHomeListItem(record, texts, locale),
    id: localItemId(id),
    kind: 'local',
    localId: id,
    group: translate('index.localRecording'),
    taskStatus: status,
    taskPhase: '',
    transferProgress: Math.min(100, Math.max(0, process || 0)),
    attachmentCount: attach.length,
    audioUrl: file_path || origin_path,
    exportPath: origin_path || file_path,
    canPlay: Boolean(file_path || origin_path) && !isLive && status !== 'transformation',
    canManage: !isLive,
    needsDownload: Boolean(network_platform) && !file_path,
    unread: false,
    favorite: false,
    folderId: '',
    folderName: '',
    detailId: '',
    recordingElapsed,
  }
}

function localItemId(id: number): string {
  return `local:${id}`
}
