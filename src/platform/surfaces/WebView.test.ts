import { expect, test, vi } from 'vitest'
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
  expect(window).not.toHaveProperty('ran')
})
