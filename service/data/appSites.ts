import type { Visit } from '../hosts.ts'
import type { World } from '../world.ts'
import { appAccountId, readAppAccount, type AppAccount } from './connectedApps.ts'
import { isSigned, sign } from './signatures.ts'

/** Where somebody reads what lies in their account at an app. Whoever has the address may. */
export function siteAddress({ world, addressOf }: Visit, account: AppAccount) {
  const id = appAccountId(account)
  return `${addressOf('vendors')}/apps/accounts/${id}/${sign(world, 'app site', id)}`
}

export function accountAtSite(world: World, id: string, key: string) {
  return isSigned(world, key, 'app site', id) ? readAppAccount(world, id) : undefined
}
