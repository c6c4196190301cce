/*
 * Fetches the sound of the sheet's record into a local file and passes that file on for export.
 * One AbortController per download joins the user's cancel, the end of the sheet and the transfer
 * itself. An empty path stands for every outcome without a file, whether cancelled, refused or
 * failed.
 */
import { jsonField, trimmedString } from '../json'
import { safeFileName } from '../paths'
import { dataOf, type ShareServices, type ShareSheet, type ShareTask } from './shareSheet'
import { ShareError } from './shareScope'
import type { ShareSheetState } from './shareSheetState'

/** Hands the sound of a record to another app, or saves it. */
export function audioSharing(sheet: ShareSheet, state: ShareSheetState, services: ShareServices) {
  const { authorize, denied, online, platform } = services

  async function downloadAudio() {
    const task = state.downloading || state.sharing ? undefined : sheet.begin()
    if (!task) return
    if (!online()) return platform.toast('menu.checkNetworkText')
    state.downloading = true
    const ending = new AbortController()
    const release = sheet.atEnd(() => ending.abort())
    // Resolves on abort, so that the race below ends at once even while a request that doesn't
    // know the signal is still open.
    const cancelled = new Promise<string>((resolve) => {
      ending.signal.addEventListener('abort', () => resolve(''))
    })
    const fetched = fetchSound(task, ending).catch((reason: unknown) => {
      const isWanted = task.isCurrent() && !ending.signal.aborted
      if (isWanted) sheet.explain(reason, 'components.convert.getContentFailed')
      return ''
    })
    const path = await Promise.race([fetched, cancelled])
    release()
    // The state may belong to another opening of the sheet by now, so it stays as it is.
    if (!task.isCurrent()) return
    state.downloading = false
    sheet.showBusy()
    if (!path) return
    platform.exportFile(path)
    platform.track('下载音频', 208)
  }

  /** Gives "" where the user knows already why there is no file. */
  async function fetchSound(
    { recordId, owner, isCurrent }: ShareTask,
    ending: AbortController,
  ): Promise<string> {
    if (!(await authorize('downloadAudio')) || !isCurrent()) return ''
    sheet.showBusy('components.convert.exporting', () => ending.abort())
    const answer = await services.audio(recordId, owner.token)
    // A 403 ends quietly only when denied gives true; otherwise it goes on to dataOf like other
    // answers.
    if (!isCurrent() || (answer.code === 403 && (await denied('downloadAudio')))) return ''
    const data = dataOf(answer)
    const url = trimmedString(jsonField(data, 'file_public_url'))
    // Anything but an http or https address fails here, such as "javascript:alert(1)". A task that
    // ended meanwhile throws too, which the catch in downloadAudio silences.
    if (!/^https?:\/\/\S+$/i.test(url) || !isCurrent()) throw new ShareError('failed')

    const name = safeFileName(state.filename, trimmedString(jsonField(data, 'format')), 'audio')
    const path = await platform.download(url, name, ending.signal)
    if (!path) throw new ShareError('failed')
    return path
  }

  return { downloadAudio }
}
