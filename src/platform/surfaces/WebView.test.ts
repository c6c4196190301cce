/*
 * Opens a WebView on a test page and on addresses that can't be shown, and checks what it tells
 * its owner: load, title, messages or an error. Each test gathers these in an array and waits for
 * them, since a page loads in its own time. The last test also cuts off the network.
 */
import { expect, onTestFinished, test, vi } from 'vitest'
import { h, ref } from 'vue'
import { draw } from '@/testing/draw'
import foreignPage from '@/testing/foreignPage.html?url'
import WebView from './WebView.vue'

test('shows a foreign page that reaches nothing of the app, and talks with it', async () => {
  const view = ref<InstanceType<typeof WebView>>()
  const heard: unknown[] = []
  const listeners = {
    onLoad: () => heard.push('load'),
    onTitle: (title: string) => heard.push(title),
    onMessage: (message: unknown) => heard.push(message),
  }
  draw(() => h(WebView, { ref: view, url: foreignPage, ...listeners }), {})
  await vi.waitFor(() => expect(heard).toContain('load'))
  // This and the title are not waited for, so both must have arrived by the time the load is told.
  expect(heard).toContainEqual({ type: 'reached', data: ['refused', 'refused', 'refused'] })
  expect(heard).toContain('A page of somebody else')

  view.value?.send({ content: '录音' })
  await vi.waitFor(() =>
    expect(heard).toContainEqual({ type: 'answer', data: { content: '录音' } }),
  )
})

test.for([
  ['a missing page', '/hosts/nothing/here'],
  ['a host that does not answer', 'http://127.0.0.1:9/'],
  ['a script in place of an address', 'javascript:parent.ran = true'],
])('%s is an error', async ([, url]) => {
  const events: string[] = []
  draw(WebView, { url, onLoad: () => events.push('load'), onError: () => events.push('error') })
  await vi.waitFor(() => expect(events).toEqual(['error']))
  // The script would have set this property on the window of the app.
  expect(window).not.toHaveProperty('ran')
})

test('a page that was open opens again without a network, where it may', async () => {
  const events: string[] = []
  const show = (opensOffline: boolean) => {
    const onTitle = (title: string) => events.push(title)
    const onError = () => events.push('error')
    return draw(WebView, { url: `${foreignPage}#part`, opensOffline, onTitle, onError })
  }
  // Registered before the spies exist, so a failing test can't leave fetch broken for others.
  onTestFinished(() => void vi.restoreAllMocks())
  const read = vi.spyOn(Response.prototype, 'text')
  show(true)
  // The page has to be read in full before the network goes, or there would be nothing to open
  // again.
  await vi.waitFor(() => expect(read).toHaveResolved())
  vi.spyOn(window, 'fetch').mockRejectedValue(new TypeError('offline'))

  // Having been open before does not help a view that may not open offline.
  show(false)
  await vi.waitFor(() => expect(events).toContain('error'))
  // From here on, only what the last view brings may count.
  events.length = 0
  show(true)
  // The copy shows under a data: address and keeps the #part of the original one.
  await vi.waitFor(() =>
    expect(document.querySelector('[src^="data:"][src$="#part"]')).toBeTruthy(),
  )
  // The page itself may have named itself, too, before its copy took its place.
  await vi.waitFor(() => expect(events).toContain('A page of somebody else'))
  expect(events).not.toContain('error')
})
