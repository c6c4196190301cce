/*
 * Runs the markdown view with the phone's text plugin replaced by a fake, and checks what the view
 * draws through it and which reports it passes on. The `phone` object is shared by the fake and
 * the tests: it counts the live text views and can be told to fail. The fake writes into the
 * container that the view hands it and answers with DOM events, so a test can play the phone's
 * part by sending the same events through `report`.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import { nextTick } from 'vue'
import type { InlineTextInstance } from '@/platform/plugins/voxiny-native-rich-text'
import { draw } from '@/testing/draw'
import type { InlineDocument } from '../inlineDocument'
import UniMarkdown from '../uni-markdown.vue'

/** A phone with a text view of its own: it writes the texts of the runs into its element. */
const phone = vi.hoisted(() => ({ instances: 0, height: 40, isBroken: false, isMute: false }))

vi.mock('@/platform/plugins/voxiny-native-rich-text', () => ({
  nativeInlineTextAvailable() {
    if (phone.isMute) throw new Error('no answer')
    return true
  },
  createNativeInlineText({ container }: { container: HTMLElement }): InlineTextInstance {
    if (phone.isBroken) throw new Error('no text view')
    phone.instances++
    return {
      update(text) {
        const { paragraphs }: InlineDocument = JSON.parse(text)
        container.textContent = paragraphs
          .flatMap(({ runs }) => runs.map((run) => run.text))
          .join('')
        // The height comes back in the state that the view gives to `onRendered`, as `native:40:`
        // and a number.
        report(container, 'height', { height: phone.height })
      },
      setActive: (isActive) => container.toggleAttribute('inert', !isActive),
      destroy: () => phone.instances--,
    }
  },
}))

function report(element: Element | undefined, name: string, detail = {}) {
  element?.dispatchEvent(new CustomEvent(name, { detail }))
}

const views = () => [...document.querySelectorAll('.native-inline-view')]
const events = vi.fn<(...event: unknown[]) => void>()

async function show(markdownStr: string, props = {}) {
  const redraw = draw(UniMarkdown, {
    markdownStr,
    interceptLinks: true,
    onRendered: (state: string) => events('rendered', state),
    onLinkClick: (target: string) => events('link', target),
    onContentTap: () => events('tap'),
    ...props,
  })
  await nextTick()
  await nextTick()
  return async (changed: object) => {
    redraw(changed)
    await nextTick()
  }
}

beforeEach(() => {
  events.mockClear()
  Object.assign(phone, { instances: 0, height: 40, isBroken: false, isMute: false })
})

test('draws texts, code and each cell of a table, and passes on their reports', async () => {
  await show('Text\n\n|a|b|\n|---|---|\n|c|d|\n\n```\ncode')
  expect(views().map((view) => view.textContent)).toEqual(['Text', 'a', 'b', 'c', 'd', 'code'])
  expect(document.querySelector('.native-table__row--last')?.clientHeight).toBe(56)
  expect(events).toHaveBeenCalledWith('rendered', expect.stringMatching(/^native:40:\d+$/))
  events.mockClear()
  // The target arrives with `&amp;` and has to reach the parent as a plain `&`.
  report(views()[1], 'link', { href: 'a?b&amp;c' })
  report(views()[0], 'content-tap')
  expect(events.mock.calls).toEqual([['link', 'a?b&c'], ['tap']])
})

test('reports nothing while it is not in use, and ends with the view', async () => {
  const redraw = await show('Text')
  await redraw({ active: false })
  events.mockClear()
  for (const name of ['link', 'content-tap', 'height']) report(views()[0], name, { height: 1 })
  expect(events).not.toHaveBeenCalled()
  report(views()[0], 'ready')
  // An inactive view keeps its text view; only the empty text below ends it, which `destroy`
  // counts down.
  expect(phone.instances).toBe(1)
  await redraw({ markdownStr: '', active: true })
  expect(phone.instances).toBe(0)
})

// The phone fails when it is asked, when a text view is made, or later by an event. The timer puts
// that event off until the views are drawn. It comes from the table cell alone, yet the paragraph
// has to leave its text view too.
test.each([
  ['does not answer', () => (phone.isMute = true)],
  ['fails', () => (phone.isBroken = true)],
  ['gives up', () => setTimeout(() => report(views()[1], 'unavailable'))],
])('the page draws the texts itself when the phone %s', async (_, breakPhone) => {
  breakPhone()
  await show('Text\n\n|a|\n|---|')
  await vi.waitFor(() => expect(views()).toEqual([]))
  const drawn = [...document.querySelectorAll('.rich-text')].map((text) => text.textContent)
  expect(drawn).toEqual(['Text', 'a'])
})
