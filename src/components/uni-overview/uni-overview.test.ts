/*
 * Plays the service that writes an overview and checks what the page shows, what the record keeps
 * and where the app ends up. The mocked event stream hands its callbacks to the test, and `send`
 * feeds events through them. Before each test a record is created, the shared recording state is
 * set, the page is opened and a first `start` is sent, in that order. The tests then differ in how
 * the text ends: completed, broken off, silent, or left by the user.
 */
import { beforeEach, expect, onTestFinished, test, vi } from 'vitest'
import { page } from 'vitest/browser'
import { defineComponent, h, onMounted, useTemplateRef } from 'vue'
import { setAppLocale } from '@/common/i18n'
import { openEventStream, type EventStream } from '@/platform/http/eventStream'
import { openPage, openPages } from '@/platform/pages/pages'
import { pressBack } from '@/platform/pages/pressBack'
import { writeStorage } from '@/platform/storage'
import { createLocalRecord, findLocalRecord } from '@/store/listStore'
import { quickOverview } from '@/store/recording/quickOverview'
import { overviewOssKey, recordId, recordingEnding } from '@/store/recording/recordingState'
import { pageOf, startPages } from '@/testing/pages'
import UniOverview from './uni-overview.vue'

vi.mock('@/platform/http/eventStream', () => ({ openEventStream: vi.fn<typeof openEventStream>() }))

setAppLocale('en-US')
// What the app explains after the first recording would lie over the next one.
writeStorage('storageMayBeCleared', true)

/**
 * The overview is opened through its exposed method, so the page has to call it once the component
 * is mounted.
 */
const Recording = defineComponent(() => {
  const overview = useTemplateRef<InstanceType<typeof UniOverview>>('overview')
  onMounted(() => overview.value?.open())
  return () => h(UniOverview, { ref: 'overview' })
})
await startPages([
  pageOf('/pages/index/index', { render: () => null }, { isEntry: true }),
  pageOf('/pages/recording/index', Recording),
])

let stream: EventStream
const send = (type: string, data = '') => stream.onEvent({ type, data, lastEventId: '' })
const notes = () => findLocalRecord(recordId.value)?.ai_notes
const completeButton = page.getByRole('button', { name: 'Complete recording' })

/** The recording is saved, and its page shows the overview. */
beforeEach(async () => {
  // Keeps the callbacks of the latest stream, which is where `send` delivers. Without this the
  // mock would return undefined and `stream` would never be set.
  vi.mocked(openEventStream).mockImplementation((opened) => {
    stream = opened
    return () => {}
  })
  recordId.value = (await createLocalRecord({ name: 'Talk', status: 'recording' })).id
  overviewOssKey.value = 'app/transcription/1.txt'
  recordingEnding.value = true
  await openPage('/pages/recording/index')
  await vi.waitUntil(() => completeButton.query())
  send('start')
})

/** What is open once the recording has ended. */
async function pagesAtEnd() {
  // `beforeEach` has set the flag to true, so its turning false shows that the ending is through;
  // the routes read before that could still be the old ones.
  await vi.waitUntil(() => !recordingEnding.value)
  return openPages().map(({ route }) => route)
}

test('the overview appears as it is written and is kept without an open list item', async () => {
  // The service sends line breaks and spaces as the two characters `\n` and `\s`. Both pieces
  // together read `### Market`, a blank line, `- Fresh fish` and a lone `-`; the saved notes below
  // lack that last empty list item.
  send('content', '### Market\\n\\n-\\sFresh')
  send('content', '\\sfish\\n-')
  await expect.element(page.getByText('Fresh fish')).toBeVisible()
  expect(notes()).toBe('')
  send('complete')
  expect(notes()).toBe('### Market\n\n- Fresh fish')
  await completeButton.click()
  expect(await pagesAtEnd()).toEqual(['pages/index/index'])
})

test('what has arrived before the connection broke stays in sight, and nothing is a failure', async () => {
  send('content', 'Half a')
  stream.onError({ errCode: -1, errMsg: 'gone' })
  await expect.element(page.getByText('Half a')).toBeVisible()
  // The service writes the whole.
  expect(notes()).toBe('')
  // After a second start the error event comes without any content, which is reported as an empty
  // overview and not as a failure.
  send('start')
  send('error', 'nothing to tell')
  await expect.element(page.getByText('No overview content was returned.')).toBeVisible()
  await completeButton.click()
  expect(await pagesAtEnd()).toEqual(['pages/index/index'])
})

test('what a silent network has cut off is not taken for the whole', async () => {
  // Only these two timers are faked, so the rest of the page goes on in real time.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })
  onTestFinished(() => void vi.useRealTimers())
  send('content', 'Half a')
  // With no event for 30 seconds the generating ends: the text stays in view, but the notes remain
  // empty because no `complete` has come.
  await vi.advanceTimersByTimeAsync(30_000)
  expect(quickOverview).toEqual({ text: 'Half a', isGenerating: false })
  expect(notes()).toBe('')
  vi.useRealTimers()
  await completeButton.click()
  expect(await pagesAtEnd()).toEqual(['pages/index/index'])
})

test('who does not wait finds the whole with the record, not the beginning', async () => {
  send('content', 'Half a')
  await expect.element(page.getByText('Half a')).toBeVisible()
  await completeButton.click()
  // Completing while the text is still being written asks first, so this test needs one more click
  // than the others.
  await page.getByRole('button', { name: 'OK' }).click()
  expect(await pagesAtEnd()).toEqual(['pages/index/index'])
  expect(notes()).toBe('')
})

test('a back press ends the recording, too', async () => {
  pressBack()
  expect(await pagesAtEnd()).toEqual(['pages/index/index'])
})
