/*
 * Checks when tracked events leave, in which batches, and what happens to them while they can't.
 * Timers and clocks are faked, so pauses of minutes pass at once and can be measured to the
 * millisecond. Requests are answered by a stub, except in two tests that let the real `request`
 * run. The queue of events lives in the tracking module and outlasts a test, so each test has to
 * leave it empty.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { request, type HttpRequest, type HttpResult } from '@/platform/http/request'
import { isConnected } from '@/platform/network'
import { removeStorage, writeStorage } from '@/platform/storage'
import { userInfo } from '@/store/userInfo'
import { addressAnswering } from '@/testing/oddAnswers'
import { track, trackClick, trackPageView } from './tracking'
import { trackingTopic } from './trackingSettings'

// `spy` keeps the real functions and only records their calls, until a test gives one another
// answer.
vi.mock('@/platform/http/request', { spy: true })
vi.mock('@/platform/network', { spy: true })
vi.mock('./trackingSettings', { spy: true })

const taken: HttpResult = { answered: true, statusCode: 200, header: () => '', data: '' }
const refused: HttpResult = { ...taken, statusCode: 500 }

beforeEach(() => {
  // Only these are faked. Other ways to wait stay real, so that a real request can still finish.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout', 'Date', 'performance'] })
  vi.mocked(isConnected).mockReturnValue(true)
  // Also forgets the calls of the test before, which `sentLogs` would count.
  vi.mocked(request).mockReset().mockResolvedValue(taken)
})

afterEach(async () => {
  vi.mocked(isConnected).mockReturnValue(true)
  vi.mocked(request).mockResolvedValue(taken)
  // Sends what is still queued, so that the next test starts with nothing waiting. 70 s outlasts
  // the longest pause between attempts, 60 s. It has to come before the real timers return, as
  // they would never fire the faked ones.
  await vi.advanceTimersByTimeAsync(70_000)
  vi.useRealTimers()
})

/** The logs of each request so far. */
function sentLogs(): Record<string, string>[][] {
  return vi.mocked(request).mock.calls.map(([{ data }]) => JSON.parse(String(data)).Logs)
}

function sentNames() {
  return sentLogs().map((logs) => logs.map(({ eventName }) => eventName))
}

/**
 * Names the events by number, so that a test can tell which were sent and in which order.
 */
function clickTimes(count: number, first = 0) {
  for (let at = first; at < first + count; at++) trackClick(String(at))
}

/**
 * From `from` up to but without `to`, as the names that `clickTimes` gives.
 */
function numbers(from: number, to: number) {
  return Array.from({ length: to - from }, (_, at) => String(from + at))
}

test('the local service takes twenty events as soon as they are there', async () => {
  // Drops the stubbed answer, so that the real `request` runs.
  vi.mocked(request).mockReset()
  Object.assign(userInfo, { user_id: 'u1', created_at: '2026-01-02 03:04:05' })
  trackPageView('录音页面', { page_model: 10000004, tags: ['会议', null], none: undefined })
  track({ eventType: 'user_action', eventName: 'ask', properties: { locale: 'ja-JP' } })
  // One page view, one action and 18 clicks make twenty.
  clickTimes(18)

  // No timer has moved: the twentieth event must have started the request within its own call.
  expect(await vi.mocked(request).mock.results[0]?.value).toMatchObject({ statusCode: 200 })
  const [logs = []] = sentLogs()
  expect(logs).toHaveLength(20)
  // Values arrive as strings: a number is written out, a list becomes JSON, and what is undefined
  // is left out. An event's own `locale` wins over the common one, as the second log shows.
  expect(logs[0]).toMatchObject({
    Time: String(Math.floor(Date.now() / 1000)),
    eventType: 'page_view',
    eventName: '录音页面',
    page_model: '10000004',
    tags: '["会议",null]',
    userId: 'u1',
    register_at: '2026-01-02 03:04:05',
    locale: 'en-US',
    appName: 'Voxiny',
  })
  expect(logs[0]).not.toHaveProperty('none')
  expect(logs[1]).toMatchObject({ eventType: 'user_action', locale: 'ja-JP' })
})

test('logs that were taken are not sent again because the answer does not end', async () => {
  vi.mocked(request).mockReset()
  // Whatever is appended to this endpoint ends up in its `path` parameter.
  const endpoint = `${addressAnswering({ end: 'never' })}&path=`
  vi.mocked(trackingTopic).mockReturnValueOnce({ endpoint, projectId: 'p', topicId: 't' })
  clickTimes(20)
  expect(await vi.mocked(request).mock.results[0]?.value).toMatchObject({ statusCode: 200 })
  // Long enough for a second attempt to show, if there were one.
  await vi.advanceTimersByTimeAsync(70_000)
  expect(request).toHaveBeenCalledOnce()
})

