import { once } from 'node:events'
import { request } from 'node:http'
import { expect, onTestFinished, test, vi } from 'vitest'
import { startServiceAndPhone } from '../testing/phone.ts'

test('a request that arrives slowly undoes nothing that happened meanwhile', async () => {
  vi.useFakeTimers({ toFake: ['Date'] })
  const { phone, stop } = await startServiceAndPhone()
  onTestFinished(async () => {
    vi.useRealTimers()
    await stop()
  })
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
