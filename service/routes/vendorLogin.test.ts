/*
 * Tests signing in through the carrier, Google and WeChat, over HTTP and with a fresh service for
 * every test. The codes come from the vendors' own host, as they would from an SDK on the phone,
 * and are then traded at the login endpoints. The WeChat tests go on to the binding of a phone
 * number, where a ticket from the login stands for the WeChat account.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { startServiceAndPhone, type ServiceAndPhone } from '../testing/phone.ts'

let service: ServiceAndPhone
beforeEach(async () => void (service = await startServiceAndPhone()))
afterEach(() => service.stop())

/**
 * Checks first that the vendor lists the account, then asks for a code for it.
 */
async function codeOf(vendor: string, id: string) {
  const address = `${service.phone.hosts}/vendors/${vendor}`
  expect(await (await fetch(`${address}/accounts`)).json()).toEqual({
    accounts: expect.arrayContaining([
      { id, name: expect.any(String), detail: expect.any(String) },
    ]),
  })
  const answer = await fetch(`${address}/codes`, { method: 'POST', body: JSON.stringify({ id }) })
  return String(((await answer.json()) as { code: unknown }).code)
}

const call = (path: string, data: object) => service.phone.call('POST', `api/auth/${path}`, data)

/**
 * WeChat's login needs two things: the code from the vendor and a login ticket from the service,
 * which is fetched anew here.
 */
async function loginWithWechat() {
  const code = await codeOf('wechat', 'xiaoman')
  const { data } = await service.phone.call(
    'GET',
    'api/auth/oauth/login?provider=wechat&scene=app&platform=android',
  )
  return call('wechat/app/login', { code, login_ticket: data.login_ticket })
}

test.each([
  ['carrier', '13800000010', 'phone/one-click', 'token', { phone: '13800000010' }],
  ['google', 'zoe@example.com', 'google/token/v2', 'id_token', { email: 'zoe@example.com' }],
])('a code of the %s signs in once, and nowhere else', async (vendor, id, path, field, account) => {
  const code = await codeOf(vendor, id)
  expect(await call('wechat/app/login', { code })).toMatchObject({ code: 400 })
  // The code still works after the refusal at the WeChat endpoint. Its second use fails because
  // the first one took the ticket.
  const { data } = await call(path, { [field]: code })
  expect(await call(path, { [field]: code })).toMatchObject({ code: 400 })
  service.phone.use(String(data.token))
  expect(await service.phone.call('GET', 'api/userinfo')).toMatchObject({ data: account })
})

test('vendors vouch for nobody but their sample accounts', async () => {
  // The number now has signed in to the service, yet the carrier answers 404, as it looks only at
  // its own list.
  await service.phone.signIn('13812345678')
  const answer = await fetch(`${service.phone.hosts}/vendors/carrier/codes`, {
    method: 'POST',
    body: JSON.stringify({ id: '13812345678' }),
  })
  expect(answer.status).toBe(404)
})

test('a WeChat account names a free phone number once, and signs in by itself from then on', async () => {
  await service.phone.signIn('13812345678')
  const { data } = await loginWithWechat()
  expect(data).toMatchObject({ need_bind_phone: true, bind_ticket: expect.any(String) })

  // Uses the ticket of the login above unless told otherwise. If no code was sent to the number,
  // "000000" fills the field.
  const bind = async (phone: string, bind_ticket = data.bind_ticket) => {
    await call('phone/send', { phone, area_code: '86' })
    const code = service.phone.codeOf(phone) || '000000'
    return call('wechat/phone/bind', { bind_ticket, area_code: '86', phone, code })
  }
  const errorOf = async (answer: ReturnType<typeof bind>) => (await answer).data.error
  expect(await errorOf(bind('12345'))).toBe('WECHAT_PHONE_INVALID')
  expect(await errorOf(bind('13800001111', 'other'))).toBe('WECHAT_PHONE_TICKET_INVALID')
  // No code was requested for this number, so "1" can't be the right one.
  const wrong = { bind_ticket: data.bind_ticket, area_code: '86', phone: '13800002222', code: '1' }
  expect(await errorOf(call('wechat/phone/bind', wrong))).toBe('WECHAT_PHONE_CODE_INVALID')

  // The refusals before left the ticket usable, so it still binds this number. The success uses it
  // up, and the next attempt fails on the ticket.
  const { data: bound } = await bind('13800003333')
  expect(bound).toEqual({ token: expect.any(String) })
  expect(await errorOf(bind('13800004444'))).toBe('WECHAT_PHONE_TICKET_INVALID')

  const { data: again } = await loginWithWechat()
  expect(again).toEqual({ need_bind_phone: false, token: expect.any(String) })
  service.phone.use(String(again.token))
  expect(await service.phone.call('GET', 'api/userinfo')).toMatchObject({
    data: { phone: '13800003333' },
  })
})

test('a phone number that belongs to somebody stays theirs', async () => {
  // Only Date is faked. Timers stay real, so that requests over the network go on as usual.
  vi.useFakeTimers({ toFake: ['Date'] })
  const phone = '13800005555'
  await service.phone.signIn(phone)
  vi.setSystemTime(Date.now() + 60_000)
  const { data } = await loginWithWechat()
  await call('phone/send', { phone, area_code: '86' })
  const code = service.phone.codeOf(phone)
  const binding = { bind_ticket: data.bind_ticket, area_code: '86', phone, code }
  // Ticket, number and code are all good here, so the refusal comes from the last check: whether
  // an account has the number already.
  expect(await call('wechat/phone/bind', binding)).toMatchObject({
    data: { error: 'WECHAT_BINDING_CONFLICT' },
  })
  vi.useRealTimers()
})
