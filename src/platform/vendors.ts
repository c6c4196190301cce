import { request } from './http/request'

/** Other companies that can tell who somebody is. None of them has an SDK for browsers. */
export type Vendor = 'carrier' | 'wechat' | 'google'

export interface VendorAccount {
  id: string
  name: string
  /** Tells accounts of one name apart: a phone number, an address or an id. */
  detail: string
}

let vendorsAddress = () => ''

/** `address` answers where the local service plays the vendors; "" where nobody does. */
export function findVendorsAt(address: () => string) {
  vendorsAddress = address
}

/** The accounts that the vendor knows on this phone. Without any, its login is not available. */
export async function vendorAccounts(vendor: Vendor): Promise<VendorAccount[]> {
  const answer = await askVendor(vendor, 'accounts', 'GET')
  return (answer as { accounts: VendorAccount[] } | undefined)?.accounts ?? []
}

/** Proves once to the app's backend that the vendor knows the account; "" when that failed. */
export async function vendorCode(vendor: Vendor, { id }: VendorAccount): Promise<string> {
  const answer = await askVendor(vendor, 'codes', 'POST', { id })
  return (answer as { code: string } | undefined)?.code ?? ''
}

async function askVendor(vendor: Vendor, what: string, method: string, data?: object) {
  const address = vendorsAddress()
  if (!address) return undefined
  const header = { 'Content-Type': 'application/json' }
  const answer = await request({ url: `${address}/${vendor}/${what}`, method, data, header })
  return answer.answered && answer.statusCode === 200 ? answer.data : undefined
}
