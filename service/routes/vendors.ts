import { makeTicket } from '../data/tickets.ts'
import { hosts } from '../hosts.ts'
import { readJsonObject, readText, texts } from '../json.ts'
import { people } from '../samples/people.ts'

/** Somebody whom a vendor knows. */
interface VendorAccount {
  /** What the vendor vouches for: a phone number, an e-mail address or an id at WeChat. */
  id: string
  name: string
  detail: string
}

/**
 * The other side of the vendors' logins, which have no SDK here: a phone asks for the accounts on it
 * and for a single-use code of one, which the login endpoint takes. Anybody at this machine can get
 * such a code, so only sample people are here, and no developers.
 */
const vendors = {
  carrier: [
    { id: people.leon.phone, name: people.leon.names[0], detail: people.leon.phone },
    { id: '13800000010', name: '周佳', detail: '13800000010' },
  ],
  wechat: [
    { id: people.kai.wechat, name: people.kai.names[0], detail: people.kai.wechat },
    { id: people.xiaoman.wechat, name: people.xiaoman.names[0], detail: people.xiaoman.wechat },
  ],
  google: [
    { id: people.mina.email, name: people.mina.names[1], detail: people.mina.email },
    { id: 'zoe@example.com', name: 'Zoe Zhou', detail: 'zoe@example.com' },
  ],
} satisfies Record<string, VendorAccount[]>

for (const vendor of ['carrier', 'wechat', 'google'] as const) {
  const accounts: VendorAccount[] = vendors[vendor]

  hosts.vendors.get(`/${vendor}/accounts`, (c) => c.json({ accounts }))

  hosts.vendors.post(`/${vendor}/codes`, async ({ env: { world, incoming }, json }) => {
    const { id } = texts(readJsonObject(await readText(incoming)) ?? {}, 'id')
    if (!accounts.some((account) => account.id === id)) return json({}, 404)
    const saved = world.state.trackSaves()
    const code = makeTicket(world, vendor, id)
    await saved()
    return json({ code })
  })
}
