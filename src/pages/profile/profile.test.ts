/*
 * Drives the questionnaire page in a browser and checks what it submits and which page the user
 * ends up on. Before each test the page stack restarts at the home page and the recorded requests
 * are cleared, so `sent` holds only what that test has submitted. The tests then open the page,
 * answer by the English labels and compare `routes` and `sent`. Answers and drafts are judged only
 * through these and through what the page shows.
 */
import { beforeAll, beforeEach, expect, test, vi } from 'vitest'
import { page } from 'vitest/browser'
import { setAppLocale } from '@/common/i18n'
import { apiRequest } from '@/common/request'
import { pageUrl } from '@/platform/pages/address'
import { closePages, openPage, openPages, replacePage, restartAt } from '@/platform/pages/pages'
import { sleep } from '@/platform/sleep'
import { pageOf, startPages } from '@/testing/pages'
import { signIn } from '@/testing/signIn'
import Profile from './profile.vue'

// With `spy` the real functions still run and their calls are recorded; a test can swap a single
// answer.
vi.mock('@/common/request', { spy: true })

const home = '/pages/index/index'
const blank = { render: () => null }

beforeAll(async () => {
  setAppLocale('en-US')
  await signIn()
  await startPages([
    pageOf(home, blank, { isEntry: true }),
    pageOf('/profile', Profile),
    pageOf('/detail', blank),
    pageOf('/above', blank),
  ])
})

beforeEach(async () => {
  await restartAt(home)
  // The page of the test before and its question still slide away.
  await vi.waitUntil(() => !document.querySelector('[role=dialog], .profile'))
  // Comes after the wait, so that a request made while the old page leaves does not count for the
  // next test. Clearing forgets the calls but keeps the real behaviour.
  vi.mocked(apiRequest).mockClear()
})

const routes = () => openPages().map(({ route }) => route)
/**
 * Exact, because a role query otherwise also accepts names that merely contain the given one.
 */
const option = (name: string) => page.getByRole('radio', { name, exact: true })
const button = (name: string) => page.getByRole('button', { name })

/** What was sent as answers. */
const sent = () =>
  vi
    .mocked(apiRequest)
    .mock.calls.flatMap(([{ url, data }]) => (url === 'api/profile/submit' ? [data] : []))

test('the questionnaire leads on, but not while another page lies above it', async () => {
  // The target has a query of its own, so its `&` must not end the `redirect_url` parameter. The
  // check on the open page below expects both parts, `b` with an empty value.
  await replacePage(pageUrl('/profile', { redirect_url: '/detail?id=a&b' }))
  await button('Next').click()
  await expect.element(page.getByText('Please enter your platform')).toBeVisible()
  await option('Event').click()
  await button('Next').click()
  await option('18–24').click()
  await option('Education').click()
  // Writing in the field is enough to choose "other": the position is sent as 9999 without a tap
  // on an option.
  await page.getByPlaceholder('Other: Please enter your position').fill('Captain')
  // Going back and forth must not lose the answers of the second step.
  await button('Previous').click()
  await button('Next').click()
  await button('Submit').click()
  await vi.waitUntil(() => sent().length)
  await openPage('/above')
  // Gives the page time to lead on wrongly; an immediate look would pass even if it moved a moment
  // later.
  await sleep(1200)
  expect(routes()).toEqual(['profile', 'above'])
  await closePages()
  await expect.poll(routes).toEqual(['detail'])
  expect(openPages()[0]?.query).toEqual({ id: 'a', b: '' })
  const ids = { source_id: 8, age_range_id: 2, industry_id: 2, job_id: 9999, gender_id: 0 }
  // `toEqual` ignores keys that are undefined, so `source_other` and `industry_other` need not be
  // listed.
  expect(sent()).toEqual([{ ...ids, job_other: 'Captain' }])
})

// Each row names the case, gives the answer and lists the submissions expected: leaving without an
// answer sends no request at all, while a single space still goes out as the user's own words.
test.each([
  ['nothing', async () => {}, []],
  ['a source', () => option('Event').click(), [{ source_id: 8 }]],
  [
    'a space',
    () => page.getByPlaceholder('Other: Please enter source').fill(' '),
    [{ source_id: 9999, source_other: ' ' }],
  ],
])('who leaves after %s has answered that much', async (_, answer, answers) => {
  await replacePage('/profile')
  await expect.element(option('Event')).toBeVisible()
  await answer()
  await button('Close').click()
  await button('Confirm').click()
  await expect.poll(routes).toEqual(['pages/index/index'])
  const none = { gender_id: 0, age_range_id: 0, industry_id: 0, job_id: 0 }
  expect(sent()).toEqual(answers.map((given) => ({ ...none, ...given })))
})

test('a back press leads to the first question, and leaves it only when that is confirmed', async () => {
  await openPage('/profile')
  await option('Event').click()
  await button('Next').click()
  await option('18–24').click()
  history.back()
  await expect.element(option('Event')).toBeChecked()
  // The first step has no question before it, so this press asks for confirmation; Cancel must
  // leave both pages open.
  history.back()
  await button('Cancel').click()
  expect(routes()).toEqual(['pages/index/index', 'profile'])
  await button('Next').click()
  await expect.element(option('18–24')).toBeChecked()
})

test("the user's own words are still there when the app has ended, until they are sent", async () => {
  const field = page.getByPlaceholder('Other: Please enter source')
  await replacePage('/profile')
  await field.fill('A poster')
  // The page and its answers go away here, so the text can only come back from the draft.
  await restartAt(home)
  await replacePage('/profile')
  await expect.element(field).toHaveValue('A poster')
  await button('Close').click()
  await button('Confirm').click()
  await expect.poll(sent).toMatchObject([{ source_id: 9999, source_other: 'A poster' }])
  await expect.poll(routes).toEqual(['pages/index/index'])
  await replacePage('/profile')
  await expect.element(field).toHaveValue('')
})

test('a question without options is not asked', async () => {
  const options = {
    source: [{ id: 1 }],
    age_range: [{ id: 1 }],
    industry: [],
    position: [{ id: 1 }],
  }
  // Holds for one request only: the empty industry list makes the page offer Retry, and the
  // request after that gets the real answer.
  vi.mocked(apiRequest).mockResolvedValueOnce({ code: 200, message: '', data: options })
  await replacePage('/profile')
  await button('Retry').click()
  await expect.element(option('Event')).toBeVisible()
})
