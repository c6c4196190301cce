/*
 * Follows links, push taps and home screen shortcuts from the outside to the page they lead to.
 * The page functions are spied on and given fixed results, so the tests read the address that
 * would have opened. Timers are faked because some entries open their page after a delay. The
 * handled link and the top page are shared state, set anew before each test.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { takeLinkFromAddress } from '@/platform/launchLink'
import { isTopPage, openPage, openPages, replacePage } from '@/platform/pages/pages'
import { appShell } from './appShellState'
import { handleLaunchScheme } from './launchLinks'
import { openFromNotification } from '../push/pushSetup'
import { homePageReady } from '../team/teamJoin'

vi.mock('@/platform/pages/pages', { spy: true })

/**
 * The page to return to is the one that `beforeEach` puts on top.
 */
const login = '/pages/login/index?redirect_url=%2Fpages%2Fsetting%2Fsetting'
/**
 * Exactly the longest token that is accepted; one more character and the link is refused.
 */
const longToken = 'a'.repeat(2048)

beforeEach(() => {
  vi.useFakeTimers()
  vi.clearAllMocks()
  vi.mocked(openPage).mockResolvedValue(true)
  vi.mocked(replacePage).mockResolvedValue(true)
  // Otherwise a link equal to the last one of the previous test would be ignored.
  appShell.lastHandledLink = ''
  homePageReady.value = true
  showOnTop('pages/setting/setting')
})
afterEach(() => vi.useRealTimers())

function showOnTop(route: string) {
  vi.mocked(openPages).mockReturnValue([{ id: 1, route, query: {} }])
  vi.mocked(isTopPage).mockImplementation((asked) => asked === route)
}

/** The page that opens, or nothing. */
function opened() {
  // Longer than the 800 ms that a widget link waits. The last call is read, so an earlier opening
  // in the same test still shows if nothing new opened.
  vi.advanceTimersByTime(1000)
  return vi.mocked(openPage).mock.lastCall?.[0]
}

// A share id ends at the first "/", "?" or "#" and is not decoded: "Ab12?from=x" gives "Ab12",
// while "%2F" and "&" stay in the id and get it refused. A team token is decoded and then encoded
// again for the page.
test.each([
  ['share/aud_1', '/pages/detail/index?record_id=aud_1&type=share'],
  ['share/Ab-12/en-US', '/pages/detail/index?record_id=Ab-12&type=share'],
  ['share/Ab12?from=x', '/pages/detail/index?record_id=Ab12&type=share'],
  ['share/', undefined],
  ['share/..', undefined],
  ['share/Ab12%2F..%2Fteam', undefined],
  ['share/Ab12&type=own', undefined],
  ['widget/record', login],
  ['widget/import', '/pages/export/index'],
  ['widget/import?x', undefined],
  ['team-join/abc?region=mainland', '/pages/team/join?token=abc&region=mainland'],
  ['team-join/a%2Fb', '/pages/team/join?token=a%2Fb&region='],
  [`team-join/${longToken}`, `/pages/team/join?token=${longToken}&region=`],
  [`team-join/${longToken}a`, undefined],
  ['team-join/abc?region=eu', undefined],
  ['team-join/a%20b', undefined],
  ['team-join/%E0%A4%A', undefined],
  ['other/abc', undefined],
])('the link vxapp://%.40s leads to %.60s', (link, page) => {
  expect(handleLaunchScheme(`vxapp://${link}`)).toBe(page !== undefined)
  expect(opened()).toBe(page)
})

// With both ids present, `public_id` wins over `id`. A type that is no string must be ignored
// without an exception.
test.each([
  [{ type: 'audio.file.completed', id: 42 }, '/pages/detail/index?record_id=42'],
  [
    { type: 'audio.file.shared', public_id: 'shr_1', id: 42 },
    '/pages/detail/index?record_id=shr_1&type=share',
  ],
  [{ type: 'audio.file.completed', public_id: '../team' }, undefined],
  [{ type: 'audio.file.completed' }, undefined],
  [{ type: 'recording.scheduled.reminder' }, login],
  [{ type: { toString: 1 }, id: 42 }, undefined],
  [{ type: 'news', id: 42 }, undefined],
  [undefined, undefined],
])('a tap on the push %j leads to %s', (extra, page) => {
  openFromNotification({ title: '', content: '', extra })
  expect(opened()).toBe(page)
})

test('a link counts once while the app shows', () => {
  expect(handleLaunchScheme('vxapp://widget/import')).toBe(true)
  expect(handleLaunchScheme('vxapp://widget/import')).toBe(false)
})

test('a page that is open already is not stacked upon itself', () => {
  showOnTop('pages/export/index')
  handleLaunchScheme('vxapp://widget/import')
  expect(opened()).toBeUndefined()
  // Here the recording page is not on top, yet the login page that would open is.
  showOnTop('pages/login/index')
  handleLaunchScheme('vxapp://widget/record')
  expect(opened()).toBeUndefined()
  // Another record may be showing, so the detail page is replaced instead of skipped.
  showOnTop('pages/detail/index')
  handleLaunchScheme('vxapp://share/aud_2')
  expect(opened()).toBeUndefined()
  expect(replacePage).toHaveBeenCalledWith('/pages/detail/index?record_id=aud_2&type=share')
})

test('the shortcuts on the home screen are such links', async () => {
  const manifest: { shortcuts: { url: string }[] } = await (
    await fetch('/manifest.webmanifest')
  ).json()
  const pages = manifest.shortcuts.map(({ url }) => {
    location.hash = new URL(url, location.origin).hash
    handleLaunchScheme(takeLinkFromAddress())
    // Asked once per shortcut, before the next one replaces the last call.
    return opened()
  })
  expect(pages).toEqual([login, '/pages/export/index'])
})
