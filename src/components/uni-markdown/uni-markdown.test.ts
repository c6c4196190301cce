/*
 * Draws the markdown view in a real page and checks what a reader and the parent component notice:
 * the text on screen, the events, the links and the scrolling of tables. `show` draws a text and
 * returns a function that changes properties of the same view, so a test can play a stream or a
 * change of look. The three spies record the events and are cleared before each test. Tests that
 * control time have to fake the timers before they call `show`, or the view's first timers would
 * be real ones.
 */
import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest'
import { h, nextTick } from 'vue'
import { openPage } from '@/platform/pages/pages'
import { sleep } from '@/platform/sleep'
import PagerView from '@/platform/surfaces/PagerView.vue'
import { draw } from '@/testing/draw'
import { middleOf, pressMouse, putFinger, swipe, tap } from '@/testing/touch'
import UniMarkdown from './uni-markdown.vue'

// Only `openPage` is replaced, so a tapped link is recorded and no page opens.
vi.mock(import('@/platform/pages/pages'), async (original) => ({
  ...(await original()),
  openPage: vi.fn<typeof openPage>(),
}))

const rendered = vi.fn<(state: string) => void>()
const revealing = vi.fn<(isRevealing: boolean) => void>()
const linkClick = vi.fn<(target: string) => void>()

beforeEach(() => void vi.clearAllMocks())
afterEach(() => void vi.useRealTimers())

/** Draws a text, and draws it again with some properties changed. */
async function show(markdownStr: string, props: object = {}) {
  const events = { onRendered: rendered, onRevealing: revealing, onLinkClick: linkClick }
  // `props` come last, so a test can put its own listeners in place of the spies.
  const redraw = draw(UniMarkdown, { markdownStr, ...events, ...props })
  await nextTick()
  await nextTick()
  return async (changed: object) => {
    redraw(changed)
    await nextTick()
  }
}

function find(selector: string, index = 0) {
  // With an empty selector this finds the view itself.
  const element = document.querySelectorAll<HTMLElement>(`.uni-markdown ${selector}`)[index]
  if (!element) throw new Error(`there is no ${selector}`)
  return element
}

const shownText = () => find('p').textContent

