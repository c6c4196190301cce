/*
 * Checks when a restored profile may lead to the questionnaire, and how long a missing one is
 * asked for. The user request is replaced by a fixed answer, while pages really open, so a
 * redirect shows in the list of open pages. Each test starts from the home page alone.
 */
import { beforeAll, beforeEach, expect, onTestFinished, test, vi } from 'vitest'
import { openPage, openPages, restartAt } from '@/platform/pages/pages'
import { getUserInfo } from '@/store/userStore'
import { pageOf, startPages } from '@/testing/pages'
import { userInfo } from '@/store/userInfo'
import { writeLoginToken } from '@/store/workspaceSession'
import { followMissingProfile, restoreProfileOnLaunch, stopProfileRestore } from './profileRestore'

// With `spy` the real functions go on working: only `getUserInfo` gets another answer below, and
// the redirect itself is real.
vi.mock('@/store/userStore', { spy: true })

const home = '/pages/index/index'
let showSlowPage = () => {}
/**
 * Its code arrives only when `showSlowPage` is called, which holds the page in the state of
 * opening.
 */
const slowPage = new Promise<{ default: () => string }>((resolve) => {
  showSlowPage = () => resolve({ default: () => 'a page' })
})
const openIds = () => openPages().map(({ id }) => id)

beforeAll(() => {
  vi.mocked(getUserInfo).mockResolvedValue({ has_profile: true })
  const Page = () => 'a page'
  return startPages([
    pageOf(home, Page, { isEntry: true }),
    pageOf('/pages/recording/index', Page),
    pageOf('/pages/profile/profile', Page),
    { ...pageOf('/pages/slow/slow', Page), load: () => slowPage },
  ])
})
beforeEach(() => restartAt(home))

test('the questionnaire calls nobody back from another page', async () => {
  await openPage('/pages/recording/index')
  const ids = openIds()
  await restoreProfileOnLaunch()
  await openPage('/pages/recording/index?later')
  // The last page is the one just opened. The ids below it stay the same only if no redirect has
  // replaced a page.
  expect(openIds().slice(0, -1)).toEqual(ids)
})

test('nor from one that is about to open, such as a linked record', async () => {
  const ids = openIds()
  const opening = openPage('/pages/slow/slow')
  await restoreProfileOnLaunch()
  showSlowPage()
  await opening
  expect(openPages().map(({ route }) => route)).toEqual([home.slice(1), 'pages/slow/slow'])
  expect(openIds().slice(0, -1)).toEqual(ids)
})

test('the home page leads to the questionnaire once a day, and else stays as it is', async () => {
  await restoreProfileOnLaunch()
  await vi.waitFor(() => expect(openPages()[0]?.query.redirect_url).toBe(home))

  await restartAt(home)
  const ids = openIds()
  // `restoreProfileOnLaunch` keeps no record of the day, so it asks for the redirect again, and
  // the ids show that nothing came of it.
  await restoreProfileOnLaunch()
  await openPage('/pages/recording/index')
  expect(openIds().slice(0, -1)).toEqual(ids)
})

test('after a login, too, a missing profile is asked for until it comes', async () => {
  vi.useFakeTimers()
  vi.mocked(getUserInfo).mockClear().mockResolvedValue({ has_profile: false })
  followMissingProfile()
  onTestFinished(() => {
    stopProfileRestore()
    vi.useRealTimers()
  })
  writeLoginToken('a login')
  await vi.advanceTimersByTimeAsync(10_000)
  // The new token starts the wait of 5 s, and each answer without a login starts another: requests
  // go out at 5 s and 10 s.
  expect(getUserInfo).toHaveBeenCalledTimes(2)
  userInfo.isLogin = true
  await vi.advanceTimersByTimeAsync(10_000)
  expect(getUserInfo).toHaveBeenCalledTimes(2)
})
