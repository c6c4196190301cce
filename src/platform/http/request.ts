import type { Failure } from '../failure'

export interface HttpRequest {
  url: string
  method: string
  /** Becomes query parameters for GET and a JSON body otherwise; null and absent send nothing. */
  data?: unknown
  header?: Record<string, string>
  /** In ms; 30000 when absent. */
  timeout?: number
  withCredentials?: boolean
}

export interface HttpAnswer {
  answered: true
  statusCode: number
  /** By name in any letter case; "" when absent. */
  header: (name: string) => string
  /** The JSON value of the body, or its text when it is not JSON. */
  data: unknown
}

/** No answer came: offline, timed out or aborted. `errCode` is below 0. */
export interface NoAnswer extends Failure {
  answered: false
}

export type HttpResult = HttpAnswer | NoAnswer

/** Resolves once, never rejects. */
export async function request(_request: HttpRequest): Promise<HttpResult> {
  return { answered: false, errCode: -1, errMsg: 'request:fail not built yet' }
}
