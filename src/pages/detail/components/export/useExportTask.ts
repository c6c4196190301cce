import { ref } from 'vue'
import type { ExportFormat } from '@/common/export/exportContent'
import {
  fetchExportFileStatus,
  followExport,
  hasFailed,
  numberedTask,
  readExportReply,
  submitExportEmail,
  submitExportFile,
  type ExportOrder,
} from '@/common/export/exportTasks'
import type { ExportCopy } from '@/common/i18n/exportSheetTexts'
import { latestRun } from '@/common/latestRun'
import { sendInSpace } from '@/common/team/spaceWork'
import { explainTeamDenial } from '@/common/team/teamAccess'
import { isConnected } from '@/platform/plugins/ts-networkInfo'
import { spaceIdentity } from '@/store/spaceIdentity'
import { deliverExportFile } from './deliverExportFile'

/** Takes a record out of the app as a file or by e-mail, one at a time. */
export function useExportTask(copy: () => ExportCopy, notify: (text: string) => void) {
  const isBusy = ref(false)
  const runs = latestRun(spaceIdentity)

  /** True when it has gone well and is still wanted. */
  async function run(work: (isWanted: () => boolean) => Promise<boolean>): Promise<boolean> {
    if (isBusy.value) return false
    const isWanted = runs.start()
    isBusy.value = true
    const isDone = await work(isWanted)
    if (!isWanted()) return false
    isBusy.value = false
    return isDone
  }

  function fail(reason = ''): false {
    notify(reason || (isConnected() ? copy().failed : copy().offline))
    return false
  }

  /** `title` names the file where the service doesn't. */
  function download(order: ExportOrder, title: string): Promise<boolean> {
    return run(async (isWanted) => {
      const answer = await sendInSpace('export', () => submitExportFile(order))
      if (!answer || !isWanted()) return false
      const task = numberedTask(answer.data)
      const { isOk, reason } = readExportReply(answer)
      if (!isOk || !task) return fail(reason)

      const end = await followExport(() => fetchExportFileStatus(task), isWanted)
      if (!end || (end.code === 403 && (await explainTeamDenial('export')))) return false
      if (end.status !== 'success' || !end.downloadUrl) return fail(end.reason)

      const name = end.fileName || `${title || 'export'}.${extensionOf(order.format)}`
      const failure = await deliverExportFile(end.downloadUrl, name, isWanted)
      return failure === null || fail(failure)
    })
  }

  /** Once it is sent off, it goes its way without the sheet; what went wrong is told all the same. */
  function sendEmail(order: ExportOrder, address: string, sent: () => void): Promise<boolean> {
    return run(async (isWanted) => {
      const name = `email:new:${address}:${JSON.stringify(order)}`
      const send = () => submitExportEmail(order, address)
      const answer = await sendInSpace('sendEmail', send, { name, isNew: true })
      if (!answer) return false
      const reply = readExportReply(answer)
      if (!reply.isOk) return fail(hasFailed(reply) ? reply.reason : copy().mayArrive)
      sent()
      if (isWanted()) notify(copy().submitted)
      return true
    })
  }

  /** Nobody wants a file any more that is still being made. */
  function cancel() {
    runs.cancel()
    isBusy.value = false
  }

  return { isBusy, download, sendEmail, cancel }
}

const extensionOf = (format: ExportFormat) => (format === 'word' ? 'docx' : format)
