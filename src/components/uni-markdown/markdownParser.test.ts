/*
 * Checks the parser from text to tree: which blocks, lists and inline marks come out, which
 * objects survive a change of the text, and how long extreme input takes. Trees are mostly
 * compared as short outlines, which leave styles out, so the tests that depend on a style read it
 * from the nodes. The tests on changing texts keep one parser and feed it successive states, since
 * its memory lives in that parser; the others start afresh through `parseMarkdown`.
 */
import { describe, expect, test, vi } from 'vitest'
import { isElement, type RichTextNode } from '@/platform/surfaces/richText'
import { markdownParser, parseMarkdown } from './markdownParser'
import { compactStyles, normalStyles } from './markdownStyles'
import { normalizeLineBreaks, prepareMarkdownText } from './markdownText'

/** A tree as a short text: elements as name(children), a text as it is. */
function outline(nodes: readonly RichTextNode[]): string {
  // "**a** b" within a paragraph reads p(strong(a) b). Attributes don't appear, and texts are
  // shown escaped as they stand in the tree.
  return nodes
    .map((node) => (isElement(node) ? `${node.name}(${outline(node.children)})` : node.text))
    .join('')
}

const blocksOf = (text: string) => parseMarkdown(text)[0].children

/** The items of the first list: depth, marker and text. */
function itemsOf(text: string) {
  // Takes the first element among the blocks as the list, so a case has to begin with its list.
  const [list] = blocksOf(text).filter(isElement)
  return list?.children.filter(isElement).map((item) => {
    // Turns the padding back into a depth: `itemNode` gives 20px for each level, so 40px means 2.
    const depth = Number(/padding-left: (\d+)px/.exec(item.attrs.style ?? '')?.[1]) / 20
    const [table] = item.children.filter(isElement)
    // Unwraps the one-row table: tr(td(1.)td(a)) becomes "1. a", and tr(td(span(●))td(a)) becomes
    // "● a".
    return `${depth} ${outline(table?.children ?? []).replace(/^tr\(td\((?:span\()?(.+?)\)?\)td\((.*)\)\)$/, '$1 $2')}`
  })
}

describe('blocks', () => {
  // Several cases mark limits: a heading has one to six # and a blank, an ordered item can't be 0,
  // a fence is closed by its own mark only, and a table needs as many dash cells as header cells,
  // each with three dashes. Body rows may be shorter or longer than the header.
  test.each([
    ['', ''],
    ['# a', 'h1(a)'],
    ['#  a ', 'h1(a)'],
    ['####### a', 'p(####### a)'],
    ['#a', 'p(#a)'],
    ['a\n---', 'p(a)div(\u200b)'],
    ['___', 'div(\u200b)'],
    ['+ a', 'p(+ a)'],
    ['0. a', 'p(0. a)'],
    ['a\nb\n\nc', 'p(abr()b)p(c)'],
    ['a\r\nb\rc\\nd<br />e\u2028f', 'p(abr()bbr()cbr()dbr()ebr()f)'],
    ['\u3000a  \n\tb', 'p(\u3000abr()\tb)'],
    ['<b>x</b> & <Br>', 'p(&lt;b&gt;x&lt;/b&gt; &amp; &lt;Br&gt;)'],
    ['> a\n>  b\n> > c\nd', 'blockquote(a  b &gt; c)p(d)'],
    ['```ts\n  a <b>\n\n```\nb', 'pre(code(  a &lt;b&gt;\n))p(b)'],
    ['~~~\na\n```\nb', 'pre(code(a\n```\nb))'],
    ['```', 'pre(code())'],
    ['|a|b|\n|---|:---:|\n|1|\n| |\n|1|2|3|', 'table(tr(th(a)th(b))tr(td(1))tr(td(1)td(2)td(3)))'],
    ['|a|b|\n|---|', 'p(|a|b|br()|---|)'],
    ['|a|\n|--|', 'p(|a|br()|--|)'],
    ['| |\n|---|', 'p(| |br()|---|)'],
    ['a\n|b|\n|---|', 'p(a)table(tr(th(b)))'],
  ])('%j', (text, expected) => {
    expect(outline(blocksOf(text))).toBe(expected)
  })
})

