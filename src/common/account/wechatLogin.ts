import type { Failure } from '@/platform/failure'
import { logFor } from '@/platform/log'
import { oauthLogin } from '@/platform/plugins/oauthLogin'
import { sleep } from '@/platform/sleep'
import { systemInfo } from '@/platform/system'
import { coerceObject, jsonBool, trimmedString } from '../json'
import { apiRequest, type ApiResponse } from '../request'
import { errorFieldText, mapOAuthErrorCode, type OAuthFailure } from './oauthErrors'

export type WechatLoginResult =
  | { status: 'success'; token: string }
  /** The account has no phone number yet. With one, the ticket completes the login. */
  | { status: 'need-bind-phone'; bindTicket: string }
  | { status: 'cancelled' }
  | { status: 'failed'; reason: OAuthFailure }
  /** The user has gone on to something else: nobody wants the answer. */
  | { status: 'stale' }

interface RequestFailed {
  status: 'request-failed'
  stage: 'ticket' | 'exchange'
  answer: ApiResponse
}

type Authorization =
  { status: 'success'; code: string } | Exclude<WechatLoginResult, { token: string }>

const { error } = logFor('common/account/wechatLogin', '[WechatLogin]')

/** The service has no ticket ready yet. */
const ticketNotReady = 602001

/** The whole login. `isCurrent` tells whether its popup still waits for it. */
export async function loginWithWechat(isCurrent: () => boolean): Promise<WechatLoginResult> {
  if (!isCurrent()) return { status: 'stale' }
  const { platform } = systemInfo()
  let result = await runWechatLogin(platform, isCurrent)
  if (result.status === 'request-failed' && isTicketLate(result)) {
    await sleep(500)
    if (!isCurrent()) return { status: 'stale' }
    result = await runWechatLogin(platform, isCurrent)
  }
  if (result.status !== 'request-failed') return result

  const { stage, answer } = result
  const refusal = errorFieldText(answer.data)
  error('登录请求失败', { stage, code: answer.code, error: refusal })
  return { status: 'failed', reason: mapOAuthErrorCode(refusal) }
}

function isTicketLate({ stage, answer }: RequestFailed) {
  return stage === 'ticket' && answer.code === ticketNotReady
}

/** One pass: a ticket from the service, a code from WeChat, and a login for both. */
async function runWechatLogin(
  platform: string,
  isCurrent: () => boolean,
): Promise<WechatLoginResult | RequestFailed> {
  const ticketAnswer = await apiRequest({
    url: 'api/auth/oauth/login',
    method: 'GET',
    data: { provider: 'wechat', scene: 'app', platform },
  })
  if (!isCurrent()) return { status: 'stale' }
  const ticket = trimmedString(coerceObject(ticketAnswer.data).login_ticket)
  if (ticketAnswer.code !== 200 || !ticket) {
    return { status: 'request-failed', stage: 'ticket', answer: ticketAnswer }
  }

  const authorization = await authorizeWechat()
  if (!isCurrent()) return { status: 'stale' }
  if (authorization.status !== 'success') return authorization

  const answer = await apiRequest({
    url: 'api/auth/wechat/app/login',
    method: 'POST',
    data: { code: authorization.code, login_ticket: ticket },
  })
  if (!isCurrent()) return { status: 'stale' }
  if (answer.code !== 200) return { status: 'request-failed', stage: 'exchange', answer }
  return readWechatLogin(answer.data)
}

/** An answer that doesn't say whether a phone number is missing is no login. */
export function readWechatLogin(data: unknown): WechatLoginResult {
  const needsPhone = jsonBool(data, 'need_bind_phone')
  const fields = coerceObject(data)
  const token = trimmedString(fields.token)
  const bindTicket = trimmedString(fields.bind_ticket)
  if (needsPhone === false && token) return { status: 'success', token }
  if (needsPhone && bindTicket) return { status: 'need-bind-phone', bindTicket }
  return { status: 'failed', reason: 'invalid-response' }
}

function authorizeWechat(): Promise<Authorization> {
  return new Promise((resolve) => {
    void oauthLogin({
      provider: 'weixin',
      onlyAuthorize: true,
      success({ code }) {
        if (code.trim()) return resolve({ status: 'success', code })
        error('微信未返回授权码')
        resolve({ status: 'failed', reason: 'invalid-response' })
      },
      fail(failure) {
        error('微信授权失败', failure)
        resolve(readRefusal(failure))
      },
    })
  })
}

/** What the phone means by its codes for a login through another app. */
export function readRefusal({ errCode, errMsg }: Failure): WechatLoginResult & Authorization {
  if ([1310509, -2].includes(errCode) || /cancel|取消/i.test(errMsg)) return { status: 'cancelled' }
  if (errCode === 1310502) return { status: 'failed', reason: 'not-installed' }
  const isUnavailable = [1310500, 1310501, 1310512, 1310513, 1310600].includes(errCode)
  return { status: 'failed', reason: isUnavailable ? 'unavailable' : 'authorization-failed' }
}
