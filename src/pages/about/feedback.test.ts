/*
 * Tests the feedback form from its input check to what is sent and what stays in the fields
 * afterwards. The page is opened once and shared, so a test finds the fields as the one before
 * left them. Requests and the picture picker are spied on: they work as usual unless a test sets
 * the next answer, and the recorded calls show what was sent.
 */
import { beforeAll, expect, test, vi } from 'vitest'
import { page } from 'vitest/browser'
import { setAppLocale } from '@/common/i18n'
import { pickImages } from '@/common/pictures/pickImage'
import { apiRequest, type ApiResponse } from '@/common/request'
import { deleteFile, userDataDir, writeFile } from '@/platform/files/files'
import { closePages, openPage } from '@/platform/pages/pages'
import { pageOf, startPages } from '@/testing/pages'
import { signIn } from '@/testing/signIn'
import Feedback from './feedback.vue'

// With spy, the real functions still run and their calls are recorded.
vi.mock('@/common/request', { spy: true })
vi.mock('@/common/pictures/pickImage', { spy: true })

const words = page.getByPlaceholder('Enter feedback')
const contact = page.getByPlaceholder('Enter email')
const submit = page.getByRole('button', { name: 'Submit' })

beforeAll(async () => {
  setAppLocale('en-US')
  await signIn()
  await startPages([
    pageOf('/home', { render: () => null }, { isEntry: true }),
    pageOf('/feedback', Feedback),
  ])
  await openPage('/feedback')
})

/** What was sent as feedback. */
const sent = () =>
  vi
    .mocked(apiRequest)
    .mock.calls.flatMap(([{ url, data }]) => (url === 'api/feedback' ? [data] : []))

test.each(['', 'mina', 'mina@example', 'mina@example.c', 'mina@example.com ', 'a b@example.com'])(
  'nobody could answer to "%s"',
  async (address) => {
    await words.fill('The list jumps.')
    await contact.fill(address)
    await submit.click()
    await expect.element(page.getByText('Enter valid email')).toBeVisible()
    // This looks at all recorded calls, so the refused addresses have to be tried before a test
    // that really sends something.
    expect(sent()).toEqual([])
  },
)

test('one submit sends one feedback, with the pictures that arrive', async () => {
  const paths = ['1.png', '2.png', '3.png', '4.png'].map((name) => `${userDataDir}/${name}`)
  for (const path of paths) await writeFile(path, 'a picture')
  // The first pick gives three pictures and the second one more, which is one above the limit.
  vi.mocked(pickImages)
    .mockResolvedValueOnce(paths.slice(0, 3))
    .mockResolvedValueOnce(paths.slice(3))
  await words.fill('The list jumps.')
  await contact.fill('mina@example.com')
  const add = page.getByRole('button', { name: 'Tap to upload' }).element() as HTMLElement
  // Two clicks without waiting in between, so the second pick starts before the first has given
  // its pictures. The limit has to hold for both together: three of the four stay.
  add.click()
  add.click()
  await expect.element(page.getByText('Maximum 3 photos')).toBeVisible()
  await expect.element(page.getByText('3/3')).toBeVisible()
  expect(page.getByText('Tap to upload').query()).toBeNull()
  // The picture is still in the form, but its file is gone, so its upload fails and two keys
  // remain of three.
  deleteFile(`${userDataDir}/2.png`)

  const button = submit.element() as HTMLElement
  // Both clicks come before any answer can, yet one feedback is expected.
  button.click()
  button.click()
  await expect.element(page.getByText('could not be uploaded: 2')).toBeVisible()
  const key = expect.stringMatching(/^app\/feedback\/feedback_.*\.png$/)
  expect(sent()).toEqual([
    expect.objectContaining({ content: 'The list jumps.', tos_keys: [key, key] }),
  ])
  await expect.element(words).toHaveValue('')
  await expect.element(page.getByText('0/3')).toBeVisible()
})

test('a feedback that did not arrive stays on the page', async () => {
  const answer = { code: 400, message: 'Not now', data: null }
  // The service refuses the first attempt, and its own message is shown. The second attempt ends
  // with -1, where it is open whether the feedback got through, so the notice says that it may
  // have arrived. The fields keep their text both times.
  vi.mocked(apiRequest).mockResolvedValueOnce(answer)
  await words.fill('It still jumps.')
  await contact.fill('mina@example.com')
  await submit.click()
  await expect.element(page.getByText('Not now')).toBeVisible()
  vi.mocked(apiRequest).mockResolvedValueOnce({ ...answer, code: -1 })
  await submit.click()
  await expect.element(page.getByText('your feedback may have arrived')).toBeVisible()
  await expect.element(words).toHaveValue('It still jumps.')
  await expect.element(contact).toHaveValue('mina@example.com')
})

test('whoever leaves while it is sent does not find it again as a draft', async () => {
  let arrive = (_answer: ApiResponse) => {}
  // The promise runs its function at once, so arrive is the real resolve before the form is
  // submitted. That lets the test answer after the page has closed.
  vi.mocked(apiRequest).mockReturnValueOnce(new Promise((resolve) => (arrive = resolve)))
  // The address is still there from the test before.
  await words.fill('And now it hops.')
  await submit.click()
  await closePages()
  arrive({ code: 200, message: '', data: null })
  await expect.element(page.getByText('Submitted.')).toBeVisible()
  await openPage('/feedback')
  await expect.element(words).toHaveValue('')
  await expect.element(contact).toHaveValue('')
})