describe('lists', () => {
  // Numbers are counted anew whatever was written, blank lines don't end a list, and any other
  // line without a marker does. In "- - -" the blanks keep it from being a rule, so it is an item
  // with the text "- -".
  test.each([
    ['3. a\n7. b', ['0 1. a', '0 2. b']],
    ['1. a\n- b\n1. c', ['0 1. a', '0 ● b', '0 1. c']],
    ['- a\n    - b\n  - c', ['0 ● a', '1 ◦ b', '1 ◦ c']],
    ['- a\n\t1. b\n\t2. c\n- d', ['0 ● a', '1 1. b', '1 2. c', '0 ● d']],
    ['- a\n\n\n- b\n\nc', ['0 ● a', '0 ● b']],
    ['- - -', ['0 ● - -']],
    ['-', ['0 ● ']],
    ['- a\nb\n- c', ['0 ● a']],
    ['- a\n***\n- b', ['0 ● a']],
  ])('%j', (text, expected) => {
    expect(itemsOf(text)).toEqual(expected)
  })

  test('deep ones leave room for their text', () => {
    // Each line is indented one blank more than the one before, so the last has depth 29, and its
    // padding stops at 8 × 20px.
    const lines = Array.from({ length: 30 }, (_, depth) => `${' '.repeat(depth)}- a`)
    expect(itemsOf(lines.join('\n'))?.at(-1)).toBe('8 ◦ a')
  })

  test('the room below an item depends on what follows it', () => {
    // Gives the margin of the list and the height of the spacer below its last item, undefined
    // when there is no spacer.
    const lastOf = (text: string) => {
      const [list] = blocksOf(text).filter(isElement)
      const [item] = list?.children.filter(isElement).slice(-1) ?? []
      const [, spacer] = item?.children.filter(isElement) ?? []
      return [list?.attrs.style, spacer?.attrs.style?.match(/\d+px/)?.[0]]
    }
    expect(lastOf('- a')).toEqual(['margin: 0 0 12px;', undefined])
    // 16px is the `blockGap` of `normalStyles`, found as the first px value in the spacer's style.
    expect(lastOf('- a\n\nb')).toEqual(['margin: 0 0 12px;', '16px'])
    expect(lastOf('- a\n# b')).toEqual(['margin: 0 0 12px;', undefined])
    expect(lastOf('- a\n---')).toEqual(['margin: 0;', undefined])
  })
})

describe('inline marks', () => {
  // Bold without an end keeps all that follows plain, while a single star without one lets later
  // code through. A bracket that begins no link holds back later links until another construct has
  // carried the position past it.
  test.each([
    ['**a *b* c** ~~d~~ `**e**`', 'strong(a em(b) c) del(d) code(**e**)'],
    ['*a **b** c*', 'em(a )em(b)em( c)'],
    ['**a `b`', '**a `b`'],
    ['a \\*b*', 'a \\em(b)'],
    ['*a `b`', '*a code(b)'],
    ['a****', 'astrong()'],
    ['[a](b)[c](d)', 'a(a)a(c)'],
    ['[a] [b](c)', '[a] [b](c)'],
    ['[a] `x` [b](c)', '[a] code(x) a(b)'],
    ['![a](b', '![a](b'],
    ['![a](b)', '!a(a)'],
    ['[a](constructor)[b](__proto__)', 'a(a)a(b)'],
  ])('%j', (text, expected) => {
    expect(outline(blocksOf(text))).toBe(`p(${expected})`)
  })

  test('end after 200 of them', () => {
    // The limit is 200 constructs in one text, so the 201st keeps its backticks.
    expect(outline(blocksOf('`a`'.repeat(201)))).toBe(`p(${'code(a)'.repeat(200)}\`a\`)`)
  })

  test('a link with a style of its own is a badge', () => {
    // The icon appears because the style contains the `--badge-icon` declaration, and the label
    // "7" replaces the written "1".
    const look = {
      styles: normalStyles,
      linkStyles: { '#x': 'color: red;--badge-icon:web-source;' },
      linkLabels: { '#x': '7' },
    }
    const [paragraph] = parseMarkdown('[1](#x)', look)[0].children
    expect(paragraph).toMatchObject({
      children: [
        {
          name: 'a',
          attrs: { href: '#x', style: 'text-decoration:none;text-decoration-line:none;' },
          children: [
            {
              name: 'span',
              attrs: { style: 'color: red;--badge-icon:web-source;' },
              children: [
                { name: 'img', attrs: { src: '/static/agent-files/web-source.png', width: '10' } },
                { text: '7' },
              ],
            },
          ],
        },
      ],
    })
  })
})

test('a text that cannot be parsed is shown as it is', () => {
  const logged = vi.spyOn(console, 'error').mockReturnValue()
  // `Object.hasOwn` runs this trap as soon as a link's style is looked up, so parsing throws
  // halfway. The result then holds the whole text in one paragraph, escaped, with the line break
  // as a blank and the marks left in.
  const broken = new Proxy(
    {},
    {
      getOwnPropertyDescriptor() {
        throw new Error('no such luck')
      },
    },
  )
  const look = { styles: normalStyles, linkStyles: broken }
  expect(outline(parseMarkdown('# <a>\n[b](c)', look)[0].children)).toBe('p(# &lt;a&gt; [b](c))')
  expect(logged.mock.lastCall).toContain('parseMarkdown error:')
})

