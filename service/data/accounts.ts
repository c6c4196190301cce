import { randomInt } from 'node:crypto'
import { table, type World } from '../world.ts'

export interface Account {
  id: string
  phone: string
  email: string
  nickname: string
  /** The key of a picture, or "". */
  avatar: string
  /** Developers may sign in as others. */
  userType?: 'dev'
  /** The id that WeChat knows the person by. */
  wechat?: string
  /** The phone that gets the account's pushes, or "". */
  pushClient: string
  createdAt: number
  updatedAt: number
  lastLogin: number
}

export const accounts = table<Account>('accounts')

/** Who proved to own a phone number or e-mail address signs in; new people get an account. */
export function accountOfOwner(world: World, kind: 'phone' | 'email', address: string): Account {
  const now = Date.now()
  const known = accounts(world).all()
  const account = known.find((one) => one[kind] === address) ?? {
    id: newAccountId(world),
    phone: '',
    email: '',
    [kind]: address,
    nickname: kind === 'email' ? address.replace(/@.*/, '') : maskedPhone(address),
    avatar: '',
    pushClient: '',
    createdAt: now,
    updatedAt: now,
  }
  const signedIn = { ...account, lastLogin: now }
  accounts(world).put(signedIn)
  return signedIn
}

/** A phone gets the pushes of the account that registered it last, and of no other. */
export function givePhone(world: World, account: Account, pushClient: string) {
  const earlier = accounts(world)
    .all()
    .filter((one) => pushClient && one.pushClient === pushClient)
  for (const one of earlier) accounts(world).put({ ...one, pushClient: '' })
  accounts(world).put({ ...account, pushClient })
}

/** Nine digits, because people type each other's id to share recordings. */
function newAccountId(world: World): string {
  const id = String(randomInt(100_000_000, 1_000_000_000))
  return accounts(world).get(id) ? newAccountId(world) : id
}

function maskedPhone(phone: string) {
  return `${phone.slice(0, 3)}****${phone.slice(-4)}`
}
