/*
 * Checks pulling to refresh, the limit of a pull and the footer of the scroll view. The component
 * does not keep the refresh state itself: it emits events, and the list in `drawList` turns them
 * into props and hands these back. A refresh therefore runs in a circle, from the pull through the
 * owner's state to the header text.
 */
import { expect, test, vi } from 'vitest'
import { page } from 'vitest/browser'
import { computed, defineComponent, h, reactive } from 'vue'
import { setAppLocale } from '@/common/i18n'
import { draw } from '@/testing/draw'
import { pressMouse, putFinger, swipe } from '@/testing/touch'
import UniScrollView from './uni-scroll-view.vue'

setAppLocale('en-US')

const middle = { x: 195, y: 300 }
const rows = () => h('div', { style: 'height: 2000px; user-select: none' })

test.each([
  ['finger', putFinger],
  ['mouse', pressMouse],
])('pulled down by a %s, a list refreshes and says so', async (_, press) => {
  const { events, load } = drawList()
  const pointer = await press(middle)
  // The pointer has moved 40 px, and the list asks for more than 40 before it changes the header;
  // at 420 it has moved 120.
  await pointer.moveTo({ y: 340 })
  await expectHeader('Pull to refresh')
  await pointer.moveTo({ y: 420 })
  await expectHeader('Release to refresh')
  await pointer.lift()
  await expectHeader('Refreshing')

  load.end()
  await expectHeader('')
  await expectHeader('Pull to refresh')
  expect(events).toEqual(['refresh', 'restore'])
})

test('a pull given up changes nothing', async () => {
  const { events } = drawList()
  await swipe(middle, { y: 340 })
  await vi.waitFor(() => expect(events).toEqual(['abort']))
  await expectHeader('Pull to refresh')
})

test.each([
  ['100px', 100],
  [' 60.5px', 60.5],
  [-20, 0],
  ['far', 100],
])('the longest pull of %j is %d px', async (refresherMaxDragDistance, longest) => {
  const pulls: number[] = []
  const onRefresherpulling = ({ detail }: { detail: { dy: number } }) => pulls.push(detail.dy)
  draw(UniScrollView, { refresherMaxDragDistance, onRefresherpulling }, rows)
  // A way of 500 px exceeds each limit in the table, so the largest reported pull is the limit
  // itself. With no report at all the maximum would be -Infinity, so the limit 0 must be reported,
  // too.
  await swipe(middle, { y: 800 })
  expect(Math.max(...pulls)).toBe(longest)
})

test.each([
  [0, null, 0],
  [1, 'Loading...', 1],
  [2, 'No more', 0],
])('with the state %d, the list ends in %j', (loadMoreState, text, rings) => {
  draw(UniScrollView, { loadMoreState }, rows)
  const footer = document.querySelector('.refresh-bottom')
  // The `null` stands for a footer that is not drawn, as opposed to one without text.
  expect(footer?.textContent.trim() ?? null).toBe(text)
  expect(document.querySelectorAll('.refresh-bottom__loading')).toHaveLength(rings)
})

/** A list as its pages use it: they keep the state and hand it down. */
function drawList() {
  const events: string[] = []
  const list = reactive({ pulled: 0, isRefreshing: false, isDone: false })
  const refreshState = computed(() => {
    // The order matters: `pulled` can still be above 40 when the refresh is done, and asked first
    // it would bring back the header for releasing.
    if (list.isDone) return 3
    if (list.isRefreshing) return 2
    return list.pulled > 40 ? 1 : 0
  })
  const isBack = () => Object.assign(list, { pulled: 0, isDone: false })
  const List = defineComponent(() => () => {
    const props = {
      refreshState: refreshState.value,
      refresherTriggered: list.isRefreshing,
      onRefresherpulling: ({ detail }: { detail: { dy: number } }) => (list.pulled = detail.dy),
      onRefresherrefresh: () => {
        events.push('refresh')
        list.isRefreshing = true
      },
      onRefresherrestore: () => {
        events.push('restore')
        isBack()
      },
      onRefresherabort: () => {
        events.push('abort')
        isBack()
      },
    }
    return h(UniScrollView, props, rows)
  })
  draw(List, {})
  // Dropping the trigger lets the component go back; its `restore` then resets the list, and the
  // blank header gives way to the first one.
  const end = () => Object.assign(list, { isRefreshing: false, isDone: true })
  return { events, load: { end } }
}

/**
 * The anchors make the whole text count. Without them an empty `text` would match any header.
 */
async function expectHeader(text: string) {
  await expect
    .element(page.getByRole('status', { includeHidden: true }))
    .toHaveTextContent(new RegExp(`^\\s*${text}\\s*$`))
}
