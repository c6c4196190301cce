/*
 * Draws the preview in a browser and watches what comes out of its nested frames: the heights that
 * a chart tells, and the page built for sources without scripts. showChart plays the parent that
 * gives the chart the height it asks for. The last cases skip the drawing and look at the built
 * document alone.
 */
import { expect, test, vi } from 'vitest'
import { ref } from 'vue'
import { draw } from '@/testing/draw'
import { middleOf, tap } from '@/testing/touch'
import HtmlChartPreview from './html-chart-preview.vue'
import { buildHtmlPreviewDocument } from './previewDocument'

/** As high as it says itself, like a chart in an answer. */
function showChart(source: string) {
  const height = ref(440)
  // Feeds the wanted height back as the style, which resizes the frame and may make the page
  // measure itself again.
  const onHeight = vi.fn<(wanted: number) => void>((wanted) => {
    height.value = wanted
    redraw({ style: { height: `${wanted}px` } })
  })
  const style = { height: '440px' }
  const options = { autoHeight: true, passThrough: true, style, onHeight }
  const redraw = draw(HtmlChartPreview, { source, title: 'Chart', ...options })
  return { height, onHeight }
}

const block = (height: number) => `<div id="block" style="height: ${height}px"></div>`

// The margins count too: 10 + 600 + 20 = 630, and 10 + 900 + 20 = 930 once the tap has made the
// block higher.
test('a chart is as high as what it shows, also after a tap on it', async () => {
  const grow = `<script>onclick = () => (block.style.height = '900px')</script>`
  const { height } = showChart(`<body style="margin: 10px 0 20px">${block(600)}${grow}`)
  await expect.poll(() => height.value).toBe(630)
  await tap(middleOf(document.querySelector('.html-chart-preview') as HTMLElement))
  await expect.poll(() => height.value).toBe(930)
})

// The padding comes on top of 100vh, so in a frame of 440 the page is 440 + 20 = 460 high.
// Following it again at 460 would give 480, and so on without end.
test('one that grows with its frame comes to an end', async () => {
  const { height, onHeight } = showChart(
    `<body style="margin: 0; padding: 10px; min-height: 100vh">${block(100)}`,
  )
  await expect.poll(() => height.value).toBe(460)
  // Leaves time for further reports, since a second one would be the start of that endless growth.
  await new Promise((resolve) => setTimeout(resolve, 600))
  expect(onHeight.mock.calls).toEqual([[460]])
})

// The messages arrive in the order sent, so 32768 as the first height reported shows that zero, a
// fraction, a string and 32769 were dropped before it.
test('heights that no chart has are ignored', async () => {
  const tells = [0, 1.5, '500', 32_769, 32_768]
    .map(
      (height) =>
        `parent.postMessage({ type: 'voxiny:chart-height', height: ${JSON.stringify(height)} }, '*')`,
    )
    .join('\n')
  const { onHeight } = showChart(`<body style="display: none"><script>${tells}</script>`)
  await expect.poll(() => onHeight.mock.calls[0]).toEqual([32_768])
})

// The JSON block counts as data, so this source takes the path without scripts.
test('a page without scripts gets none, and nothing that leads out of it', async () => {
  const source = `<h1>Notes</h1>
    <script type="application/json">{}</script>
    <meta http-equiv="refresh" content="0; url=https://example.com">
    <iframe src="https://example.com"></iframe>
    <a href="https://example.com">out</a> <a href="#end">down</a>`
  draw(HtmlChartPreview, { source, title: 'Notes' })
  // Two frames deep: the component's own frame holds the built document, whose frame holds the
  // page. Either may not be there yet, hence the polling.
  const frame = () =>
    document
      .querySelector<HTMLIFrameElement>('.html-chart-preview iframe')
      ?.contentDocument?.querySelector('iframe')
  await expect.poll(() => frame()?.srcdoc).toContain('<h1>Notes</h1>')
  const { srcdoc = '', sandbox } = frame() ?? {}
  // An empty sandbox attribute is the strictest one: it allows no scripts.
  expect(sandbox?.value).toBe('')
  expect(srcdoc).toContain('<a>out</a> <a href="about:srcdoc#end">down</a>')
  expect(srcdoc).not.toMatch(/<iframe|refresh/)
})

// Case, spaces around the type and other attributes that end in "type" must not mislead the check,
// nor must a tag whose name merely begins with "script".
test.each([
  ['<script>run()</script>', true],
  ['<SCRIPT src=a.js type=" Module ">', true],
  ["<script data-type='x' type='text/javascript'>", true],
  ['<script type="application/json">{}</script>', false],
  ['<scripted>', false],
])('%s counts as a script: %s', (source, isScripted) => {
  const page = buildHtmlPreviewDocument({ source, title: '', locale: 'en-US', autoHeight: false })
  expect(page.includes('sandbox="allow-scripts"')).toBe(isScripted)
})
