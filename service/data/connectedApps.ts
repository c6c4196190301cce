import type { Text } from '../../src/texts.ts'
import { table, type World } from '../world.ts'
import { accounts, onAccountEnd } from './accounts.ts'

/** The apps to which people send documents. The service plays them, too. */
export const connectedApps = ['notion', 'google', 'onenote', 'dropbox'] as const
export type ConnectedApp = (typeof connectedApps)[number]

export const appNames: Record<ConnectedApp, string> = {
  notion: 'Notion',
  google: 'Google Docs',
  onenote: 'OneNote',
  dropbox: 'Dropbox',
}

/** Everybody has two accounts at each app: one that they use, and a new one with nothing in it. */
export interface AppAccount {
  owner: string
  app: ConnectedApp
  isNew: boolean
}

/** What somebody lets the service do in their account at an app. */
interface Connection extends AppAccount {
  /** Made of the owner and the app: one account at a time. */
  id: string
  isRevoked: boolean
  connectedAt: number
  /** Where the last document went, which the app then proposes. */
  lastPlace: string
}

/** Where documents can lie at an app. */
export interface Place {
  id: string
  name: Text
  parent: Pick<Place, 'id' | 'name'>
}

const connections = table<Connection>('appConnections')
/** New accounts in which somebody has made a first place since. */
const begun = table<{ id: string }>('begunAppAccounts')
const lifetime = 180 * 24 * 60 * 60 * 1000

const work = { id: 'work', name: ['工作', '工作', 'Work', '仕事'] } as const
const home = { id: 'personal', name: ['个人', '個人', 'Personal', '個人'] } as const
const places: Place[] = [
  { id: 'meetings', name: ['会议记录', '會議記錄', 'Meeting notes', '会議メモ'], parent: work },
  { id: 'projects', name: ['项目', '專案', 'Projects', 'プロジェクト'], parent: work },
  { id: 'ideas', name: ['想法', '想法', 'Ideas', 'アイデア'], parent: home },
]

export function placesIn(world: World, account: AppAccount) {
  if (!account.isNew) return places
  return begun(world).get(appAccountId(account)) ? places.slice(0, 1) : []
}

/** Google and Dropbox also take what lies in no folder: there, the name of the place is "". */
export function isPlace(world: World, account: AppAccount, id: string) {
  const hasRoot = account.app === 'google' || account.app === 'dropbox'
  return id === '' ? hasRoot : placesIn(world, account).some((place) => place.id === id)
}

export function makeFirstPlace(world: World, account: AppAccount) {
  begun(world).put({ id: appAccountId(account) })
}

export function appAccountId({ owner, app, isNew }: AppAccount) {
  return `${owner}-${app}-${isNew ? 'new' : 'own'}`
}

export function readAppAccount(world: World, id: string): AppAccount | undefined {
  const [owner = '', name, kind] = id.split('-')
  const app = connectedApps.find((known) => known === name)
  const account = app && { owner, app, isNew: kind === 'new' }
  return account && accounts(world).get(owner) && appAccountId(account) === id ? account : undefined
}

export function personAt(world: World, { owner, isNew }: AppAccount) {
  const { nickname = '', email = '' } = accounts(world).get(owner) ?? {}
  const address = email || `${owner}@example.com`
  return { name: isNew ? `${nickname} 2` : nickname, email: isNew ? `new.${address}` : address }
}

export function connectionOf(world: World, owner: string, app: ConnectedApp) {
  const connection = connections(world).get(`${owner}/${app}`)
  if (!connection) return { status: 'disconnected' as const }
  if (connection.isRevoked) return { status: 'revoked' as const }
  const isOld = connection.connectedAt + lifetime <= Date.now()
  return isOld ? { status: 'expired' as const } : { status: 'active' as const, connection }
}

export function connect(world: World, { owner, app, isNew }: AppAccount) {
  const id = `${owner}/${app}`
  const known = { owner, app, isNew, isRevoked: false, lastPlace: '' }
  connections(world).put({ ...known, id, connectedAt: Date.now() })
}

export function disconnect(world: World, owner: string, app: ConnectedApp) {
  connections(world).remove(`${owner}/${app}`)
}

/** The account at the app that the service may write to at present. */
export function isConnected(world: World, { owner, app, isNew }: AppAccount) {
  return connectionOf(world, owner, app).connection?.isNew === isNew
}

/** Somebody took back at the app what they had allowed there. */
export function revoke(world: World, account: AppAccount) {
  const { connection } = connectionOf(world, account.owner, account.app)
  if (connection?.isNew === account.isNew)
    connections(world).put({ ...connection, isRevoked: true })
}

export function noteLastPlace(world: World, { owner, app }: AppAccount, lastPlace: string) {
  const { connection } = connectionOf(world, owner, app)
  if (connection) connections(world).put({ ...connection, lastPlace })
}

onAccountEnd((world, { id }) => {
  for (const app of connectedApps) {
    disconnect(world, id, app)
    begun(world).remove(appAccountId({ owner: id, app, isNew: true }))
  }
})
