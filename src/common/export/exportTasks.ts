import { sleep } from '@/platform/sleep'
import { isWebAddress } from '@/platform/webAddress'
import { isUnclear, refusalWords } from '../failureText'
import { coerceObject, oneOf, trimmedString } from '../json'
import { apiRequest, type ApiResponse } from '../request'
import { isInProgressStatus } from '../types/recording'
import type { ExportFormat } from './exportContent'

export interface ExportOrder {
  audio_public_id: string
  content: string
  format: ExportFormat
}

export const submitExportFile = (order: ExportOrder) =>
  apiRequest({ url: 'api/export/file/submit', method: 'POST', data: order })

export const fetchExportFileStatus = (taskId: string) =>
  apiRequest({
    url: `api/export/file/status?task_id=${encodeURIComponent(taskId)}`,
    method: 'GET',
  })

export const submitExportEmail = (order: ExportOrder, to_email: string) =>
  apiRequest({
    url: 'api/export/submit',
    method: 'POST',
    data: { ...order, to_email, source: 'audio' },
  })

/** How far the service is with what leaves the app. */
export type ExportReply = ReturnType<typeof readExportReply>

const readStatus = oneOf(['pending', 'processing', 'success', 'failed'], '')

export function readExportReply(answer: ApiResponse) {
  const row = coerceObject(answer.data)
  const address = trimmedString(row.download_url)
  const isOk = answer.code === 200 || answer.code === 0
  return {
    code: answer.code,
    isOk,
    status: readStatus(trimmedString(row.status).toLowerCase()),
    downloadUrl: isWebAddress(address) ? address : '',
    fileName: trimmedString(row.file_name),
    /** Why it failed, in the service's words; "" when it doesn't say. */
    reason:
      trimmedString(row.error_msg) ||
      trimmedString(row.error) ||
      (isOk ? '' : refusalWords(answer).trim()),
  }
}

/** The id of a document that goes to another app. Where a public one is there, it counts. */
export function publicTask(data: unknown): string {
  const { task_public_id, public_id } = coerceObject(data)
  const id = task_public_id ?? public_id
  return id === undefined || id === null ? numberedTask(data) : trimmedString(id)
}

/** The id of a file; "" for a task that can't be followed. */
export function numberedTask(data: unknown): string {
  const { task_id: id } = coerceObject(data)
  if (typeof id === 'number') return Number.isSafeInteger(id) && id > 0 ? String(id) : ''
  return /^[1-9]\d*$/.exec(trimmedString(id))?.[0] ?? ''
}

/**
 * An e-mail or a document that was sent off has failed only where the service says so. After anything
 * else it may still arrive.
 */
export function hasFailed({ code, isOk, status }: ExportReply): boolean {
  return status === 'failed' || (!isOk && !isUnclear({ code }))
}

const polls = 40
const interval = 1500

/** Waits for the end of a task, up to a minute. Null: nobody wants it any more. */
export async function followExport(
  ask: () => Promise<ApiResponse>,
  isWanted: () => boolean,
): Promise<ExportReply | null> {
  for (let poll = 0; poll < polls; poll++) {
    await sleep(interval)
    if (!isWanted()) return null
    const reply = readExportReply(await ask())
    if (!isWanted()) return null
    if (!reply.isOk || !isInProgressStatus(reply.status)) return reply
  }
  return readExportReply({ code: -1, message: '', data: null })
}
