/*
 * Checks how parsed Markdown is cut into segments, which segment objects survive an update, and
 * the estimated pixel widths of tables and code.
 */
import { expect, test } from 'vitest'
import { markdownBlockGrouper } from './blockGrouper'
import { markdownParser, parseMarkdown } from './markdownParser'

const table = '|a|\n|---|\n'
const code = '```\nx\n```\n'

test.each([
  ['', ''],
  ['a\n\n# b', 'text'],
  [`a\n\n${table}`, 'text table'],
  [`${code}${code}b\n\nc\n\n${table}d`, 'code code text table text'],
])('%j is cut into: %s', (text, expected) => {
  const views = markdownBlockGrouper().update(parseMarkdown(text))
  const kinds = views.map((view) =>
    view.tableColumns ? 'table' : view.codeWidth ? 'code' : 'text',
  )
  expect(kinds.join(' ')).toBe(expected)
})

test('segments stay the same objects until they change', () => {
  const parse = markdownParser()
  const { update } = markdownBlockGrouper()
  const before = update(parse(`a\n\n${table}\nb\n\n${code}c`))
  const after = update(parse(`a\n\n${table}|x|\n\nb\n\n${code}c`))
  // The five segments are text, table, text, code, text. Only the table gained a row, so only
  // index 1 is a new object.
  expect(after.map((view, key) => view === before[key])).toEqual([true, false, true, true, true])
  expect(update(parse(`a\n\n${table}|x|\n\nb`)).map((view, key) => view === after[key])).toEqual([
    true,
    true,
    true,
  ])
})

// A cell takes 25 px plus 10 or 15 per character, kept within 60 to 240, and the table adds 2. So
// ten digits give 125, ten wide characters 175, together 302; fifteen wide ones would need 250 and
// stop at 240.
test.each([
  ['|a| |\n|---|---|', [60, 60], 122],
  ['|0123456789|一二三四五六七八九十|\n|---|---|', [125, 175], 302],
  [`|a|\n|---|\n|a|${'字'.repeat(15)}|`, [60, 240], 302],
])('%j has columns of %j px', (text, widths, whole) => {
  const [view] = markdownBlockGrouper().update(parseMarkdown(text))
  expect(view).toMatchObject({ tableColumnWidths: widths, tableWidth: whole })
})

// Forty columns give 9 * 40 + 24 = 384, with `<` counted once although it is escaped in the tree.
// A tab and a wide character give 4 + 2 columns, so 78.
test.each([
  ['0'.repeat(40), 384],
  [`a\n<${'0'.repeat(39)}`, 384],
  ['\t字', 78],
])('code %j is %i px wide', (text, codeWidth) => {
  const [view] = markdownBlockGrouper().update(parseMarkdown(`\`\`\`\n${text}`))
  expect(view).toMatchObject({ codeWidth })
})
