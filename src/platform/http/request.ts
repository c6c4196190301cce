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

/** Resolves once, never rejects. */
export async function request(wanted: HttpRequest): Promise<HttpResult> {
  const { timeout = 30_000, withCredentials, headersOnly, ...call } = wanted
  // Without cookies, browsers use other connections than for pictures and players of the same host.
  const credentials = withCredentials ? 'include' : 'omit'
  try {
    const signal = AbortSignal.timeout(timeout)
    const answer = await openAnswer({ ...call, credentials, signal })
    if (headersOnly) await answer.body?.cancel()
    return {
      answered: true,
      statusCode: answer.status,
      header: (name) => answer.headers.get(name) ?? '',
      data: headersOnly ? '' : jsonOrText(await answer.text()),
    }
  } catch (reason) {
    return noAnswer(reason)
  }
}

export function jsonOrText(body: string): unknown {
  try {
    return JSON.parse(body)
  } catch {
    return body
  }
}
