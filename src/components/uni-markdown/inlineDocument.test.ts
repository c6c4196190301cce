/*
 * Feeds Markdown through the real parser and checks the paragraphs and runs built from it. The
 * expected numbers therefore depend on the parser's default styles as well as on the conversion,
 * and a change to either can break them.
 */
import { expect, test } from 'vitest'
import { buildInlineDocument, type InlineParagraph } from './inlineDocument'
import { resolveLineHeight } from './inlineStyle'
import { parseMarkdown } from './markdownParser'

const badge = 'font-size: 10px; font-weight: 500; padding: 0 2px; border: 1px solid #DFE0E6;'
/**
 * Only `#a` and `#b` have a style and so become badges; `#a` also has a label, which replaces the
 * link's text.
 */
const linkStyles = { '#a': badge, '#b': `--badge-icon:web-source;width: 30px;${badge}` }

function paragraphsOf(text: string) {
  return buildInlineDocument(parseMarkdown(text), linkStyles, { '#a': '[1]' }, true).paragraphs
}

test.each<[string, Partial<InlineParagraph>]>([
  ['# a', { lineHeight: 28, before: 0, after: 16 }],
  ['a', { lineHeight: 26, before: 0, after: 16, indent: 0, quote: false, rule: false }],
  [
    '---',
    { rule: true, lineHeight: 1, before: 16, after: 16, borderWidth: 1, borderColor: '#e5e5e5' },
  ],
  [
    '> a',
    { quote: true, indent: 12, before: 8, after: 16, borderWidth: 2, borderColor: '#dddddd' },
  ],
  ['```\na\n b\n```', { codeBlock: true, lineHeight: 24, before: 0, after: 0 }],
  [
    '- a\n- b',
    {
      lineHeight: 26,
      after: 2,
      indent: 20,
      list: { markerWidth: 20, markerInset: 6, markerLineHeight: 23, bodyFontSize: 17 },
    },
  ],
  ['1. a\n\nb', { after: 16, indent: 26, list: expect.objectContaining({ markerInset: 0 }) }],
])('%j', (text, expected) => {
  expect(paragraphsOf(text)[0]).toMatchObject(expected)
})

test('runs carry the look and the target of their text', () => {
  const [paragraph] = paragraphsOf('&lt; **b *c* d**\n`<d>` ~~e~~ [f](https://x.y/?a&b)')
  const runs = paragraph?.runs.map(({ text, bold, italic, monospace, strike, underline, href }) => {
    const flags = { bold, italic, monospace, strike, underline }
    return [text, ...Object.entries(flags).flatMap(([name, isOn]) => (isOn ? name : [])), href]
  })
  // Text is unescaped exactly once: a typed `&lt;` stays those four characters and `<d>` appears
  // as written. The link's target keeps its escaped `&amp;`.
  expect(runs).toEqual([
    ['&lt; ', ''],
    ['b ', 'bold', ''],
    ['c', 'bold', 'italic', ''],
    [' d', 'bold', ''],
    ['\n', ''],
    ['<d>', 'monospace', ''],
    [' ', ''],
    ['e', 'strike', ''],
    [' ', ''],
    ['f', 'underline', 'https://x.y/?a&amp;b'],
  ])
})

test('a list item is its marker, a tab and its text', () => {
  const [item] = paragraphsOf('1. **a**')
  expect(item?.runs.map(({ text }) => text)).toEqual(['1.', '\t', 'a'])
})

test('badges name those beside them', () => {
  const [several, single] = paragraphsOf('[x](#a)[2](#b)[y](#a)\n\n[2](#b) [z](#c)')
  // `#a` stands twice in the paragraph but is listed once, in order of first appearance.
  const group = `?inline-group=${encodeURIComponent('["#a","#b"]')}`
  expect(several?.runs.map(({ text, href }) => text + href)).toEqual([
    `[1]#a${group}`,
    `2#b${group}`,
    `[1]#a${group}`,
  ])
  // A lone badge gets no suffix, and `#c`, which has no style, stays an ordinary link outside the
  // group.
  expect(single?.runs.map(({ href }) => href)).toEqual(['#b', '', '#c'])
  // Padding comes from the second word of `0 2px`, and the height is 14 + 2 * 0. Margin and radius
  // are not in the style and fall back to 2 and 4, while the baseline is the size of the
  // surrounding text.
  expect(several?.runs[1]).toMatchObject({
    fontSize: 10,
    bold: true,
    badge: {
      background: '',
      border: '#DFE0E6',
      radius: 4,
      padding: 2,
      margin: 2,
      height: 14,
      minWidth: 30,
      baselineFontSize: 17,
      icon: 'web-source',
    },
  })
})

// A bare number multiplies the font size, 1.6 * 15 = 24, and a percentage does the same, 150% of
// 16 = 24. A missing value still gives a usable height.
test.each([
  ['26px', 17, 26],
  ['1.6', 15, 24],
  ['150%', 16, 24],
  [undefined, 15, 25],
])('the line height %s at %i px is %i px', (value, fontSize, expected) => {
  expect(resolveLineHeight(value, fontSize)).toBe(expected)
})
