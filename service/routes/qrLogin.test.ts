import { decodeQR } from 'qr/decode.js'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { localQrHosts } from '../../src/config/localQrHosts.ts'
import { startServiceAndPhone, type ServiceAndPhone } from '../testing/phone.ts'
import { phoneAt } from '../testing/phoneAt.ts'

let service: ServiceAndPhone
beforeEach(async () => {
  vi.useFakeTimers({ toFake: ['Date'] })
  service = await startServiceAndPhone()
})
afterEach(async () => {
  vi.useRealTimers()
  await service.stop()
})

/** A browser on the page: it keeps the cookie, and `load` gives what people see. */
function openPage(host = 'mainland/website') {
  let cookie = ''
  return {
    cookie: () => cookie,
    async load(path = 'sign-in') {
      const headers = { cookie, 'Accept-Language': 'en-US', 'User-Agent': 'Chrome/1 (Linux)' }
      const answer = await fetch(`${service.address}/hosts/${host}/${path}`, { headers })
      cookie = answer.headers.get('set-cookie')?.split(';')[0] ?? cookie
      return answer.text()
    },
  }
}

/** Reads the code in a page as a camera does, from its dots. */
function scan(page: string) {
  const size = Number(/viewBox="0 0 (\d+)/.exec(page)?.[1])
  const scale = 4
  const width = size * scale
  const data = new Uint8Array(width * width * 4).fill(255)
  const [, path = ''] = /<path d="([^"]+)"/.exec(page) ?? []
  let [x, y] = [0, 0]
  for (const [, kind, first, second] of path.matchAll(/([Mm])(-?[\d.]+)[ ,]?(-?[\d.]+)/g)) {
    x = kind === 'M' ? Number(first) : x + Number(first)
    y = kind === 'M' ? Number(second) : y + Number(second)
    for (let row = y * scale; row < (y + 1) * scale; row++) {
      for (let column = x * scale; column < (x + 1) * scale; column++) {
        data.fill(0, (row * width + column) * 4, (row * width + column) * 4 + 3)
      }
    }
  }
  return decodeQR({ width, height: width, data })
}

function ticketIn(page: string) {
  return Object.fromEntries(new URLSearchParams(new URL(scan(page)).hash.slice(1)))
}

async function signIn(number: string) {
  const phone = phoneAt(service.address, () => service.printed.join('\n'))
  await phone.signIn(number)
  return (path: string, data: object) => phone.call('POST', `api/auth/qr/${path}`, data)
}

test('whoever reads the code on the page and confirms signs it in, and nobody else', async () => {
  const page = openPage()
  const shown = await page.load()
  expect(scan(shown)).toMatch(
    new RegExp(
      `^https://${localQrHosts.mainland.website}/links/qr-login#region=cn&environment=prod&scan_ticket=[\\w-]{43}$`,
    ),
  )
  const ticket = ticketIn(shown)
  expect(ticketIn(await page.load())).toEqual(ticket)

  const owner = await signIn('13800000001')
  const other = await signIn('13800000002')
  expect(await owner('confirm', { ...ticket, action: 'confirm' })).toMatchObject({ code: 409 })
  const scanned = await owner('scan', ticket)
  expect(scanned).toMatchObject({
    data: {
      status: 'scanned',
      device: {
        platform: 'web',
        device_brand: 'Chrome',
        device_model: 'Linux',
        ip: expect.stringMatching(/./),
        created_at: Math.floor(Date.now() / 1000),
        verification_code: expect.stringMatching(/^\d{6}$/),
      },
    },
  })
  expect(await owner('scan', ticket)).toEqual(scanned)
  expect(await other('scan', ticket)).toMatchObject({
    code: 409,
    data: { error: 'QR_STATE_CONFLICT' },
  })
  expect(await other('confirm', { ...ticket, action: 'confirm' })).toMatchObject({ code: 409 })
  expect(await page.load()).toContain('Confirm the sign-in on your phone.')

  const confirm = () => owner('confirm', { ...ticket, action: 'confirm' })
  expect(await confirm()).toMatchObject({ data: { status: 'confirmed' } })
  expect(await confirm()).toMatchObject({ data: { status: 'confirmed' } })
  expect(await owner('confirm', { ...ticket, action: 'cancel' })).toMatchObject({ code: 409 })

  // What the code holds is no secret: it opens nothing.
  const thief = openPage()
  await thief.load()
  expect(await thief.load()).not.toContain('138****0001')
  expect(page.cookie()).not.toContain(ticket.scan_ticket)
  expect(await page.load()).toContain('138****0001')
  expect(await page.load()).toContain('138****0001')
  await page.load('sign-in/end')
  expect(ticketIn(await page.load())).not.toEqual(ticket)
})

test('a code ends after two minutes or when it is turned down, and the page then waits for its user', async () => {
  const page = openPage()
  const owner = await signIn('13800000001')
  const errorOf = async (answer: ReturnType<typeof owner>) => (await answer).data.error
  const first = ticketIn(await page.load())
  vi.setSystemTime(Date.now() + 2 * 60 * 1000)
  expect(await errorOf(owner('scan', first))).toBe('QR_EXPIRED')
  const expired = await page.load()
  expect(expired).toContain('This code has expired')
  expect(expired).not.toContain('http-equiv="refresh"')

  const second = ticketIn(await page.load())
  await owner('scan', second)
  expect(await owner('confirm', { ...second, action: 'cancel' })).toMatchObject({
    data: { status: 'cancelled' },
  })
  expect(await errorOf(owner('scan', second))).toBe('QR_STATE_CONFLICT')
  expect(await page.load()).toContain('Sign-in cancelled')
  expect(ticketIn(await page.load())).not.toEqual(second)
})

test('a code is good for the region and the environment of its page only', async () => {
  const owner = await signIn('13800000001')
  const ticket = ticketIn(await openPage('mainland/test-website').load())
  expect(ticket).toMatchObject({ region: 'cn', environment: 'test' })
  for (const change of [{ region: 'hk' }, { environment: 'prod' }]) {
    expect(await owner('scan', { ...ticket, ...change })).toMatchObject({
      code: 400,
      data: { error: 'QR_DEPLOYMENT_MISMATCH' },
    })
  }
  expect(await owner('scan', ticket)).toMatchObject({ code: 200 })
  expect(ticketIn(await openPage('international/website').load())).toMatchObject({ region: 'hk' })
})
