import { inject } from 'vitest'

export interface OddAnswer {
  /** 0 leaves the caller without any word. */
  status?: number
  header?: Record<string, string>
  /** Texts, or bytes, sent one by one. */
  parts?: (string | number[])[]
  /** In ms, between two parts. */
  every?: number
  /** A cut connection ends in the middle of the answer; without a value, it ends well. */
  end?: 'cut' | 'never'
}

/** An address that answers like this. */
export function addressAnswering(answer: OddAnswer): string {
  return `${inject('oddServer')}/?answer=${encodeURIComponent(JSON.stringify(answer))}`
}

/** An address that answers with what it was sent: method, url, header and body. */
export function echoAddress(pathAndQuery = ''): string {
  return `${inject('oddServer')}/echo${pathAndQuery}`
}
