/*
 * Makes and checks HMAC-SHA256 signatures with one secret per world, which the first use creates
 * and stores.
 */
import { createHmac, randomBytes, timingSafeEqual } from 'node:crypto'
import { table, type World } from '../world.ts'

const keys = table<{ id: string; secret: string }>('keys')

/** Proves that this service said something. The first word names the purpose. */
export function sign(world: World, ...said: (string | number)[]) {
  // As JSON the parts keep their borders: 'ab', 'c' and 'a', 'bc' give different signatures.
  return createHmac('sha256', secretOf(world)).update(JSON.stringify(said)).digest('base64url')
}

export function isSigned(world: World, signature: string, ...said: (string | number)[]) {
  const right = Buffer.from(sign(world, ...said))
  const given = Buffer.from(signature)
  // timingSafeEqual throws on unequal lengths, so these are compared first.
  return given.length === right.length && timingSafeEqual(given, right)
}

function secretOf(world: World) {
  const known = keys(world).get('signing')
  if (known) return known.secret
  const secret = randomBytes(32).toString('base64url')
  keys(world).put({ id: 'signing', secret })
  return secret
}
