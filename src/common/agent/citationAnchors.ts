import { isWholeNumber } from '../json'

/** What the assistant's citations name: a page of the web, a moment of a recording, a to-do. */

export interface WebSource {
  url: string
  /** Without "www.". */
  hostname: string
  favicon: string
}

/** Null unless the text is an http or https address that hides nothing from who reads it. */
export function parseWebSourceUrl(text: string): WebSource | null {
  const url = text.trim()
  // oxlint-disable-next-line no-control-regex -- those are what it looks for
  if (/[\s\u0000-\u001f\u007f\\<>"']/.test(url)) return null
  const [, scheme = '', authority = ''] = /^(https?):\/\/([^/?#]+)/i.exec(url) ?? []
  const [, host = '', port = ''] =
    /^(\[[\da-f:]+\]|[^:[\]@%]+)(?::(\d{1,5}))?$/i.exec(authority) ?? []
  if (!host || Number(port) > 65_535) return null
  return {
    url,
    hostname: host.toLowerCase().replace(/^www\./, ''),
    favicon: `${scheme}://${authority}/favicon.ico`.toLowerCase(),
  }
}

/** A place in a transcript. It has a time or a sentence, or both. */
export interface CitationAnchor {
  /** From the start of the recording. */
  timeMs?: number
  sentenceId?: number
  channelId?: number
}

export function parseCitationAnchor(
  time: unknown,
  sentence: unknown,
  channel: unknown,
): CitationAnchor | null {
  const timeMs = wholeNumber(time)
  const sentenceId = wholeNumber(sentence)
  const channelId = wholeNumber(channel)
  if (timeMs === undefined && sentenceId === undefined) return null
  return {
    ...(timeMs !== undefined && { timeMs }),
    ...(sentenceId !== undefined && { sentenceId }),
    ...(channelId !== undefined && { channelId }),
  }
}

function wholeNumber(value: unknown): number | undefined {
  const number = typeof value === 'string' && /^\d{1,16}$/.test(value) ? Number(value) : value
  return isWholeNumber(number) ? number : undefined
}

/** "" for what names no to-do. */
export function parseTodoCitationId(value: unknown): string {
  return typeof value === 'string' && /^(?:tdo_[\w-]+|[1-9]\d{0,18})$/.test(value) ? value : ''
}