describe('a text that arrives piece by piece', () => {
  const stream = { streamReveal: true, animateReveal: true, streaming: true }
  // 100 ms is the pause between two steps of a reveal, so this makes one step and lets it be
  // drawn.
  const step = async () => {
    vi.advanceTimersByTime(100)
    await nextTick()
  }
  // Only these two are faked; `nextTick` and the browser go on as usual.
  beforeEach(() => void vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] }))

  test('is revealed faster while much of it is hidden, also after its end', async () => {
    const redraw = await show('a'.repeat(1000), stream)
    expect(shownText()).toHaveLength(25)
    await redraw({ streaming: false })
    const lengths = [25]
    while (lengths.at(-1) !== 1000) {
      await step()
      lengths.push(shownText().length)
    }
    const steps = lengths.slice(1).map((length, index) => length - (lengths[index] ?? 0))
    // The first 25 are there at once. 27 steps of 25 lead to 700; the 300 that are left are no
    // longer more than 300, so 30 steps of 10 follow.
    expect(steps).toEqual([...Array(27).fill(25), ...Array(30).fill(10)])
    expect(revealing.mock.calls).toEqual([[true], [false]])
    // Each length on screen has a state of its own.
    expect(new Set(rendered.mock.calls.flat()).size).toBe(lengths.length)
  })

  test('shows whole characters and whole citations', async () => {
    // The emoji is the tenth character, though it takes two places in the string. The next ten
    // would end inside the citation, so the step goes on to its end.
    const redraw = await show('123456789😀[12:34](#agent-cite-c1) and more', stream)
    expect(shownText()).toBe('123456789😀')
    await step()
    expect(shownText()).toBe('123456789😀12:34')
    // A stream can end between the two halves of an emoji; the lone half must not be drawn.
    await redraw({ markdownStr: '123456789😀[12:34](#agent-cite-c1) and more\ud83d' })
    await step()
    await step()
    expect(shownText()).toBe('123456789😀12:34 and more')
  })

  test('another text takes over where the first one stood', async () => {
    const redraw = await show('a'.repeat(100), stream)
    await redraw({ markdownStr: 'b'.repeat(100) })
    await step()
    // Ten letters were shown, so ten of the new text stand in for them, and the step adds ten
    // more.
    expect(shownText()).toBe('b'.repeat(20))
    await redraw({ markdownStr: 'c' })
    await step()
    expect(shownText()).toBe('c')
    // The changes of text count as one reveal: the parent hears of no end in between.
    expect(revealing.mock.calls).toEqual([[true], [false]])
  })

  test.each([1, 7, 10_000])(
    'never shows its marks, and never gets shorter, when %i letters arrive at a time',
    async (size) => {
      // The long address makes many pieces end inside the link, where its marks are still open.
      const link = `[link](https://example.com/${'a'.repeat(50)})`
      const block = `# One\n\nText with **much in bold**[1](#agent-cite-c1) and a ${link}.\n\n- *two*\n  - ~~three~~\n\n`
      const table = '| a | b | c |\n|---|---|---|\n| d | e | f |\n\n```\ncode\n```\n\n'
      const text = (block + table).repeat(3)
      const redraw = await show('', stream)
      const view = find('')
      let height = 0
      // After the last piece the loop goes on until the view reports that nothing is hidden any
      // more; `slice` doesn't mind an `end` behind the text.
      for (let end = size; end < text.length + size || revealing.mock.lastCall?.[0]; end += size) {
        await redraw({ markdownStr: text.slice(0, end), streaming: end < text.length })
        await step()
        expect(view.textContent).not.toMatch(/[*#~|`[]/)
        // A block that is drawn and then taken back would make the page jump.
        expect(view.offsetHeight).toBeGreaterThanOrEqual(height)
        height = view.offsetHeight
      }
      // A view that stays empty would pass the checks in the loop.
      expect(height).toBeGreaterThan(1000)
    },
  )

  test('shows at its end what could have become a mark', async () => {
    // The bracket could still become a link, so it is held back with what follows it.
    const redraw = await show('a [b', stream)
    expect(shownText()).toBe('a')
    await redraw({ streaming: false })
    expect(shownText()).toBe('a [b')
  })

  test('shows no marks without an animation either', async () => {
    // Without a reveal the text is there at once, yet the open mark is left out while more may
    // come.
    const redraw = await show('a **b', { streaming: true })
    expect(shownText()).toBe('a b')
    await redraw({ streaming: false })
    expect(shownText()).toBe('a **b')
  })

  test('is shown whole once its owner wants no animation', async () => {
    const redraw = await show('a'.repeat(100), stream)
    await redraw({ animateReveal: false })
    expect(shownText()).toHaveLength(100)
    expect(revealing.mock.calls).toEqual([[true], [false]])
  })

  test('stands still while the view is not in use', async () => {
    const redraw = await show('a'.repeat(100), stream)
    await redraw({ active: false })
    await step()
    // Still the ten letters of the first step.
    expect(shownText()).toHaveLength(10)
    // Coming back makes a step at once, to 20, and the timer makes the next one, to 30.
    await redraw({ active: true })
    await step()
    expect(shownText()).toHaveLength(30)
  })
})

