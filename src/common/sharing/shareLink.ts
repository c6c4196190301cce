import { storedUserToken, teamSession } from '@/store/workspaceSession'
import { hostFor, webLocalePrefix } from '../hosts'
import { jsonField, trimmedString } from '../json'
import { enableShareLink } from './shareApi'
import { ShareError, shareScope } from './shareScope'
import { dataOf } from './shareSheet'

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
  const answer = await enableShareLink(recordId, token)
  if (shareScope().signature !== signature) throw new ShareError('stale')
  const shareId = trimmedString(jsonField(dataOf(answer), 'share_id'))
  if (!shareId) throw new ShareError('failed')
  return `${base}s/${encodeURIComponent(shareId)}`
}
