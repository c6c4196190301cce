import { qrLinkHosts } from '@/config/qrLinkHosts'
import { request } from '@/platform/http/request'
import type { Locale } from '@/texts'
import { coerceObject, coerceString, countOrZero, oneOf, trimmedString } from '../json'

/** What a device that wants to be signed in shows as a code. */
export interface QrSignInTicket {
  region: string
  environment: string
  scan_ticket: string
}

export type QrSignInAction = 'confirm' | 'cancel'

export interface QrSignInAnswer {
  /** 0 when there was none. */
  code: number
  data: unknown
  /** In seconds: before that, the service takes no other request. */
  retryAfter: number
}

/** Who asks to be signed in. */
export interface QrSignInDevice {
  platform: 'web' | 'desktop' | 'mac' | 'windows'
  /** May be "". */
  name: string
}

const ticketForm = {
  region: /^(cn|hk)$/,
  environment: /^(prod|dev|test)$/,
  scan_ticket: /^[\w-]{43}$/,
}

/** Null for a text that no device of ours shows. */
export function parseQrSignInLink(text: string): QrSignInTicket | null {
  const [, host = '', fragment = ''] =
    /^https:\/\/([a-z.]+)\/links\/qr-login#([^\s#]+)$/.exec(text) ?? []
  const parts = fragment.split('&').map((part) => part.split('='))
  const { region = '', environment = '', scan_ticket = '' } = Object.fromEntries(parts)
  const ticket = { region, environment, scan_ticket }
  const isWhole =
    parts.length === 3 &&
    parts.every((part) => part.length === 2) &&
    ticketForm.region.test(region) &&
    ticketForm.environment.test(environment) &&
    ticketForm.scan_ticket.test(scan_ticket)
  return isWhole && qrLinkHosts.get(host) === region ? ticket : null
}

/** In ms. */
const patience = 10_000
/** In seconds, for a service that only says "later". */
const usualWait = 60

/**
 * Tells the service that the code was scanned or, with an action, what its reader wants. The answer
 * holds tickets, so no log gets to see it. Never rejects.
 */
export async function requestQrSignIn(
  apiBase: string,
  token: string,
  ticket: QrSignInTicket,
  locale: Locale,
  action?: QrSignInAction,
): Promise<QrSignInAnswer> {
  const answer = await request({
    url: `${apiBase.replace(/\/+$/, '')}/api/auth/qr/${action ? 'confirm' : 'scan'}`,
    method: 'POST',
    data: { ...ticket, ...(action && { action }) },
    header: { 'Content-Type': 'application/json', Authorization: `Bearer ${token}`, locale },
    timeout: patience,
  })
  if (!answer.answered) return { code: 0, data: null, retryAfter: 0 }
  const { code, data } = coerceObject(answer.data)
  const wait = Math.ceil(Number(answer.header('Retry-After')))
  return {
    code: answer.statusCode === 200 ? (typeof code === 'number' ? code : -1) : answer.statusCode,
    data,
    retryAfter: wait > 0 && Number.isFinite(wait) ? wait : usualWait,
  }
}

const readPlatform = oneOf<QrSignInDevice['platform'], null>(
  ['web', 'desktop', 'mac', 'windows'],
  null,
)

/** Null unless the service has told all that it has to about the device. */
export function parseQrSignInDevice(data: unknown): QrSignInDevice | null {
  const { status, device } = coerceObject(data)
  const { platform, ip, created_at, verification_code, device_brand, device_model } =
    coerceObject(device)
  const known = readPlatform(platform)
  const isWhole =
    status === 'scanned' &&
    coerceString(ip) !== '' &&
    countOrZero(created_at) > 0 &&
    !Number.isNaN(new Date(countOrZero(created_at) * 1000).getTime()) &&
    /^\d{6}$/.test(coerceString(verification_code))
  if (!known || !isWhole) return null
  const name = [device_brand, device_model].map(trimmedString).filter(Boolean).join(' ')
  return { platform: known, name }
}
