import { ref } from 'vue'
import { exportServiceToken } from '@/config/settings'
import { currentSpacePaths } from '@/config/spacePaths'
import type { NoAnswer } from '@/platform/http/noAnswer'
import { request, type HttpAnswer } from '@/platform/http/request'
import { systemInfo } from '@/platform/system'
import { storedLocale } from '@/platform/systemTexts'
import {
  effectiveAuthToken,
  newestToken,
  noteRefusal,
  storedUserToken,
  teamSession,
} from '@/store/workspaceSession'
import { hostFor } from './hosts'
import { beginHttpLogEntry, finishHttpLogEntry } from './httpLog/httpDebugLog'
import { visitorDeviceId } from './ids'
import { isJsonObject, jsonNumber, jsonString } from './json'

export interface ApiRequestOptions {
  /** Below the API's host, such as "api/audio-list". Ids in it are encoded. */
  url: string
  method: 'GET' | 'POST' | 'PUT' | 'PATCH' | 'DELETE'
  /** Query parameters for GET, else the JSON body. Null sends nothing. */
  data?: unknown
  /** Replaces the client's own headers of the same names. */
  header?: Record<string, string>
  /** In ms; 30000 when absent. */
  timeout?: number
  withCredentials?: boolean
  /** Asked before it is sent again with another token. */
  isWanted?: () => boolean
}

export interface ApiResponse {
  /** 200 is success. Below 0, there was no answer or none that makes sense. */
  code: number
  message: string
  data: unknown
}

/** The message of a refusal that came without one. */
export const noReason = '服务器错误'

/** The last request got no answer. */
export const isServiceAway = ref(false)

let renewTeamToken = (): Promise<boolean | null> => Promise.resolve(false)

/** Gets the current team another token, and tells whether it did; null when no clear answer came. */
export function whenTeamTokenHasEnded(renew: typeof renewTeamToken) {
  renewTeamToken = renew
}

/**
 * The way to the JSON API. Whatever happens, it resolves once with an envelope. A team's token that
 * has ended is renewed on the way.
 */
export async function apiRequest({ isWanted, ...call }: ApiRequestOptions): Promise<ApiResponse> {
  const path = call.url.replace(/^\/+/, '')
  const host = hostFor(path === 'convert' ? 'export' : 'api').replace(/\/+$/, '')
  const token = call.header?.Authorization?.replace(/^Bearer /, '') ?? tokenFor(path)
  return withLiveToken(token, (live) => sendWith(live, `${host}/${path}`, call), isWanted)
}

/** Sends with the newest token of the same space, and once more when that has ended. */
export async function withLiveToken(
  token: string,
  send: (token: string) => Promise<ApiResponse>,
  /** Asked before it is sent again. */
  isWanted = () => true,
): Promise<ApiResponse> {
  const sent = newestToken(token)
  const answer = await send(sent)
  if (answer.code !== 401) return answer
  const isLive = await isRenewed(sent)
  // Nothing was done, but nobody has ended the login either: the network may be back soon.
  if (isLive === null) return { code: 400, message: noReason, data: null }
  return isLive && isWanted() ? send(newestToken(token)) : answer
}

async function isRenewed(token: string): Promise<boolean | null> {
  if (newestToken(token) !== token) return true
  return token !== '' && token === teamSession.token && renewTeamToken()
}

async function sendWith(
  token: string,
  url: string,
  { header, ...call }: ApiRequestOptions,
): Promise<ApiResponse> {
  const logEntry = beginHttpLogEntry(url, call.method, call.data)
  const own = ownHeaders(token)
  const headers: Record<string, string> = { ...own, ...header, Authorization: own.Authorization }
  const result = await request({ ...call, url, header: headers })
  finishHttpLogEntry(logEntry, result.answered ? result : { error: result })
  isServiceAway.value = !result.answered
  const envelope = envelopeOf(result)
  noteRefusal(envelope.code, headers.Authorization)
  return envelope
}

function tokenFor(path: string) {
  if (path === 'convert') return exportServiceToken
  const [segment = ''] = path.replace(/^api\//, '').split(/[/?]/)
  return currentSpacePaths.has(segment) ? effectiveAuthToken() : storedUserToken()
}

function ownHeaders(token: string) {
  const { appVersion, deviceModel, deviceBrand } = systemInfo()
  return {
    'Content-Type': 'application/json;charset=UTF-8;',
    Accept: 'application/json, text/plain, */*',
    locale: storedLocale() ?? 'en-US',
    Authorization: token && `Bearer ${token}`,
    platform: 'android',
    uvid: visitorDeviceId(),
    version: appVersion,
    // Browsers refuse requests with other characters in a header, and some phones have such names.
    deviceModel: deviceModel.replaceAll(/[^ -~]/g, '?'),
    deviceBrand,
  }
}

/** What an answer of the JSON API says. */
export function envelopeOf(result: Omit<HttpAnswer, 'header'> | NoAnswer): ApiResponse {
  if (!result.answered) return { code: result.errCode, message: result.errMsg, data: null }
  const { statusCode, data: body } = result
  const isOk = statusCode === 200
  if (!isJsonObject(body)) {
    return isOk
      ? { code: -1, message: '响应数据格式错误', data: null }
      : { code: statusCode, message: noReason, data: null }
  }
  return {
    code: isOk ? (jsonNumber(body, 'code') ?? -1) : statusCode,
    message: jsonString(body, 'message') ?? (isOk ? '未知错误' : noReason),
    data: normalizeNullLists(body.data),
  }
}

/** A copy of the value in which every `list` that is null is an empty one. */
export function normalizeNullLists(value: unknown): unknown {
  if (value === null || value === undefined) return null
  try {
    return JSON.parse(JSON.stringify(value), (key, entry: unknown) =>
      key === 'list' && entry === null ? [] : entry,
    )
  } catch {
    return value
  }
}
