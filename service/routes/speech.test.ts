import { once } from 'node:events'
import { afterAll, beforeAll, expect, test, vi } from 'vitest'
import { knownSentence, sentenceBehind } from '../speech/conversations.ts'
import { pause } from '../speech/transcript.ts'
import { startServiceAndPhone, type ServiceAndPhone } from '../testing/phone.ts'
import { connect, newSession, sound } from '../testing/speech.ts'

let service: ServiceAndPhone
beforeAll(async () => {
  service = await startServiceAndPhone()
  await service.phone.signIn()
})
afterAll(() => service.stop())

const order = (trouble: string) =>
  fetch(`${service.phone.hosts}/asr/trouble`, { method: 'POST', body: trouble })

test('a recording is heard word by word, in known sentences, at the times of its sound', async () => {
  const session = await newSession(service.phone)
  const phone = await connect(service.phone, session, {
    recognition_language: 'en',
    target_lang: 'ja',
  })
  for (let second = 0; second < 20; second++) phone.socket.send(sound(1))
  await phone.settle()
  expect(phone.heard[0]).toEqual({ type: 'session_created', session_id: session })

  const sentences = phone.sentences()
  expect(sentences.length).toBeGreaterThan(2)
  expect(phone.results().length).toBeGreaterThan(sentences.length * 4)
  let clock = 0
  for (const { begin_time, end_time, text, words } of sentences) {
    expect(words.map((word) => word.text + word.punctuation).join('')).toBe(text)
    for (const time of [begin_time, ...words.flatMap((word) => [word.begin_time, word.end_time])]) {
      expect(time).toBeGreaterThanOrEqual(clock)
      clock = time
    }
    expect(end_time).toBe(clock)
  }
  expect(clock).toBeLessThanOrEqual(20_000)
  expect(phone.sentences('translate').map(({ begin_time, text }) => [begin_time, text])).toEqual(
    sentences.map(({ begin_time, text }) => [begin_time, knownSentence(text)?.words[3]]),
  )
})

test('where there is no sound, there are no words', async () => {
  const phone = await connect(service.phone, await newSession(service.phone))
  phone.socket.send(sound(10, 0))
  await phone.settle()
  expect(phone.results()).toEqual([])
  phone.socket.send(sound(8))
  await phone.settle()
  expect(phone.sentences()[0]?.begin_time).toBeGreaterThanOrEqual(10_000)
})

test('another connection goes on behind the last sentence, in another language', async () => {
  const session = await newSession(service.phone)
  const first = await connect(service.phone, session, { recognition_language: 'en' })
  first.socket.send(sound(12))
  await first.settle()
  await first.close()

  const second = await connect(service.phone, session, {
    recognition_language: 'ja',
    duration: '12000',
  })
  second.send({ type: 'duration', duration_ms: 30_000 })
  second.socket.send(sound(12))
  await second.settle()
  const [before] = first.results().slice(-1)
  const [after] = second.sentences()
  expect(after?.begin_time).toBeGreaterThanOrEqual(30_000)
  const known = knownSentence(after?.text ?? '')
  expect(known?.words[3]).toBe(after?.text)
  expect(known?.words[2].startsWith(before?.text ?? '')).toBe(false)
})

test('who has chosen no language is heard in the one that they read', async () => {
  const phone = await connect(service.phone, await newSession(service.phone), { language: 'ja-JP' })
  phone.socket.send(sound(12))
  await phone.settle()
  const [said] = phone.sentences()
  expect(said?.text).toBe(knownSentence(said?.text ?? '')?.words[3])
})

test('a sentence that had no word yet when the connection ended is heard by the next one', async () => {
  const session = await newSession(service.phone)
  const first = await connect(service.phone, session, { recognition_language: 'en' })
  let position = 0
  const hear = async (seconds: number) => {
    first.socket.send(sound(seconds))
    await first.settle()
    position += seconds * 1000
  }
  while (!first.sentences().length) await hear(0.5)
  const [begun] = first.sentences()
  // Somebody opens their mouth.
  await hear(((begun?.end_time ?? 0) + pause - position) / 1000)
  expect(first.results().at(-1)).toEqual(begun)
  await first.close()

  const duration = String(position)
  const second = await connect(service.phone, session, { recognition_language: 'en', duration })
  second.socket.send(sound(12))
  await second.settle()
  const [before, after] = [begun, second.sentences()[0]].map((one) =>
    knownSentence(one?.text ?? ''),
  )
  expect(after).toBe(before && sentenceBehind(before))
})

