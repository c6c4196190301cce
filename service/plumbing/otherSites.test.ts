import { once } from 'node:events'
import { request } from 'node:http'
import { expect, test } from 'vitest'
import { startServiceAndPhone } from '../testing/phone.ts'

test('only pages of this service can send it requests', async () => {
  const { address, stop } = await startServiceAndPhone()
  const { host } = new URL(address)
  const statusFor = async (headers: Record<string, string>) => {
    const path = `${address}/hosts/mainland/push/tags`
    const [answer] = await once(request(path, { headers }).end(), 'response')
    return answer.resume().statusCode
  }
  expect(await statusFor({})).toBe(200)
  expect(await statusFor({ origin: address })).toBe(200)
  // In this order: another site, an uploaded page, another program of this machine, and a site that
  // gave its own name this machine's address.
  expect(await statusFor({ origin: 'https://example.com' })).toBe(403)
  expect(await statusFor({ origin: 'null' })).toBe(403)
  expect(await statusFor({ origin: 'http://localhost:1' })).toBe(403)
  expect(await statusFor({ host: host.replace('localhost', 'localhost.example.com') })).toBe(403)
  await stop()
})
