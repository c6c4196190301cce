import { createHash } from 'node:crypto'
import { onCommand } from '../commands.ts'
import { phones, takeMissedPushes } from '../data/notices.ts'
import { hosts } from '../hosts.ts'
import { readJsonObject, readText, textList, texts } from '../json.ts'
import { onPublicSocket } from '../sockets.ts'
import { table, type World } from '../world.ts'

/**
 * The provider of push messages. Like a real one it serves both regions, at one address. It reaches
 * a phone as long as the app keeps a WebSocket open.
 */
onPublicSocket('push', '/phone', async ({ headers, messages, send }) => {
  const id = phoneId(headers.authorization)
  const notify = (push: object) => send({ type: 'notification', ...push })
  phones.set(id, notify)
  send({ type: 'connected', deviceId: id })
  takeMissedPushes(id).forEach(notify)
  for await (const _ of messages);
  // The phone may have connected anew meanwhile.
  if (phones.get(id) === notify) phones.delete(id)
})

onCommand('push', (order) => {
  const { title, content, type, public_id } = texts(order, 'title', 'content', 'type', 'public_id')
  for (const notify of phones.values()) notify({ title, content, extra: { type, public_id } })
  return { reached: phones.size }
})

interface PhoneTags {
  /** That of the phone. */
  id: string
  tags: string[]
}

const phoneTags = table<PhoneTags>('pushTags')

hosts.push.get('/tags', ({ req, env, json }) =>
  json({ tags: tagsOf(env.world, phoneId(req.header('authorization'))) }),
)

hosts.push.on(['POST', 'DELETE'], '/tags', async ({ req, env, body }) => {
  const tags = textList(readJsonObject(await readText(env.incoming)) ?? {}, 'tags')
  if (!tags) return body(null, 400)
  const id = phoneId(req.header('authorization'))
  const named = new Set(tags)
  const others = tagsOf(env.world, id).filter((tag) => !named.has(tag))
  const saved = env.world.state.trackSaves()
  phoneTags(env.world).put({ id, tags: req.method === 'POST' ? [...others, ...tags] : others })
  await saved()
  return body(null, 204)
})

function tagsOf(world: World, id: string) {
  return phoneTags(world).get(id)?.tags ?? []
}

/** A phone proves who it is by a key of its own; its id, which others may know, is made from that. */
function phoneId(key = '') {
  return createHash('sha256').update(key).digest('hex').slice(0, 32)
}
