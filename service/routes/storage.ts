/*
 * Lets a client upload a file with a signed form and serves files by key. One route signs a policy
 * of key, owner, space, size and expiry; the client posts it back with the file, and the upload
 * route takes its permission from that policy once the signature matches. Reads go by the key's
 * prefix: documents and exports are written on request, and other keys are looked up among the
 * stored objects. The images host shares that last path, but for public keys alone.
 */
import { api } from '../api.ts'
import { exportAt } from '../data/exportedFiles.ts'
import { isPublic, isReadable } from '../data/objectAddresses.ts'
import { contentsOf, isTaken, objects, storeObject } from '../data/objects.ts'
import { isSigned, sign } from '../data/signatures.ts'
import { indexOfSound } from '../data/soundFiles.ts'
import { documentAt } from '../data/templateDocuments.ts'
import { playsIndexed } from '../../src/platform/media/soundIndex.ts'
import { readForm } from '../forms.ts'
import { hosts, type Visit } from '../hosts.ts'
import { refusals } from '../refusals.ts'
import { sendFile, typeOf } from '../sendFile.ts'
import type { World } from '../world.ts'

/**
 * 5 GiB: the power binds first, so this is 5 × 1,073,741,824 = 5,368,709,120 bytes.
 */
const maxSize = 5 * 1024 ** 3
const secondsToStart = 15 * 60
const algorithm = 'HMAC-SHA256'

/** What a signed form allows. */
interface Policy {
  key: string
  owner: string
  space: string
  maxSize: number
  /** In seconds, like the time in the answer. */
  expires: number
}

api.get('/api/tos/post-form-data', ({ world, asker, query, addressOf }) => {
  const { key = '' } = query
  const owner = asker.account.id
  if (!isKey(key)) return refusals.invalid
  // An early answer before anything is sent. The key can still be taken between form and upload,
  // so storeObject's outcome is what decides.
  if (isTaken(world, key, owner)) return refusals.notAllowed

  const expires = Math.floor(Date.now() / 1000) + secondsToStart
  const form = {
    policy: writePolicy({ key, owner, space: asker.space, maxSize, expires }),
    algorithm,
    credential: owner,
    date: new Date().toISOString(),
  }
  // The signature covers the values in the order they stand in the form: policy, algorithm,
  // credential, date. readPolicy passes them in this same order, so a field added or moved here
  // must change there too.
  const signature = sign(world, 'upload', ...Object.values(form))
  return { ...form, signature, key, expires, max_size: maxSize, action: addressOf('storage') }
})

hosts.storage.post('/', async ({ env: { world, incoming } }) => {
  const answer = await readForm(incoming, async (fields, file) => {
    const policy = readPolicy(world, fields)
    if (!policy) return refuseObject(403, 'The form is not signed, or not for this key')
    const { key, owner, space, expires } = policy
    // Checked before storeObject, so a late form leaves nothing behind. Both sides are in seconds:
    // a form made at 1000.9 expires at 1900.
    if (expires < Date.now() / 1000) return refuseObject(403, 'The form has expired')
    const outcome = await storeObject(world, { id: key, owner, space }, file, policy.maxSize)
    if (outcome === 'taken') return refuseObject(403, 'The key is taken')
    if (outcome === 'too large') return refuseObject(413, 'The file is too large')
    return new Response(null, { status: 204 })
  })
  // Without an answer from the callback, the form itself was lacking something.
  return answer ?? refuseObject(400, 'The form is incomplete')
})

/** Whoever has a signed address may read it, also from a page of another site. */
hosts.storage.get('/:key{.+}', async ({ req, env }) => {
  const key = req.param('key')
  const isAllowed = isPublic(key) || isReadable(env.world, key, req.query())
  if (!isAllowed) return refuseObject(403, 'The address is not signed, or has expired')
  // False for other keys, which then go to sendObject: "exports/a" picks exportAt, "app/a" picks
  // neither.
  const write = key.startsWith('documents/') ? documentAt : key.startsWith('exports/') && exportAt
  const answer = await (write ? sendWritten(env, key, write) : sendObject(env, key))
  // Set on the finished answer, so a 404 can be read from another site's page too.
  answer.headers.set('Access-Control-Allow-Origin', '*')
  return answer
})

/** Documents are no objects: they are written for whoever reads them. */
async function sendWritten({ world }: Visit, key: string, write: typeof exportAt) {
  const file = await write(world, key)
  if (!file) return noObject()
  const headers = { 'Content-Type': typeOf(key), 'Cache-Control': 'no-cache' }
  return new Response(file, { headers })
}

hosts.images.get('/:key{app/.+}', ({ req, env }) => {
  const key = req.param('key')
  // A key that isn't public gets the same 404 as one that doesn't exist, so the answer doesn't
  // tell them apart.
  return isPublic(key) ? sendObject(env, key) : noObject()
})

async function sendObject(visit: Visit, key: string) {
  const object = objects(visit.world).get(key)
  if (!object) return noObject()
  const path = contentsOf(visit.world, object)
  const lead = isForPlayer(visit) ? await indexOfSound(path) : undefined
  // Somebody may have deleted it meanwhile.
  if (!objects(visit.world).get(key)) return noObject()
  // The same object has two forms with different bytes, so each has its own version: file "a1" is
  // "a1" as uploaded and "a1-indexed" for the player.
  const file = lead
    ? { path, lead, name: 'indexed.m4a', version: `${object.file}-indexed` }
    : { path, name: key, version: object.file }
  const answer = await sendFile(visit, { ...file, cacheControl: 'no-cache' })
  // One address answers a player and a download differently; this keeps a cache from giving one
  // the other's form.
  answer.headers.set('Vary', 'Sec-Fetch-Dest')
  return answer
}

/** Whoever saves a file gets it as it was uploaded. */
function isForPlayer({ incoming: { headers } }: Visit) {
  return headers['sec-fetch-dest'] === 'audio' && playsIndexed(headers['user-agent'] ?? '')
}

function writePolicy(policy: Policy) {
  // Base64 packs the JSON into one form field but hides nothing: whoever holds the form can read
  // it.
  return Buffer.from(JSON.stringify(policy)).toString('base64')
}

function readPolicy(world: World, fields: Record<string, string>): Policy | undefined {
  const { key, policy = '', 'x-tos-signature': signature = '' } = fields
  const signed = ['x-tos-algorithm', 'x-tos-credential', 'x-tos-date'].map(
    (name) => fields[name] ?? '',
  )
  // The signature comes first, so JSON.parse sees only text that was signed here. Missing fields
  // count as empty text.
  if (!isSigned(world, signature, 'upload', policy, ...signed)) return undefined
  const read: Policy = JSON.parse(Buffer.from(policy, 'base64').toString())
  // The key field stands outside the signature, so it has to equal the signed one; otherwise a
  // form for one key could come with another.
  return read.key === key ? read : undefined
}

/** A path of plain names that no client rewrites on its way here. */
function isKey(key: string) {
  // "app/original/1.amr" passes. "app/" and "app//a" fail because each part needs a character, and
  // "app/../a" fails because a part may not be "." or "..", though "..a" may pass. Backslashes and
  // control characters are refused as well.
  return key.length <= 512 && /^app(\/(?!\.{1,2}(\/|$))[^/\\\p{C}]+)+$/u.test(key)
}

function noObject() {
  return refuseObject(404, 'There is no such object')
}

function refuseObject(status: number, Message: string) {
  return Response.json({ Message }, { status })
}
