import type { Visit } from '../hosts.ts'
import type { World } from '../world.ts'
import { isSigned, sign } from './signatures.ts'

const hour = 60 * 60
const hoursValid = 24

/** For as long, at least, a new address is good. */
export const secondsReadable = hoursValid * hour

/**
 * An address at which anybody can read an object for a day. It stays the same for an hour, so that
 * a list that is loaded again doesn't load its pictures again.
 */
export function signedAddress(
  { world, addressOf }: Pick<Visit, 'world' | 'addressOf'>,
  key: string,
) {
  const expires = (Math.ceil(Date.now() / 1000 / hour) + hoursValid) * hour
  const signature = sign(world, 'read', key, expires)
  return `${addressOf('storage')}/${pathOf(key)}?expires=${expires}&signature=${signature}`
}

export function isReadable(world: World, key: string, query: Record<string, string | undefined>) {
  const { expires = '', signature = '' } = query
  return (
    Number(expires) > Date.now() / 1000 && isSigned(world, signature, 'read', key, Number(expires))
  )
}

/** Where files for the assistant are uploaded. */
export const agentFolder = 'app/agent-input/'

/** Pictures of people and teams are for everybody. */
export function isPublic(key: string) {
  return /^app\/(avatar|setting)\//.test(key)
}

/** The address of such a picture; "" without one. */
export function pictureAddress({ addressOf }: Pick<Visit, 'addressOf'>, key: string) {
  return key && `${addressOf('images')}/${pathOf(key)}`
}

function pathOf(key: string) {
  return key.split('/').map(encodeURIComponent).join('/')
}
