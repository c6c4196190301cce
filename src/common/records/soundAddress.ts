import { cloudList } from '@/store/cloudRecords/cloudList'
import { idInPath } from '../ids'
import { jsonString } from '../json'
import { apiRequest } from '../request'

/** Signed addresses change, but only behind the "?". Other texts stay as they are. */
export function stripUrlQuery(address: string): string {
  return /^https?:\/\//i.test(address) ? address.replace(/[?#].*$/s, '') : address
}

/**
 * A new address for the sound of a record, whose old one may have expired; "" when there is none.
 *
 * @param owner The tag under which the sound plays: that of a card names the record.
 */
export async function renewSoundAddress(address: string, owner: string): Promise<string> {
  const sound = stripUrlQuery(address)
  const isItsSound = ({ file_url = '' }) => stripUrlQuery(file_url) === sound
  const id = cardRecord(owner) || cloudList.value.find(isItsSound)?.public_id
  if (!id) return ''
  const answer = await apiRequest({ url: `api/audio-detail/${idInPath(id)}`, method: 'GET' })
  const fresh = jsonString(answer.data, 'file_public_url') ?? ''
  return fresh !== address && stripUrlQuery(fresh) === sound ? fresh : ''
}

/** From "file-card:<list>:<record>". */
function cardRecord(owner: string) {
  return /^file-card:.*:(aud_\w+)$/.exec(owner)?.[1]
}
