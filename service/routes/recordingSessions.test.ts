import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { startServiceAndPhone, type ServiceAndPhone } from '../testing/phone.ts'

let service: ServiceAndPhone
let path = ''

beforeEach(async () => {
  vi.useFakeTimers({ toFake: ['Date'] })
  service = await startServiceAndPhone()
  await service.phone.signIn()
  path = 'api/recording-sessions'
})
afterEach(async () => {
  vi.useRealTimers()
  await service.stop()
})

async function enterNewTeam() {
  const { phone } = service
  const { data } = await phone.call('POST', 'api/teams', { name: 'Market' })
  const { public_id } = data.team as { public_id: string }
  phone.use(String((await phone.call('POST', `api/teams/${public_id}/switch`)).data.team_token))
  path = 'api/team/recording-sessions'
}

/** Starts a recording on a device: its id, or why there is none. */
async function start(uvid: string, key = String(Math.random())) {
  const headers = { uvid, 'Idempotency-Key': `recording-${key}` }
  const { data } = await service.phone.call('POST', path, undefined, headers)
  return String(data.session_id ?? data.error_code)
}

async function renew(session: string) {
  const { code, data } = await service.phone.call('PUT', `${path}/${session}/heartbeat`)
  return data.error_code ?? code
}

const stop = (session: string) => service.phone.call('POST', `${path}/${session}/stop`)
const pass = (seconds: number) => vi.setSystemTime(Date.now() + seconds * 1000)

test('in a team, an account records on one device, until that one stops or is silent for a minute', async () => {
  await enterNewTeam()
  const first = await start('phone')
  pass(50)
  expect(await renew(first)).toBe(200)
  pass(50)
  expect(await start('tablet')).toBe('TEAM_RECORDING_ALREADY_ACTIVE')
  pass(20)
  // Nobody else has started since: the recording goes on as if it had never been silent.
  expect(await renew(first)).toBe(200)
  expect(await start('tablet')).toBe('TEAM_RECORDING_ALREADY_ACTIVE')

  pass(60)
  const second = await start('tablet')
  expect(await renew(first)).toBe('TEAM_RECORDING_SESSION_REPLACED')
  expect(await renew(second)).toBe(200)
  await stop(second)
  expect(await renew(second)).toBe('TEAM_RECORDING_SESSION_NOT_FOUND')
  expect(await start('phone')).toMatch(/^rec_/)
})

test('a device that starts anew replaces its own recording at once; a repeated request does not', async () => {
  await enterNewTeam()
  const first = await start('phone', '1')
  expect(await start('phone', '1')).toBe(first)
  const second = await start('phone', '2')
  expect(second).not.toBe(first)
  expect(await renew(first)).toBe('TEAM_RECORDING_SESSION_REPLACED')
})

test('a frozen team starts no recording, but those that run go on', async () => {
  const order = (trouble: string) =>
    fetch(`${service.phone.hosts}/asr/trouble`, { method: 'POST', body: trouble })
  await enterNewTeam()
  const running = await start('phone')
  await order('freeze')
  expect(await start('phone')).toBe('TEAM_RECORDING_FROZEN')
  expect(await renew(running)).toBe(200)
  await order('none')
  expect(await start('phone')).toMatch(/^rec_/)
})

test('in the personal space, every device may record', async () => {
  const [first, second] = [await start('phone'), await start('tablet')]
  expect([await renew(first), await renew(second)]).toEqual([200, 200])
  expect(await renew('rec_none')).toBe('RECORDING_SESSION_NOT_FOUND')
  await service.phone.signIn('13900000000')
  expect(await renew(first)).toBe('RECORDING_SESSION_NOT_FOUND')
})

test('a recording is accepted long after its session was replaced, but not with a session of others', async () => {
  await enterNewTeam()
  const replaced = await start('phone')
  await start('phone')
  pass(20 * 24 * 60 * 60)
  const upload = async (session: string) => {
    const { phone } = service
    const key = `app/original/${session}.amr`
    await phone.post(await phone.signedForm(key), new Blob(['#!AMR and more']))
    return phone.call('POST', 'api/upload-v2', { oss_key: key, recording_session_id: session })
  }
  expect(await upload(replaced)).toMatchObject({ code: 200 })
  expect(await upload('rec_none')).toMatchObject({
    code: 404,
    data: { error_code: 'RECORDING_SESSION_NOT_FOUND' },
  })
})