describe('a whole text', () => {
  test('is reported once, and not again for the same look', async () => {
    const redraw = await show('# a')
    // The extra space and the blank lines change the text but not what is drawn.
    await redraw({ markdownStr: '#  a' })
    await redraw({ markdownStr: '#  a\n\n' })
    expect(rendered).toHaveBeenCalledOnce()
    await redraw({ markdownStr: '# b' })
    await redraw({ markdownStr: '# a' })
    // The second "# a" has another state than the first, so the parent can tell the drawings
    // apart.
    expect(new Set(rendered.mock.calls.flat()).size).toBe(3)
  })

  test('waits a moment for the next one when texts follow each other', async () => {
    vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })
    const redraw = await show('a', { animateReveal: true, aiModel: true })
    for (const markdownStr of ['ab', 'abc']) {
      await redraw({ markdownStr })
      // Each new text starts the wait of 100 ms anew, so "ab" is never drawn. The last millisecond
      // below completes the wait for "abc".
      vi.advanceTimersByTime(99)
      await nextTick()
      expect(shownText()).toBe('a')
    }
    vi.advanceTimersByTime(1)
    await nextTick()
    expect(shownText()).toBe('abc')
    // An empty text doesn't wait: the view is cleared at once. That isn't reported, so the two
    // calls are for "a" and "abc".
    await redraw({ markdownStr: '' })
    expect(find('').textContent).toBe('')
    expect(rendered).toHaveBeenCalledTimes(2)
  })

  test('can be selected, but for tables and code', async () => {
    await show('Text\n\n|a|\n|---|\n\n```\ncode')
    const selects = ['p', 'th', 'pre'].map((name) => getComputedStyle(find(name)).userSelect)
    expect(selects).toEqual(['text', 'none', 'none'])
  })

  test('keeps the drawn blocks and the selection in them while it grows', async () => {
    const redraw = await show('One\n\nTwo **three**')
    const [first, second] = [find('p'), find('p', 1)]
    // The selection lies in the block that grows, so it survives only if the drawn text stays in
    // place.
    getSelection()?.selectAllChildren(second)
    await redraw({ markdownStr: 'One\n\nTwo **three** four\n\n|a|\n|---|\n\n- five' })
    expect([find('p'), find('p', 1)]).toEqual([first, second])
    expect(String(getSelection())).toBe('Two three')
  })

  test('is drawn in a new look when its badges change', async () => {
    const redraw = await show('One\n\n[1](#agent-cite-c1)')
    const first = find('p')
    await redraw({ linkStyles: { '#agent-cite-c1': 'color: rgb(1, 2, 3)' } })
    expect(getComputedStyle(find('a span')).color).toBe('rgb(1, 2, 3)')
    await redraw({ linkLabels: { '#agent-cite-c1': '00:42' } })
    expect(find('a').textContent).toBe('00:42')
    // The paragraph without a badge keeps its element through both changes of look.
    expect(find('p')).toBe(first)
  })
})

describe('links', () => {
  // Has no closing bracket of its own: the one that the test adds ends the target.
  const odd = 'javascript:alert(1'
  test.each([
    ['https://example.com/?a=1&b=2', 'https://example.com/?a=1&b=2'],
    ['HTTP://example.com/<b>', 'HTTP://example.com/<b>'],
    [odd, ''],
    ['//example.com', ''],
    ['/pages/setting/setting', ''],
    ['constructor', ''],
  ])('%s', async (target, opened) => {
    await show(`[a](${target})`)
    // A target that isn't opened has no `href` either, so the browser can't follow it by itself.
    expect(find('a').hasAttribute('href')).toBe(opened !== '')
    await tap(middleOf(find('a')))
    const url = `/pages/webview/webview?url=${encodeURIComponent(opened)}&title=`
    await vi.waitFor(() => expect(vi.mocked(openPage).mock.calls).toEqual(opened ? [[url]] : []))
  })

  test('go to the parent when it asks for them, badges with those beside them', async () => {
    const linkStyles = { '#agent-cite-c1': '', '#agent-cite-c2': '' }
    const badges = '[1](#agent-cite-c1)[2](#agent-cite-c2)[1](#agent-cite-c1)'
    await show(`${badges} [x](a?b&c)\n\n- [2](#agent-cite-c2)`, {
      linkStyles,
      interceptLinks: true,
    })
    // The first paragraph holds links 0 to 3, three badges and the plain link; 4 is the badge in
    // the list.
    for (const index of [1, 3, 4]) find('a', index).click()
    find('a', 4).dispatchEvent(new KeyboardEvent('keydown', { key: 'Enter', bubbles: true }))
    // The group names each target once, in the order of the text, though the first badge is there
    // twice.
    const group = encodeURIComponent('["#agent-cite-c1","#agent-cite-c2"]')
    // The badge in the list stands alone and is told without a group, once for the click and once
    // for the Enter key.
    expect(linkClick.mock.calls).toEqual([
      [`#agent-cite-c2?inline-group=${group}`],
      ['a?b&c'],
      ['#agent-cite-c2'],
      ['#agent-cite-c2'],
    ])
    expect(openPage).not.toHaveBeenCalled()
  })
})