test('a single event leaves a moment later, and one that is no JSON harms nobody', async () => {
  const loop: Record<string, unknown> = {}
  // An object that contains itself makes `JSON.stringify` throw. Only its own event is lost; the
  // next one still leaves, 1300 ms later.
  loop.self = loop
  trackClick('broken', loop)
  trackClick('whole')
  await vi.advanceTimersByTimeAsync(1299)
  expect(request).not.toHaveBeenCalled()
  await vi.advanceTimersByTimeAsync(1)
  expect(sentNames()).toEqual([['whole']])
})

test('while the log service fails, sending pauses for longer and longer and loses nothing', async () => {
  const start = Date.now()
  const attempts: number[] = []
  vi.mocked(request).mockImplementation(async () => {
    attempts.push(Date.now() - start)
    return refused
  })
  clickTimes(25)
  await vi.advanceTimersByTimeAsync(195_000)
  // The pauses are 5, 10, 20 and 40 s, then 60 s each time: they double up to that limit.
  expect(attempts).toEqual([0, 5000, 15_000, 35_000, 75_000, 135_000, 195_000])

  // The reset also clears the calls so far, so the names below are only those sent from here on.
  vi.mocked(request).mockReset().mockResolvedValueOnce(taken).mockResolvedValue(refused)
  // After 60 s the first twenty are taken. The other five follow 1300 ms later and are refused,
  // then go again after 5 s: a success has set the pause back to its shortest.
  await vi.advanceTimersByTimeAsync(60_000 + 1300 + 5000)
  const [first, second] = [numbers(0, 20), numbers(20, 25)]
  expect(sentNames()).toEqual([first, second, second])
})

test('offline, nothing is sent, and the newest hundred events wait', async () => {
  vi.mocked(isConnected).mockReturnValue(false)
  clickTimes(130)
  await vi.advanceTimersByTimeAsync(4999)
  vi.mocked(isConnected).mockReturnValue(true)
  expect(request).not.toHaveBeenCalled()
  await vi.advanceTimersByTimeAsync(10_000)
  // Of 130 events the oldest thirty, 0 to 29, gave way. The requests are flattened, as only order
  // and completeness count here.
  expect(sentNames().flat()).toEqual(numbers(30, 130))
})

test('events wait until it is known where they go', async () => {
  // Only the first lookup finds no topic. The one 5 s later gets the real answer, and the events
  // have been kept until then.
  vi.mocked(trackingTopic).mockReturnValueOnce(undefined)
  clickTimes(20)
  await vi.advanceTimersByTimeAsync(4999)
  expect(request).not.toHaveBeenCalled()
  await vi.advanceTimersByTimeAsync(1)
  expect(sentNames()).toEqual([numbers(0, 20)])
})

test('a page that is shown again within a moment counts once', async () => {
  trackPageView('page', { page_model: 1 })
  await vi.advanceTimersByTimeAsync(1000)
  trackPageView('page', { page_model: 1 })
  // The phone finds out that its clock was ahead.
  vi.setSystemTime(Date.now() - 3_600_000)
  await vi.advanceTimersByTimeAsync(1000)
  trackPageView('page', { page_model: 1 })
  trackPageView('page', { page_model: 2 })
  await vi.advanceTimersByTimeAsync(2000)
  // The view after 1 s is dropped and the one after 2 s counts, although the clock was set back an
  // hour in between: the gap can't be taken from `Date`. Another `page_model` makes another page,
  // which counts at once.
  expect(sentLogs().flat()).toHaveLength(3)
})

test('events go to the region that is current when they leave', async () => {
  // Cuts off everything up to `/hosts`, which leaves the region and the path of the log service.
  const pathOf = ({ url }: HttpRequest) => new URL(url).pathname.replace(/.*\/hosts/, '')
  writeStorage('login_region_switch_unlocked', true)
  writeStorage('login_region', 'international')
  trackClick('any')
  // The click is already waiting when the region changes, and still goes to the new one.
  writeStorage('login_region', 'mainland')
  await vi.advanceTimersByTimeAsync(1300)
  expect(vi.mocked(request).mock.calls.map(([call]) => pathOf(call))).toEqual([
    '/mainland/logs/WebTracks',
  ])
  removeStorage('login_region_switch_unlocked')
})
