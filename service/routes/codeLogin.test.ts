/*
 * Checks signing in with a code sent to a phone number or an e-mail address: how long a code
 * lives, how often it may be tried and when another can be sent. Each test starts a new service
 * and reads the code through the simulated phone. A faked Date stands in for the waiting.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { startServiceAndPhone, type ServiceAndPhone } from '../testing/phone.ts'

const phone = '13812345678'
const minute = 60_000

let service: ServiceAndPhone
beforeEach(async () => {
  // Only Date is replaced, so requests to the service still run on real timers.
  vi.useFakeTimers({ toFake: ['Date'] })
  service = await startServiceAndPhone()
})
afterEach(async () => {
  vi.useRealTimers()
  await service.stop()
})

const send = (data: object) => service.phone.call('POST', 'api/auth/phone/send', data)
const login = (code: string) => service.phone.call('POST', 'api/auth/phone/login', { phone, code })
/**
 * One more than the right code is sure to be wrong. The remainder keeps it at six digits: 999999
 * becomes 0 and is padded to '000000'.
 */
const wrongCode = () =>
  String((Number(service.phone.codeOf(phone)) + 1) % 1_000_000).padStart(6, '0')

test('a code from the terminal signs in once, and the same person gets the same account', async () => {
  expect(await send({ phone, area_code: '86' })).toMatchObject({
    code: 200,
    data: { expires_in: 300, retry_after: 60 },
  })
  const code = service.phone.codeOf(phone)
  const { data } = await login(code)
  // The first login used the code up, so the same digits are refused the second time.
  expect(await login(code)).toMatchObject({ code: 400 })

  service.phone.use(String(data.token))
  const first = await service.phone.call('GET', 'api/userinfo')
  expect(first).toMatchObject({ code: 200, data: { phone, nickname: '138****5678' } })
  await service.phone.signIn(phone)
  const second = await service.phone.call('GET', 'api/userinfo')
  expect(second.data.user_id).toBe(first.data.user_id)
})

test('an e-mail address is the same in any letter case', async () => {
  // The address is sent with capitals and verified without them. The code is found because both
  // routes lower the case first.
  await service.phone.call('POST', 'api/auth/email/send', { email: 'Ann@Example.com' })
  const { data } = await service.phone.call('POST', 'api/auth/email/verify', {
    email: 'ann@example.com',
    code: service.phone.codeOf('ann@example.com'),
  })
  service.phone.use(String(data.token))
  expect(await service.phone.call('GET', 'api/userinfo')).toMatchObject({
    data: { email: 'ann@example.com', nickname: 'ann' },
  })
})

test('another code has to wait, and says how long', async () => {
  await send({ phone, area_code: '86' })
  vi.setSystemTime(Date.now() + minute / 2)
  const refusal = await send({ phone, area_code: '86' })
  expect(refusal.code).toBe(429)
  // Half of the 60 seconds has passed, so about 30 are left; the range leaves a little room below.
  expect(refusal.data.retry_after).toBeGreaterThan(25)
  expect(refusal.data.retry_after).toBeLessThanOrEqual(30)
  // Now exactly 60 seconds have passed since the first code, and that is enough.
  vi.setSystemTime(Date.now() + minute / 2)
  expect(await send({ phone, area_code: '86' })).toMatchObject({ code: 200 })
})

test('nobody has to wait longer because the clock was set back', async () => {
  await send({ phone, area_code: '86' })
  // The last code now seems to come from an hour ahead. Counting from it would mean a wait of 61
  // minutes.
  vi.setSystemTime(Date.now() - 60 * minute)
  expect(await send({ phone, area_code: '86' })).toMatchObject({ code: 200 })
})

test('an e-mail address is no phone number, and the other way round', async () => {
  await send({ phone, area_code: '86' })
  const code = service.phone.codeOf(phone)
  const answer = await service.phone.call('POST', 'api/auth/email/verify', { email: phone, code })
  expect(answer).toMatchObject({ code: 400, message: 'Enter a valid email address' })
  // The code still works, so the attempt through the e-mail route did not use it up.
  expect(await login(code)).toMatchObject({ code: 200 })
})

test('a code is refused when it is late, and after five wrong ones', async () => {
  await send({ phone, area_code: '86' })
  // Five minutes are the 300 seconds of expires_in, and a code is already late at that very
  // moment.
  vi.setSystemTime(Date.now() + 5 * minute)
  expect(await login(service.phone.codeOf(phone))).toMatchObject({ code: 400 })

  await send({ phone, area_code: '86' })
  for (let times = 0; times < 5; times++) expect((await login(wrongCode())).code).toBe(400)
  // Even the right code is refused after five wrong ones, now with 429 instead of 400.
  expect(await login(service.phone.codeOf(phone))).toMatchObject({ code: 429, data: null })
})

// The cases are a number starting with 128, one of ten digits, one sent as a JSON number, an
// address without a dot in its domain, and a missing address.
test.each([
  ['phone/send', { phone: '12812345678', area_code: '86' }],
  ['phone/send', { phone: '1381234567', area_code: '86' }],
  ['phone/send', { phone: 13812345678, area_code: '86' }],
  ['email/send', { email: 'ann@example' }],
  ['email/send', {}],
])('%s refuses %o', async (path, data) => {
  expect(await service.phone.call('POST', `api/auth/${path}`, data)).toMatchObject({ code: 400 })
  // A refused request must not print a code either.
  expect(service.printed).toEqual([])
})