test('sound that comes once more keeps its time, and only what the phone has no words of is heard', async () => {
  const session = await newSession(service.phone)
  const first = await connect(service.phone, session)
  first.socket.send(sound(20))
  await first.settle()
  await first.close()
  const frozen = await connect(service.phone, session, { duration: '20000' }, { autoPong: false })
  frozen.socket.send(sound(30))
  await frozen.settle()
  expect(frozen.sentences().length).toBeGreaterThan(2)

  const second = await connect(service.phone, session, { duration: '15000' })
  second.socket.send(sound(10))
  await second.settle()
  const [begin] = second.results().map(({ begin_time }) => begin_time)
  expect(begin).toBeGreaterThanOrEqual(20_000)
  expect(begin).toBeLessThan(21_000)
  expect(second.results().at(-1)?.end_time).toBeLessThanOrEqual(25_000)
})

test('what a slow phone has read is not said again when its connection breaks', async () => {
  const session = await newSession(service.phone)
  const slow = await connect(service.phone, session, {}, { autoPong: false })
  slow.socket.send(sound(20))
  await slow.settle()
  slow.socket.terminate()
  const read = slow.results().findLast(({ text }) => text.length > 12)
  const duration = String(read?.end_time)
  const second = await connect(service.phone, session, { duration })
  second.socket.send(sound(12))
  await second.settle()
  const [before, after] = [read, second.sentences()[0]].map((one) => knownSentence(one?.text ?? ''))
  expect(after).toBe(before && sentenceBehind(before))
})

test('a connection whose last answer comes late takes nothing back that the next one heard', async () => {
  const session = await newSession(service.phone)
  const stuck = await connect(service.phone, session, {}, { autoPong: false })
  const ping = once(stuck.socket, 'ping')
  stuck.socket.send(sound(20))
  await stuck.settle()
  const heard = []
  let duration = String(stuck.results().at(-1)?.end_time)
  for (const answersLate of [true, false]) {
    const next = await connect(service.phone, session, { duration })
    next.socket.send(sound(20))
    await next.settle()
    heard.push(...next.sentences().map(({ text }) => text))
    duration = String(next.results().at(-1)?.end_time)
    // What it has heard is noted by then.
    await next.settle()
    if (answersLate) stuck.socket.pong((await ping)[0])
    await stuck.settle()
    await next.close()
  }
  expect(new Set(heard).size).toBe(heard.length)
})

test('troubles come when somebody asks for them', async () => {
  const session = await newSession(service.phone)
  const phone = await connect(service.phone, session)
  await order('reconnect')
  phone.send({ type: 'reconnect', session_id: session })
  await vi.waitFor(() =>
    expect(phone.heard.slice(-2)).toEqual([{ type: 'disconnect' }, { type: 'reconnect_success' }]),
  )
  await order('stall')
  phone.send({ type: 'ping' })
  await order('drop')
  phone.send({ type: 'ping' })
  await once(phone.socket, 'close')
  expect(phone.heard.at(-1)).toEqual({ type: 'reconnect_success' })

  await order('refuse')
  await expect(connect(service.phone, session)).rejects.toThrow('500')
  await order('none')
  await (await connect(service.phone, session)).settle()
})

test('nobody listens for a recording that the service does not know, and long lists of hot words fit', async () => {
  await expect(connect(service.phone, 'rec_none')).rejects.toThrow('404')
  const words = Array.from({ length: 300 }, () => '十个字的热词也放得下').join(',')
  await (
    await connect(service.phone, await newSession(service.phone), { byteplus_hotwords: words })
  ).settle()
})
