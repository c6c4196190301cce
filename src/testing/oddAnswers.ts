import { inject } from 'vitest'

export interface OddAnswer {
  /** 0 leaves the caller without any word. */
  status?: number
  header?: Record<string, string>
  /** Texts, or bytes, sent one by one. */
  parts?: (string | number[])[]
  /** In ms, between two parts. */
  every?: number
  /** "cut": in the middle of the answer. "flood": it goes on and on. Without a value, it ends well. */
  end?: 'cut' | 'never' | 'flood'
}

/** An address that answers like this. */
export function addressAnswering(answer: OddAnswer): string {
  return `${inject('oddServer')}/?answer=${encodeURIComponent(JSON.stringify(answer))}`
}

/** An address of so many bytes, which also come in parts. */
export function filmAddress(size: number, name = 'film.mp4'): string {
  return `${inject('oddServer')}/film/${name}?size=${size}`
}

/** An address that takes whatever is posted there, and forgets it. */
export function sinkAddress(): string {
  return `${inject('oddServer')}/sink`
}

/** What arrived at an address that sends it back. */
interface Arrived {
  method: string
  url: string
  /** By names in small letters. */
  header: Record<string, string>
  body: string
}

/** An address that answers like the API, with what arrived there as the data. */
export function echoAddress(pathAndQuery = ''): string {
  return `${inject('oddServer')}/echo${pathAndQuery}`
}

export function arrivedIn(envelope: unknown): Arrived {
  return (envelope as { data: Arrived }).data
}
