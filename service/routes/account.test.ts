import { once } from 'node:events'
import { request } from 'node:http'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { startServiceAndPhone, type ServiceAndPhone } from '../testing/phone.ts'

let service: ServiceAndPhone
beforeEach(async () => {
  vi.useFakeTimers({ toFake: ['Date'] })
  service = await startServiceAndPhone()
})
afterEach(async () => {
  vi.useRealTimers()
  await service.stop()
})

test('a request that arrives slowly undoes nothing that happened meanwhile', async () => {
  const { phone } = service
  const headers = {
    Authorization: `Bearer ${await phone.signIn()}`,
    'Content-Type': 'application/json',
    Expect: '100-continue',
  }
  const sending = request(`${phone.hosts}/api/api/user/client-id`, { method: 'PUT', headers })
  const answered = once(sending, 'response')
  sending.write('{"client_id":')
  await once(sending, 'continue')

  vi.setSystemTime(Date.now() + 3_600_000)
  await phone.signIn()
  const { data: account } = await phone.call('GET', 'api/userinfo')
  sending.end('"phone_1"}')
  const [answer] = await answered
  expect(answer.resume().statusCode).toBe(200)
  expect(await phone.call('GET', 'api/userinfo')).toMatchObject({ data: account })
})
