import { fetchRecordDetail } from '@/common/detail/detailApi'
import { parseRecordDetail, type RecordDetail } from '@/common/detail/recordDetail'
import { writeFailure } from '@/common/failureText'
import { lookUp } from '@/common/lookup'
import type { ApiResponse } from '@/common/request'
import { sendInSpace, type SpaceWrite } from '@/common/team/spaceWork'
import type { TeamOperation } from '@/common/team/teamAccessTexts'
import { spaceIdentity } from '../spaceIdentity'
import type { DetailHost } from './detailHost'

/**
 * Sends what the user has confirmed on the page of a record, also when they leave it meanwhile. If it
 * fails, they are told on whatever page they are. Null: they have decided otherwise, or know why not.
 */
export async function save(
  host: DetailHost,
  operation: TeamOperation,
  send: () => Promise<ApiResponse | null>,
  write: SpaceWrite,
): Promise<ApiResponse | null> {
  if (!host.online()) {
    host.notify(host.failedText())
    return null
  }
  const answer = await sendInSpace(operation, send, write, host)
  if (answer && answer.code !== 200) {
    host.notify(writeFailure(answer, (host.operationFailedText ?? host.failedText)()))
  }
  return answer
}

/** Take it before waiting: it tells whether the user is still in the same space, on whatever page. */
export function sameSpace(identity: () => unknown = spaceIdentity) {
  const owner = identity()
  return () => owner === identity()
}

/** For `find`: whether an own record is as the user wanted it. */
export const findInRecord = (id: string, read: (detail: RecordDetail) => unknown) =>
  lookUp(
    () => fetchRecordDetail(id, false),
    (data) => {
      const detail = parseRecordDetail(data)
      return detail && read(detail)
    },
  )

/** Of the names of the writes that run: one has ended. The same may run twice. */
export const withoutOne = (names: readonly string[], name: string) =>
  names.toSpliced(names.indexOf(name), 1)
