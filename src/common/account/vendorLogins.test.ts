import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { page } from 'vitest/browser'
import { ShanYanSDKModule, type CarrierResult } from '@/platform/plugins/cl-shanyan'
import { findVendorsAt } from '@/platform/vendors'
import { vendorsAddress } from '../hosts'
import { askGoogle, googleNonce, readGoogleAnswer, tradeGoogleToken } from './googleLogin'
import { tradeCarrierToken } from './oneClickLogin'
import { mapOAuthErrorCode, oauthErrorTextKey } from './oauthErrors'
import { loginWithWechat, readRefusal, readWechatLogin } from './wechatLogin'

beforeEach(() => findVendorsAt(vendorsAddress))
afterEach(async () => {
  // A page that a failed test leaves open would fail all the others too.
  for (const sdk of carriers.splice(0)) sdk.finishAuthActivity()
  await noPageIsOpen()
})

const carriers: ShanYanSDKModule[] = []
const noPageIsOpen = () => vi.waitUntil(() => !document.querySelector('[role=dialog]'))

const tapButton = (name: RegExp | string) => page.getByRole('button', { name }).click()
const carrierPage = {
  loginText: 'Log in',
  isAgreed: false,
  otherLogin: { id: 9001, text: 'Other' },
  policies: { intro: 'I agree to the ', join: ' and ', links: [] },
  agreementConfirm: { title: 'Agree?', message: '', rejectText: 'No', acceptText: 'Yes' },
}

/** Opens the carrier's page and gives what its user does there. */
async function openCarrierPage() {
  const sdk = new ShanYanSDKModule()
  carriers.push(sdk)
  const opened = vi.fn<(result: CarrierResult) => void>()
  const ended = vi.fn<(result: CarrierResult) => void>()
  const widget = vi.fn<(id: number) => void>()
  sdk.setCallEventUIBlock(widget)
  await sdk.quickAuthLoginWithConfigure(carrierPage, opened, ended)
  return { sdk, opened, ended, widget }
}

test('Google confirms who the user is, and its word is good once', async () => {
  const answer = askGoogle()
  await tapButton(/zoe@example.com/)
  const confirmed = await answer
  if (confirmed.status !== 'confirmed') throw new Error(confirmed.status)
  expect(await tradeGoogleToken(confirmed.idToken)).not.toBe('')
  expect(await tradeGoogleToken(confirmed.idToken)).toBe('')
})

test('WeChat confirms who the user is, whose account still needs a phone number', async () => {
  const login = loginWithWechat(() => true)
  await tapButton(/xiaoman/)
  const bindTicket = expect.stringMatching(/./)
  expect(await login).toEqual({ status: 'need-bind-phone', bindTicket })
})

test('a WeChat login that nobody waits for any more ends without a word', async () => {
  let isWanted = true
  const login = loginWithWechat(() => isWanted)
  await expect.element(page.getByRole('button', { name: /kai/ })).toBeVisible()
  isWanted = false
  await tapButton(/kai/)
  expect(await login).toEqual({ status: 'stale' })
})

test('the carrier confirms the number once its user agrees to the terms', async () => {
  const { opened, ended } = await openCarrierPage()
  expect(opened).toHaveBeenCalledWith({ code: 1000 })
  await tapButton('Log in')
  await tapButton('No')
  await vi.waitUntil(() => document.querySelectorAll('[role=dialog]').length === 1)
  expect(ended).not.toHaveBeenCalled()
  await tapButton('Log in')
  await tapButton('Yes')
  await vi.waitUntil(() => ended.mock.calls.length > 0)
  const [{ code, data }] = ended.mock.calls[0] ?? [{ code: 0 }]
  expect(code).toBe(1000)
  expect(await tradeCarrierToken(data?.token ?? '')).not.toBe('')
})

test('the carrier page leads to the other ways to sign in, and can be left', async () => {
  const first = await openCarrierPage()
  await tapButton('Other')
  expect(first.widget).toHaveBeenCalledWith(9001)
  expect(first.ended).not.toHaveBeenCalled()
  await noPageIsOpen()
  const second = await openCarrierPage()
  await tapButton('Close')
  expect(second.ended).toHaveBeenCalledWith({ code: 1011 })
})

test('a carrier page that is closed before it opens stays away', async () => {
  const sdk = new ShanYanSDKModule()
  const opened = vi.fn<(result: CarrierResult) => void>()
  const opening = sdk.quickAuthLoginWithConfigure(carrierPage, opened, () => {})
  sdk.finishAuthActivity()
  await opening
  expect(opened).not.toHaveBeenCalled()
  expect(document.querySelector('[role=dialog]')).toBeNull()
})

test('with another backend, no vendor is available', async () => {
  findVendorsAt(() => '')
  expect(await askGoogle()).toEqual({ status: 'failed' })
  expect(await loginWithWechat(() => true)).toEqual({ status: 'failed', reason: 'unavailable' })
  const { opened } = await openCarrierPage()
  expect(opened).toHaveBeenCalledWith({ code: 1001 })
})

test.each([
  [{ errCode: -2, errMsg: '' }, { status: 'cancelled' }],
  [{ errCode: 7, errMsg: 'User CANCELed' }, { status: 'cancelled' }],
  [{ errCode: 7, errMsg: '用户取消' }, { status: 'cancelled' }],
  [
    { errCode: 1310502, errMsg: '' },
    { status: 'failed', reason: 'not-installed' },
  ],
  [
    { errCode: 1310600, errMsg: '' },
    { status: 'failed', reason: 'unavailable' },
  ],
  [
    { errCode: 7, errMsg: 'odd' },
    { status: 'failed', reason: 'authorization-failed' },
  ],
])('WeChat answers %j', (failure, meaning) => {
  expect(readRefusal(failure)).toEqual(meaning)
})

test('an account with a phone number is signed in', () => {
  const data = { need_bind_phone: false, token: ' a ' }
  expect(readWechatLogin(data)).toEqual({ status: 'success', token: 'a' })
})

test.each([
  { token: 'a' },
  { need_bind_phone: false, token: ' ' },
  { need_bind_phone: true, token: 'a' },
  { need_bind_phone: 'false', token: 'a' },
])('%j is no login', (data) => {
  expect(readWechatLogin(data)).toEqual({ status: 'failed', reason: 'invalid-response' })
})

test.each([
  [{ code: -1, msg: 'The user canceled it' }, 'cancelled'],
  [{ code: -1, msg: 'No credentials available' }, 'no-account'],
  [{ code: -1 }, 'failed'],
  [{ code: 0 }, 'failed'],
])('Google answers %j', (result, status) => {
  expect(readGoogleAnswer(result)).toEqual({ status })
})

test('every attempt with Google has its own nonce in Base64', () => {
  const nonces = [googleNonce(), googleNonce()]
  expect(new Set(nonces).size).toBe(2)
  for (const nonce of nonces) expect(nonce).toMatch(/^([\w+/]{4})+([\w+/]{2}==|[\w+/]{3}=)?$/)
})

test.each([
  ['WECHAT_DISABLED', 'login.wechatError.disabled'],
  ['APPLE_BINDING_CONFLICT', 'login.oauthError.bindConflict'],
  ['toString', 'login.wechatLoginFailed'],
])('the refusal %s is told by %s', (error, key) => {
  expect(oauthErrorTextKey('wechat', mapOAuthErrorCode(error))).toBe(key)
})