describe('a text that changes', () => {
  const pieces = [
    '# ',
    '## a',
    '\n',
    '\n\n',
    '- ',
    '  - x',
    '1. ',
    '> ',
    '|a|b|',
    '|---|---|',
    '|',
    '---',
    '```',
    '~~~',
    '**',
    '*',
    '`',
    '[l](#t)',
    'word ',
    '漢字',
    ' ',
    '\t',
    '\u3000',
    '0. ',
    '\\n',
    '<br>',
  ]

  test('gives what it gives by itself, whatever was parsed before', () => {
    // A fixed seed makes every run go through the same texts, so a failure can be repeated. The
    // products stay below 2^53 and are therefore exact.
    let seed = 7
    const random = (below: number) => (seed = (seed * 48_271) % 2_147_483_647) % below
    for (let round = 0; round < 300; round++) {
      const parse = markdownParser()
      let text = ''
      for (let step = 0; step < 25; step++) {
        text += pieces[random(pieces.length)]
        // About one step in eight cuts the text back to a random shorter length, so states don't
        // only grow.
        if (!random(8)) text = text.slice(0, random(text.length))
        const styles = random(10) ? normalStyles : compactStyles
        const linkStyles = random(10) ? undefined : { '#t': 'color: red' }
        // A new object at each step, so `update` reads from the start and hands its memory only
        // those blocks that `looksSame` accepts.
        const look = { styles, linkStyles }
        // The parser expects prepared text, while `parseMarkdown` prepares it itself.
        const tree = parse(prepareMarkdownText(text), look)
        // The text stands on both sides so that a failure shows which one it was.
        expect({ text, tree }).toEqual({ text, tree: parseMarkdown(text, look) })
      }
    }
  })

  test('keeps the blocks that stay as they were', () => {
    const parse = markdownParser()
    const before = parse('# a\n\nb\n\n- c\n- d\n\ne')[0].children
    const after = parse('# a\n\nb\n\n- c\n- d\n\ne f\n\ng')[0].children
    // `buildListBlock` makes a new div whenever it runs, so the list counts as changed although
    // its lines are the same.
    expect(after.map((block, index) => block === before[index])).toEqual([
      true,
      true,
      false,
      false,
      false,
    ])
    // A change in the first line rules out continuing, yet the unchanged paragraphs are still the
    // same objects.
    const changed = parse('# z\n\nb\n\n- c\n- d\n\ne f\n\ng')[0].children
    expect(changed.map((block, index) => block === after[index])).toEqual([
      false,
      true,
      false,
      true,
      true,
    ])
  })
})

test('a table that grows keeps its rows', () => {
  const parse = markdownParser()
  const rowsOf = (text: string) => parse(text)[0].children.filter(isElement)[0]?.children
  const before = rowsOf('|a|\n|---|\n|b|\n|c|')
  const after = rowsOf('|a|\n|---|\n|b|\n|c|\n|d|')
  // Only row b is kept. Row c was the last one before and no longer is, and the last row has a
  // style of its own.
  expect(after?.map((row, index) => row === before?.[index])).toEqual([false, true, false, false])
})

describe('hostile texts take no longer than others', () => {
  /** More than is ever shown: work that grows with the square takes many seconds, however busy a machine is. */
  const length = 200_000
  test.each([
    '[',
    '[a](',
    '](',
    '*',
    '* ',
    '**a',
    '~~a',
    '`',
    '_',
    '#',
    '# ',
    '|',
    '|a|\n|---|\n',
    '|-',
    '> ',
    '- ',
    '- a\n\n',
    ' ',
    '\n',
    '```\n',
    '1',
    '1.',
    '1. a\n',
    '&',
    '<br',
    '\\',
    '\u3000',
    '\ud83d',
    '[a](#agent-cite-c1)',
    'a\n',
    '`[',
    '*[',
  ])('%j', (piece) => {
    // `repeat` drops the fraction when the length of a piece doesn't divide 200,000.
    const text = piece.repeat(length / piece.length)
    const start = performance.now()
    // Only line breaks are normalized here, because `prepareMarkdownText` would cut the text to
    // 50,000.
    markdownParser()(normalizeLineBreaks(text))
    expect(performance.now() - start).toBeLessThan(5000)
  })
})

test('what joins into one endless character is broken up, and grows at its end only', () => {
  for (const part of ['\u0301', '\u{1f3fd}', '\u200d👩']) {
    const states = Array.from({ length: 100 }, (_, count) =>
      prepareMarkdownText(`👩${part.repeat(count)}`),
    )
    // 99 parts are broken after 32, 64 and 96, which makes four pieces.
    expect(states.at(-1)?.split(' ').length).toBeGreaterThan(3)
    // A blank is added only once a further part follows, so each state begins with the whole state
    // before it. The first is compared with an empty text.
    expect(states.every((state, index) => state.startsWith(states[index - 1] ?? ''))).toBe(true)
  }
  // Real accents and joined emoji stay below 32 parts in a row, so nothing is inserted.
  const written = 'Zá̷͗l̴̈́g̸̑ö́ 👩🏽‍❤️‍💋‍👨🏿👨‍👩‍👧‍👦👨‍👩‍👧‍👦'
  expect(prepareMarkdownText(written)).toBe(written)
})
