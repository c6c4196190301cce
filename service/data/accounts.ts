import { randomInt } from 'node:crypto'
import type { Locale } from '../../src/texts.ts'
import { table, type World } from '../world.ts'
import { endSpace } from './spaces.ts'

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
  /** What the person answered about themselves; missing until they were asked. */
  profile?: object
  /** When the account ends, because its owner wants that. Signing in before keeps it. */
  endsAt?: number
  /** The phone that gets the account's pushes, or "". */
  pushClient: string
  /** The language of that phone. */
  pushLocale?: Locale
  createdAt: number
  updatedAt: number
  lastLogin: number
}

export const accounts = table<Account>('accounts')

export const longestNickname = 20

/** Who proved to own a phone number or e-mail address signs in; new people get an account. */
export function accountOfOwner(world: World, kind: 'phone' | 'email', address: string): Account {
  const now = Date.now()
  const account = findAccount(world, (one) => one[kind] === address) ?? {
    id: newAccountId(world),
    phone: '',
    email: '',
    [kind]: address,
    nickname: kind === 'email' ? nameIn(address) : maskedPhone(address),
    avatar: '',
    pushClient: '',
    createdAt: now,
    updatedAt: now,
  }
  return noteLogin(world, { ...account, lastLogin: now })
}

export function noteLogin(world: World, account: Account): Account {
  const signedIn = { ...account, lastLogin: Date.now(), endsAt: undefined }
  accounts(world).put(signedIn)
  return signedIn
}

/** A phone gets the pushes of the account that registered it last, and of no other. */
export function givePhone(world: World, account: Account, pushClient: string, pushLocale: Locale) {
  const earlier = accounts(world)
    .all()
    .filter((one) => pushClient && one.pushClient === pushClient)
  for (const one of earlier) accounts(world).put({ ...one, pushClient: '' })
  accounts(world).put({ ...account, pushClient, pushLocale })
}

/** Whoever comes back after their account ended starts anew, also before its data is removed. */
export function findAccount(world: World, isWanted: (account: Account) => boolean) {
  return accounts(world)
    .all()
    .find((account) => !hasEnded(account) && isWanted(account))
}

type Farewell = (world: World, account: Account) => void

const farewells: Farewell[] = []

/** Each family of data removes what an account that ended leaves in it outside its own space. */
export function onAccountEnd(farewell: Farewell) {
  farewells.push(farewell)
}

export function removeEndedAccounts(world: World) {
  for (const account of accounts(world).all().filter(hasEnded)) {
    for (const farewell of farewells) farewell(world, account)
    accounts(world).remove(account.id)
    endSpace(world, account.id)
  }
}

function hasEnded({ endsAt = Infinity }: Account) {
  return endsAt <= Date.now()
}

/** Nine digits, because people type each other's id to share recordings. */
function newAccountId(world: World): string {
  const id = String(randomInt(100_000_000, 1_000_000_000))
  return accounts(world).get(id) ? newAccountId(world) : id
}

function maskedPhone(phone: string) {
  return `${phone.slice(0, 3)}****${phone.slice(-4)}`
}

function nameIn(email: string) {
  return email.replace(/@.*/, '').slice(0, longestNickname)
}
