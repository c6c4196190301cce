/*
 * Lists the phone's own records and keeps that list apart from what changes by the second.
 * `localRecords` filters the store, `localFiles` turns the result into items without progress, and
 * `withProgress` adds transfer and recorder state to a single item on demand. A ticking clock
 * therefore doesn't rebuild the whole list.
 */
import { computed, type Ref } from 'vue'
import { currentLocale } from '@/common/i18n'
import type { HomeTexts } from '@/common/i18n/homeTexts'
import type { HomeListItem } from '@/common/records/homeListItem'
import { toLocalListItem } from '@/common/records/localListItem'
import { belongsToCurrentWorkspace } from '@/common/team/workspaceContext'
import type { RecordingItem } from '@/common/types/recording'
import { isStranded, LocalListStore, mayBeSentAgain, uploadProgressMap } from '@/store/listStore'
import {
  isRecordingInactive,
  recordId,
  recordingStatus,
  recordTimeText,
} from '@/store/recording/recordingState'
import { cloudList } from '@/store/userListStore'

/**
 * The records of this phone, whatever space they are for. What the service has shows there only, in
 * its own space.
 */
export function useLocalFiles(copy: Ref<HomeTexts>) {
  const localRecords = computed(() => {
    const known = new Set(cloudList.value.map(({ public_id }) => public_id))
    // A record without a `public_id` is never elsewhere. One with `aud_1` is hidden if the cloud
    // list holds `aud_1`; if not, it stays only when it belongs to the current space or is
    // stranded.
    const isElsewhere = (record: RecordingItem) =>
      record.public_id &&
      (known.has(record.public_id) || !(belongsToCurrentWorkspace(record) || isStranded(record)))
    return LocalListStore.list.filter(
      (record) => record.status !== 'success' && !isElsewhere(record),
    )
  })
  const localFiles = computed(() =>
    localRecords.value.map((record) => toLocalListItem(record, {}, copy.value, currentLocale())),
  )
  const recordsById = computed(() => new Map(localRecords.value.map((one) => [one.id, one])))

  /** The record as it is right now: its transfer or its clock changes all the time. */
  function withProgress(item: HomeListItem): HomeListItem {
    // An item without a `localId`, or whose record has left the list, comes back unchanged.
    const record = recordsById.value.get(item.localId ?? 0)
    return record ? toLocalListItem(record, progressOf(record), copy.value, currentLocale()) : item
  }

  return { localRecords, localFiles, withProgress }
}

function progressOf(record: RecordingItem) {
  // At most the record in the recorder has a clock; for others `recordingElapsed` stays undefined.
  const isRecording = record.id === recordId.value && !isRecordingInactive()
  return {
    transfer: uploadProgressMap.get(record.id),
    isUnanswered: record.status === 'create_pending' && mayBeSentAgain(record),
    isPaused: isRecording && recordingStatus.value === 'paused',
    recordingElapsed: isRecording ? recordTimeText.value : undefined,
  }
}
