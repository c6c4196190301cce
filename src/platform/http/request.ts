import { noAnswer, type NoAnswer } from './noAnswer'
import { openAnswer } from './openAnswer'

export interface HttpRequest {
  url: string
  method: string
  /** Query parameters for GET, else the body: a text as it is, all else as JSON. Null sends nothing. */
  data?: unknown
  header?: Record<string, string>
  /** In ms; 30000 when absent. */
  timeout?: number
  withCredentials?: boolean
  /** Leaves the body unread, however long it is. */
  headersOnly?: boolean
}

export interface HttpAnswer {
  answered: true
  statusCode: number
  /** By name in any letter case; "" when absent. */
  header: (name: string) => string
  /** The JSON value of the body, or its text when it is not JSON. */
  data: unknown
}

export type HttpResult = HttpAnswer | NoAnswer

/** In characters: more than the service has to say, and no trouble for a phone. */
export const longestAnswer = 32 * 1024 * 1024

/**
 * Resolves once, never rejects. What it sends is for the host that was asked: a redirect, which would
 * take it to another one, counts as no answer.
 */
export async function request(wanted: HttpRequest): Promise<HttpResult> {
  const { timeout = 30_000, withCredentials, headersOnly, ...call } = wanted
  // Without cookies, browsers use other connections than for pictures and players of the same host.
  const credentials = withCredentials ? 'include' : 'omit'
  const signal = AbortSignal.timeout(timeout)
  try {
    const answer = await openAnswer({ ...call, credentials, redirect: 'error', signal })
    if (headersOnly) await answer.body?.cancel()
    return {
      answered: true,
      statusCode: answer.status,
      header: (name) => answer.headers.get(name) ?? '',
      data: headersOnly ? '' : jsonOrText(await readText(answer)),
    }
  } catch (reason) {
    // Whoever reads a body hears only that it was broken off, not why.
    return noAnswer(signal.aborted ? signal.reason : reason)
  }
}

/** Gives up on an answer without end while there is memory left. */
async function readText({ body }: Response): Promise<string> {
  let text = ''
  const write = (part: string) => {
    text += part
    if (text.length > longestAnswer) throw new Error('the answer is too long')
  }
  await body?.pipeThrough(new TextDecoderStream()).pipeTo(new WritableStream({ write }))
  return text
}

export function jsonOrText(body: string): unknown {
  try {
    return JSON.parse(body)
  } catch {
    return body
  }
}
