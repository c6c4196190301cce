import { storedUserToken, teamSession } from '@/store/workspaceSession'
import { hostFor, webLocalePrefix } from '../hosts'
import { jsonField, trimmedString } from '../json'
import { enableShareLink } from './shareApi'
import { ShareError, shareScope } from './shareScope'

/**
 * The link under which others open a record. Everybody can read what a personal one leads to; a
 * team's link publishes nothing, so that the service need not know of it. Rejects with a `ShareError`.
 */
export async function buildShareLink(recordId: string, online: boolean): Promise<string> {
  const { signature, token } = shareScope()
  const base = `${hostFor('website').replace(/\/+$/, '')}/${webLocalePrefix()}`
  if (!recordId.trim() || !storedUserToken() || !token) throw new ShareError('failed')

  const { teamId } = teamSession
  if (teamId) {
    return `${base}${encodeURIComponent(teamId)}/detail/${encodeURIComponent(recordId)}`
  }
  if (!online) throw new ShareError('offline')
  const { code, message, data } = await enableShareLink(recordId, token)
  if (shareScope().signature !== signature) throw new ShareError('stale')
  const shareId = trimmedString(jsonField(data, 'share_id'))
  if (code !== 200 || !shareId) throw new ShareError('failed', code === 200 ? '' : message)
  return `${base}s/${encodeURIComponent(shareId)}`
}
