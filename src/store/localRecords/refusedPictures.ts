import { translate } from '@/common/i18n'
import type { UploadResult } from '@/common/transfer/uploadTosManager'
import type { AttachPoint, RecordingItem } from '@/common/types/recording'
import { showDialog } from '@/platform/surfaces/dialog'
import { recordingStatus } from '../recording/recordingState'
import { patchRecord } from './localList'

/** Of the app, not of an upload. */
const thisStart = crypto.randomUUID()

/** What the storage says of a picture that is too large, and of one that it can't read. */
const [tooLarge, unreadable] = [413, 400]

/** Those whose user wants to keep the recording here, for as long as the app runs. */
const keptHere = new Set<number>()

/**
 * Whether the recording goes without the pictures that failed. The user decides that, and only of those
 * that the storage never takes: it has called them too large, or unreadable also in an earlier start.
 */
export async function goesWithoutPictures(
  record: RecordingItem,
  failures: ReadonlyMap<number, UploadResult>,
  isWanted: boolean,
): Promise<boolean> {
  const refusedWith = ({ time_point }: AttachPoint) => {
    const result = failures.get(time_point)
    return result?.status === 'ERROR' ? result.refusedWith : undefined
  }
  const hopeless = record.attach.filter((picture) => {
    const status = refusedWith(picture)
    const isOld = picture.refused_in !== undefined && picture.refused_in !== thisStart
    return status === tooLarge || (status === unreadable && isOld)
  })
  patchRecord(record.id, {
    attach: record.attach.map((picture) =>
      refusedWith(picture) === unreadable
        ? { ...picture, refused_in: picture.refused_in ?? thisStart }
        : picture,
    ),
  })
  if (hopeless.length < failures.size) return false
  // Nobody who records is disturbed.
  const isAsked = isWanted || !keptHere.has(record.id)
  if (
    !isAsked ||
    recordingStatus.value !== 'idle' ||
    !(await mayLeaveOut(record, hopeless.length))
  ) {
    keptHere.add(record.id)
    return false
  }
  const times = new Set(hopeless.map(({ time_point }) => time_point))
  patchRecord(record.id, {
    attach: record.attach.map((picture) =>
      times.has(picture.time_point) ? { ...picture, is_left_out: true } : picture,
    ),
  })
  return true
}

async function mayLeaveOut({ name }: RecordingItem, count: number): Promise<boolean> {
  const { closed } = showDialog({
    title: translate('store.list.picturesRefused', { count }),
    content: translate('store.list.goWithoutPictures', { name }),
    cancelText: translate('store.list.keepHere'),
    confirmText: translate('store.list.leaveOut'),
  })
  return (await closed) === 'confirm'
}
