/*
 * Plays a recorder that streams sound to the speech service. A test makes a session, connects to
 * it, sends the bytes of `sound` through the socket and looks at the messages gathered in `heard`,
 * which grows as they arrive.
 */
import { once } from 'node:events'
import { expect, vi } from 'vitest'
import type { ClientOptions } from 'ws'
import type { ServiceAndPhone } from './phone.ts'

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

type Phone = ServiceAndPhone['phone']

export async function newSession(phone: Phone) {
  return String((await phone.call('POST', 'api/recording-sessions')).data.session_id)
}

/** A connection of a recording that collects what it hears. */
export async function connect(
  phone: Phone,
  session: string,
  query: Record<string, string> = {},
  options?: ClientOptions,
) {
  const search = new URLSearchParams({ session_id: session, language: 'en-US', ...query })
  const socket = phone.openSocket(`asr/ws/asr/recording?${search}`, options)
  const heard: Message[] = []
  // Listens before the socket is open, so that no early message is lost.
  socket.on('message', (message) => heard.push(JSON.parse(String(message))))
  await once(socket, 'open')
  const results = (type = '') =>
    heard.flatMap(({ data }) => (data && data.text_type === type ? data : []))
  const send = (message: object) => socket.send(JSON.stringify(message))
  return {
    socket,
    heard,
    results,
    sentences: (type = '') => results(type).filter((result) => result.sentence_end),
    send,
    /** Everything that was sent before has its answer now. */
    async settle() {
      const pongs = () => heard.filter(({ type }) => type === 'pong').length
      // Waits for exactly one more pong than before, so two calls must not overlap: each would
      // count the pong of the other.
      const before = pongs()
      socket.send('{"type":"ping"}')
      await vi.waitFor(() => expect(pongs()).toBe(before + 1), 10_000)
    },
    async close() {
      send({ type: 'disconnect' })
      await once(socket, 'close')
    },
  }
}

/** Sound as the recorder sends it: 16-bit mono at 16 kHz. */
export function sound(seconds: number, loudness = 3000) {
  // The wave repeats every 126 samples or so, a tone near 127 Hz. Half a second gives 8,000
  // samples, thus 16,000 bytes. A loudness above 32,767 would overflow and wrap around.
  const samples = Int16Array.from({ length: seconds * 16_000 }, (_, at) =>
    Math.round(loudness * Math.sin(at / 20)),
  )
  return Buffer.from(samples.buffer)
}
