/*
 * Drives the account endpoints through a simulated phone that talks HTTP to a service started for
 * each test. Signing in gives the phone a token, and its later calls go out under the newest one
 * unless a test switches back to an older token. Only Date is faked, so days pass at once while
 * sockets and timers run normally, and the clock stands still between jumps. The tests read the
 * account back through userinfo, so what they check is what the app would see.
 */
import { once } from 'node:events'
import { request } from 'node:http'
import { expect, onTestFinished, test, vi } from 'vitest'
import { startServiceAndPhone } from '../testing/phone.ts'

const day = 24 * 60 * 60 * 1000

/**
 * Fakes the clock before the service starts, so that what it stores from the beginning carries
 * test time. The cleanup runs when the calling test ends, also after a failed expectation, and
 * gives back the real clock before the service stops.
 */
async function startWithClock() {
  vi.useFakeTimers({ toFake: ['Date'] })
  const service = await startServiceAndPhone()
  onTestFinished(async () => {
    vi.useRealTimers()
    await service.stop()
  })
  return service
}

// The update must be applied to the account as it is once the body is complete. A handler that
// wrote back a copy read when the headers came in would restore the values from before the second
// sign-in, and the last comparison would fail.
test('a request that arrives slowly undoes nothing that happened meanwhile', async () => {
  const { phone } = await startWithClock()
  const headers = {
    Authorization: `Bearer ${await phone.signIn()}`,
    'Content-Type': 'application/json',
    Expect: '100-continue',
  }
  const sending = request(`${phone.hosts}/api/api/user/client-id`, { method: 'PUT', headers })
  // Listens for the response before anything is sent, so that it cannot be missed.
  const answered = once(sending, 'response')
  sending.write('{"client_id":')
  // The server has taken the headers by now and waits for the rest of the JSON, which stays open
  // until the second sign-in is done.
  await once(sending, 'continue')

  vi.setSystemTime(Date.now() + 3_600_000)
  await phone.signIn()
  const { data: account } = await phone.call('GET', 'api/userinfo')
  sending.end('"phone_1"}')
  const [answer] = await answered
  expect(answer.resume().statusCode).toBe(200)
  expect(await phone.call('GET', 'api/userinfo')).toMatchObject({ data: account })
})

// Signing in on day 14 after the request saves the account: 20 days later, 34 after the request,
// the id is still the same. After the second request nobody signs in until exactly 15 days have
// passed, and that sign-in gets a new account.
test('a deleted account signs its owner out everywhere, and waits fifteen days for them', async () => {
  const { phone } = await startWithClock()
  const idOfOwner = async () => (await phone.call('GET', 'api/userinfo')).data.user_id
  const otherPhone = await phone.signIn()
  const id = await idOfOwner()
  vi.setSystemTime(Date.now() + day)
  await phone.signIn()
  expect(await phone.call('POST', 'api/user/delete-request')).toMatchObject({ code: 200 })
  expect(await phone.call('GET', 'api/userinfo')).toMatchObject({ code: 401 })
  // Goes back to the token of the first sign-in, to show that it ended along with the one that
  // sent the request.
  phone.use(otherPhone)
  expect(await phone.call('GET', 'api/userinfo')).toMatchObject({ code: 401 })

  vi.setSystemTime(Date.now() + 14 * day)
  await phone.signIn()
  expect(await idOfOwner()).toBe(id)
  vi.setSystemTime(Date.now() + 20 * day)
  expect(await idOfOwner()).toBe(id)

  await phone.call('POST', 'api/user/delete-request')
  vi.setSystemTime(Date.now() + 15 * day)
  await phone.signIn()
  expect(await idOfOwner()).not.toBe(id)
})

test('people change their name, and their picture to one that they uploaded', async () => {
  const { phone } = await startWithClock()
  const change = (data: object) => phone.call('PUT', 'api/user/info', data)
  const key = 'app/setting/setting_1_a.jpg'
  await phone.signIn('13812345670')
  // The picture has to be in the storage under this key before the account can refer to it.
  await phone.post(await phone.signedForm(key), new Blob(['picture']))
  expect(await change({ avatar: key })).toMatchObject({ code: 200 })
  // Twenty characters are just within the limit; below, 21 are refused, and so is a space, which
  // is empty once trimmed.
  expect(await change({ nickname: '林'.repeat(20) })).toMatchObject({ code: 200 })
  const { data } = await phone.call('GET', 'api/userinfo')
  expect(data.nickname).toBe('林'.repeat(20))
  expect(await (await fetch(String(data.avatar))).text()).toBe('picture')

  // From here on another person is signed in, for whom the same key is refused.
  await phone.signIn()
  expect(await change({ avatar: key })).toMatchObject({ code: 400 })
  expect(await change({ nickname: '林'.repeat(21) })).toMatchObject({ code: 400 })
  expect(await change({ nickname: ' ' })).toMatchObject({ code: 400 })
})

test('the questionnaire offers its answers in the language of the app, until one is sent', async () => {
  const { phone } = await startWithClock()
  await phone.signIn()
  const hasProfile = async () => (await phone.call('GET', 'api/userinfo')).data.has_profile
  expect(await hasProfile()).toBe(false)
  const options = await phone.call('GET', 'api/profile/options')
  expect(options.data.industry).toContainEqual(
    expect.objectContaining({ id: 2, name: 'Education' }),
  )

  // Zeros are accepted as answers, but a job_id of 500 is not, and the refused attempt must leave
  // has_profile false.
  const answers = { gender_id: 0, age_range_id: 0, industry_id: 0, job_id: 0, source_id: 9999 }
  const submit = (data: object) => phone.call('POST', 'api/profile/submit', data)
  expect(await submit({ ...answers, job_id: 500 })).toMatchObject({ code: 400 })
  expect(await hasProfile()).toBe(false)
  expect(await submit({ ...answers, source_other: 'A book' })).toMatchObject({ code: 200 })
  expect(await hasProfile()).toBe(true)
})

test('recording settings and muted notifications are kept for each account', async () => {
  const { phone } = await startWithClock()
  await phone.signIn()
  // The unknown field shows that the settings come back as they were sent.
  const data = { default_language: 'ja', unknown: [1] }
  expect(await phone.call('GET', 'api/user/account-config')).toMatchObject({ data: null })
  expect(await phone.call('PUT', 'api/user/account-config', { data })).toMatchObject({ data })

  const muted = { event_key: 'audio.file.shared', channel: 'push', enabled: false }
  await phone.call('PUT', 'api/notification/settings', muted)
  const settings = await phone.call('GET', 'api/notification/settings')
  expect(settings.data).toContainEqual(expect.objectContaining(muted))
  // Nothing was switched on here, so the list also holds settings that nobody has touched.
  expect(settings.data).toContainEqual(expect.objectContaining({ enabled: true }))
  expect(await phone.call('GET', 'api/user/account-config')).toMatchObject({ data })

  await phone.signIn('13812345670')
  expect(await phone.call('GET', 'api/user/account-config')).toMatchObject({ data: null })
})
