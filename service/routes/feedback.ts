import { randomUUID } from 'node:crypto'
import { api } from '../api.ts'
import { objects } from '../data/objects.ts'
import { isEmail } from '../data/sentCodes.ts'
import { textList, texts } from '../json.ts'
import { refusals } from '../refusals.ts'
import { table } from '../world.ts'

interface Feedback {
  id: string
  account: string
  sentAt: number
  category: string
  content: string
  contact: string
  app_version: string
  device_info: string
  /** The keys of its pictures. */
  pictures: string[]
}

const feedback = table<Feedback>('feedback')

api.post('/api/feedback', ({ world, asker: { account }, body }) => {
  const words = texts(body, 'category', 'content', 'contact', 'app_version', 'device_info')
  const pictures = textList(body, 'tos_keys')
  const isOwn = (key: string) => objects(world).get(key)?.owner === account.id
  if (!words.content || !isEmail(words.contact.toLowerCase()) || !pictures?.every(isOwn)) {
    return refusals.invalid
  }
  feedback(world).put({
    id: randomUUID(),
    account: account.id,
    sentAt: Date.now(),
    ...words,
    pictures,
  })
  return undefined
})
