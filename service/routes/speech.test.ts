import { once } from 'node:events'
import { afterAll, beforeAll, expect, test, vi } from 'vitest'
import { knownSentence } from '../speech/conversations.ts'
import { startServiceAndPhone, type ServiceAndPhone } from '../testing/phone.ts'

interface Message {
  type: string
  session_id?: string
  data?: {
    begin_time: number
    end_time: number
    sentence_end: boolean
    text: string
    text_type: string
    words: { begin_time: number; end_time: number; punctuation: string; text: string }[]
  }
}

let service: ServiceAndPhone
beforeAll(async () => {
  service = await startServiceAndPhone()
  await service.phone.signIn()
})
afterAll(() => service.stop())

async function newSession() {
  return String((await service.phone.call('POST', 'api/recording-sessions')).data.session_id)
}

/** A connection of a recording that collects what it hears. */
async function connect(session: string, query: Record<string, string> = {}) {
  const search = new URLSearchParams({ session_id: session, language: 'en-US', ...query })
  const socket = service.phone.openSocket(`asr/ws/asr/recording?${search}`)
  const heard: Message[] = []
  socket.on('message', (message) => heard.push(JSON.parse(String(message))))
  await once(socket, 'open')
  const results = (type = '') =>
    heard.flatMap(({ data }) => (data && data.text_type === type ? data : []))
  return {
    socket,
    heard,
    results,
    sentences: (type = '') => results(type).filter((result) => result.sentence_end),
    send: (message: object) => socket.send(JSON.stringify(message)),
    /** Everything that was sent before has its answer now. */
    async settle() {
      const pongs = () => heard.filter(({ type }) => type === 'pong').length
      const before = pongs()
      socket.send('{"type":"ping"}')
      await vi.waitFor(() => expect(pongs()).toBe(before + 1), 10_000)
    },
  }
}

/** Sound as the recorder sends it: 16-bit mono at 16 kHz. */
function sound(seconds: number, loudness = 3000) {
  const samples = Int16Array.from({ length: seconds * 16_000 }, (_, at) =>
    Math.round(loudness * Math.sin(at / 20)),
  )
  return Buffer.from(samples.buffer)
}

const order = (trouble: string) =>
  fetch(`${service.phone.hosts}/asr/trouble`, { method: 'POST', body: trouble })

test('a recording is heard word by word, in known sentences, at the times of its sound', async () => {
  const session = await newSession()
  const phone = await connect(session, { recognition_language: 'en', target_lang: 'ja' })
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
  const phone = await connect(await newSession())
  phone.socket.send(sound(10, 0))
  await phone.settle()
  expect(phone.results()).toEqual([])
  phone.socket.send(sound(8))
  await phone.settle()
  expect(phone.sentences()[0]?.begin_time).toBeGreaterThanOrEqual(10_000)
})

test('another connection goes on behind the last sentence, in another language', async () => {
  const session = await newSession()
  const first = await connect(session, { recognition_language: 'en' })
  first.socket.send(sound(12))
  await first.settle()
  first.send({ type: 'disconnect' })
  await once(first.socket, 'close')

  const second = await connect(session, { recognition_language: 'ja', duration: '12000' })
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

test('troubles come when somebody asks for them', async () => {
  const session = await newSession()
  const phone = await connect(session)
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
  await expect(connect(session)).rejects.toThrow('500')
  await order('none')
  await (await connect(session)).settle()
})

test('nobody listens for a recording that the service does not know, and long lists of hot words fit', async () => {
  await expect(connect('rec_none')).rejects.toThrow('404')
  const words = Array.from({ length: 300 }, () => '十个字的热词也放得下').join(',')
  await (await connect(await newSession(), { byteplus_hotwords: words })).settle()
})
