/*
 * Turns one listed record into the item that its card shows. Records of the service are converted
 * directly, while those on the phone also get their upload progress and the state of the recorder,
 * read from the stores at the time of the call.
 */
import { currentLocale } from '@/common/i18n'
import type { HomeTexts } from '@/common/i18n/homeTexts'
import { toHomeListItem, type HomeListItem } from '@/common/records/homeListItem'
import { toLocalListItem } from '@/common/records/localListItem'
import type { RecordingItem } from '@/common/types/recording'
import { mayBeSentAgain, uploadProgressMap } from '@/store/listStore'
import {
  isRecordingInactive,
  recordId,
  recordingStatus,
  recordTimeText,
} from '@/store/recording/recordingState'

/** A record of the list. `isLocal`: it is on this phone, and may be recorded or sent right now. */
export interface ListedRecord {
  record: RecordingItem
  isLocal: boolean
}

export function listItemOf({ record, isLocal }: ListedRecord, copy: HomeTexts): HomeListItem {
  if (!isLocal) return toHomeListItem(record, copy, currentLocale())
  // A matching id isn't enough: while the recorder is inactive, the record gets neither a paused
  // state nor a running time.
  const isRecording = record.id === recordId.value && !isRecordingInactive()
  return toLocalListItem(
    record,
    {
      transfer: uploadProgressMap.get(record.id),
      isUnanswered: record.status === 'create_pending' && mayBeSentAgain(record),
      isPaused: isRecording && recordingStatus.value === 'paused',
      recordingElapsed: isRecording ? recordTimeText.value : undefined,
    },
    copy,
    currentLocale(),
  )
}