describe('a wide table', () => {
  // Nine columns are wider than the page, so there is something to scroll.
  const table = `|${'a|'.repeat(9)}\n|${'---|'.repeat(9)}\n${`|${'b|'.repeat(9)}\n`.repeat(9)}`
  const left = () => find('.sideways-scroller').scrollLeft

  test('follows a finger to the side, but not one that goes down first', async () => {
    await show(table)
    const start = middleOf(find('td', 20))
    const finger = await putFinger(start)
    // The first direction decides: after going down, the finger's way to the side must not move
    // the table.
    await finger.moveTo({ y: start.y + 60 })
    await finger.moveTo({ x: start.x - 100 })
    await finger.lift()
    // Gives a late scroll the time to show itself.
    await sleep(100)
    expect(left()).toBe(0)
    await swipe(start, { x: start.x - 100 }, 12)
    await vi.waitFor(() => expect(left()).toBeGreaterThan(60))
  })

  test('follows the mouse, and tells of each touch while a text arrives', async () => {
    const touched = vi.fn<(kind: string) => void>()
    const props = {
      streamReveal: true,
      onTableTouchStart: () => touched('start'),
      onTableTouchMove: () => touched('move'),
      onTableTouchEnd: () => touched('end'),
    }
    const redraw = await show(table, props)
    const start = middleOf(find('td', 1))
    const mouse = await pressMouse(start)
    // Five pixels are too few to count as dragging. Once it is dragged, the table follows the
    // whole way of 150, these five included.
    await mouse.moveTo({ x: start.x - 5 }, 1)
    expect(left()).toBe(0)
    await mouse.moveTo({ x: start.x - 150 })
    await mouse.lift()
    expect(left()).toBe(150)
    // How many moves are told may vary, so only the kinds are compared.
    expect(new Set(touched.mock.calls.flat())).toEqual(new Set(['start', 'move', 'end']))
    // Text that arrives behind the table must not throw it back to its left edge.
    await redraw({ markdownStr: `${table}\n\nmore` })
    expect(left()).toBe(150)
  })

  test('tells of the end of a touch also when another text takes its place', async () => {
    const ended = vi.fn<() => void>()
    const redraw = await show(table, { streamReveal: true, onTableTouchEnd: ended })
    const finger = await putFinger(middleOf(find('td')))
    expect(ended).not.toHaveBeenCalled()
    // The finger is still down when the table goes, so no lifting could tell of the end.
    await redraw({ markdownStr: 'Text' })
    expect(ended).toHaveBeenCalledOnce()
    await finger.lift()
  })

  test('leaves a swipe to the pager around it when it has room', async () => {
    const turned = vi.fn<(page: number) => void>()
    // Two short columns fit into the page, so the table has nothing to scroll.
    const markdownStr = '|a|b|\n|---|---|\n|1|2|'
    const pages = () => [h('div', [h(UniMarkdown, { markdownStr })]), h('div')]
    draw(PagerView, { current: 0, onChange: turned }, pages)
    await vi.waitFor(() => find('td'))
    const start = middleOf(find('td', 1))
    await swipe(start, { x: start.x - 250 })
    await vi.waitFor(() => expect(turned).toHaveBeenCalledWith(1, 'touch'))
    expect(left()).toBe(0)
  })
})
