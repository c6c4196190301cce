import { spaceIdentity } from '@/store/spaceIdentity'
import { userInfo } from '@/store/userInfo'
import { effectiveAuthToken } from '@/store/workspaceSession'
import { hostFor, webLocalePrefix } from '../hosts'
import { currentRegion } from '../region'

/** Who shares, from which space. */
export interface ShareScope {
  /** Changes with all that a link or a recipient depends on. */
  signature: string
  /** Of requests in the space. */
  token: string
  /** "" when signed out. */
  account: string
  email: string
  phone: string
  mainland: boolean
}

export function shareScope(): ShareScope {
  const { isLogin, user_id, email, phone } = userInfo
  const region = currentRegion()
  const hosts = [hostFor('api'), hostFor('website'), webLocalePrefix()]
  return {
    signature: JSON.stringify([spaceIdentity(), email, phone, ...hosts, region]),
    token: effectiveAuthToken(),
    account: isLogin ? user_id : '',
    email,
    phone,
    mainland: region === 'mainland',
  }
}

/** Why something was not shared. The message is the service's own, if it had one. */
export class ShareError extends Error {
  constructor(
    /** "stale": it concerns another user or space by now, and nobody wants to hear of it. */
    readonly kind: 'failed' | 'offline' | 'stale',
    message = '',
  ) {
    super(message)
  }
}
