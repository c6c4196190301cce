import { asFailure } from '@/platform/failure'
import { logFor } from '@/platform/log'
import { isConnected } from '@/platform/plugins/ts-networkInfo'
import {
  activeDownloadIds,
  bumpLocalListEpoch,
  clearUploadProgress,
  createLocalRecord,
  findLocalRecord,
  forgetActiveDownload,
  handleUpload,
  isDownloadActive,
  setUploadProgress,
  updateRecord,
  whenDownloadIsRetried,
} from '@/store/listStore'
import { hasLoginToken } from '@/store/userStore'
import { translate } from '../i18n'
import { apiRequest } from '../request'
import { sendInSpace } from '../team/spaceWork'
import { captureWorkspaceContext, workspaceScopeKey } from '../team/workspaceContext'
import { showAppToast } from '../toast'
import { readNetworkLink, type NetworkLinkInfo } from '../types/networkLink'
import type { RecordingItem } from '../types/recording'
import {
  downloadNetworkMedia,
  forgetNetworkMediaUrl,
  networkMediaUrl,
  rememberNetworkMediaUrl,
} from './networkDownload'

const { warn } = logFor('common/networkImport', '[networkImport]')

whenDownloadIsRetried(startNetworkDownload)

/**
 * Makes a record of what a pasted link leads to. Code 200: its download has begun; 422: there is
 * nothing to download; else the refusal of the service. Null: the user knows why not. `sending` runs
 * once the space lets them do it.
 */
export async function resolveNetworkLink(
  text: string,
  sending = () => {},
): Promise<{ code: number; message: string } | null> {
  const context = captureWorkspaceContext()
  const answer = await sendInSpace('network', () => {
    sending()
    return apiRequest({
      url: 'api/network-download/resolve',
      method: 'POST',
      data: { share_url: text.trim() },
      header: { Authorization: `Bearer ${context.token}` },
    })
  })
  if (!answer) return null
  const { code, message, data } = answer
  if (code !== 200) return { code, message }
  const link = readNetworkLink(data)
  const [mediaUrl] = link ? [...link.audio_urls, ...link.video_urls] : []
  if (!link || !mediaUrl) return { code: 422, message: '' }
  await createNetworkRecord(link, mediaUrl, workspaceScopeKey(context))
  return { code: 200, message: '' }
}

export async function createNetworkRecord(
  link: NetworkLinkInfo,
  mediaUrl: string,
  creationScope: string,
): Promise<RecordingItem> {
  const record = await createLocalRecord({
    name: link.title.trim() || translate('components.network.defaultTitle'),
    status: 'download',
    cover_img: link.cover_url,
    source: 'network',
    creation_scope: creationScope,
    network_platform: link.platform,
    network_task_id: link.network_task_id,
  })
  rememberNetworkMediaUrl(record.id, mediaUrl)
  void startNetworkDownload(record.id)
  return record
}

/** Downloads the media of a record and has it uploaded. Never rejects: the record says how it went. */
export async function startNetworkDownload(id: number) {
  if (isDownloadActive(id)) return
  const url = networkMediaUrl(id)
  if (!url) return fail(id, 'components.network.retryResolveHint')
  activeDownloadIds.add(id)
  showProgress(id, 1)
  bumpLocalListEpoch()
  try {
    const path = await downloadNetworkMedia(id, url, (percent) => showProgress(id, percent))
    forgetNetworkMediaUrl(id)
    await updateRecord(id, { origin_path: path, file_path: path, status: 'waiting', process: 0 })
  } catch (reason) {
    warn('the download failed:', asFailure(reason).errMsg)
    return fail(id, 'components.network.downloadFailed')
  } finally {
    forgetActiveDownload(id)
    clearUploadProgress(id)
  }
  if (isConnected() && hasLoginToken()) void handleUpload(id)
  else setUploadProgress(id, 0, 'waiting')
}

/** In memory only, for each step of the download. */
function showProgress(id: number, percent: number) {
  const record = findLocalRecord(id)
  if (!record) return
  const process = Math.max(1, percent)
  setUploadProgress(id, process, 'download')
  Object.assign(record, { process, status: 'download' })
}

async function fail(
  id: number,
  reason: 'components.network.retryResolveHint' | 'components.network.downloadFailed',
) {
  clearUploadProgress(id)
  // A record that the user has deleted ends its download without a word.
  if (!findLocalRecord(id)) return
  await updateRecord(id, { status: 'error', process: 0 })
  showAppToast({ title: translate(reason) })
}
