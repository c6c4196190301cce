/*
 * Turns the blocks of a document into markup, one element for each block and in the same order.
 * Tables are built in `documentHtml` itself, and everything else goes to `paragraph`. The texts
 * are escaped by `html`, so characters such as `<` in a document show up as written. The kinds end
 * up as class names, which the page's styles rely on.
 */
import { html } from 'hono/html'
import { piecesOf, type Block, type Paragraph } from '../documents/block.ts'

/** A document as a part of a page. */
export function documentHtml(blocks: Block[]) {
  return blocks.map((block) => {
    if (block.kind !== 'table') return paragraph(block)
    const rows = block.rows.map((row, index) => {
      // A plain table has its headings down the first column, any other along the first row. With
      // two rows of three cells that makes two `th` in the first case and three in the second.
      const cells = row.map((text, column) =>
        (block.isPlain ? column === 0 : index === 0)
          ? html`<th>${text}</th>`
          : html`<td>${text}</td>`,
      )
      return html`<tr>
        ${cells}
      </tr>`
    })
    return html`<table>
      ${rows}
    </table>`
  })
}

function paragraph(block: Paragraph) {
  const { kind, language, level = 0, number } = block
  // Bold goes around italic, so a piece with both becomes `<strong><em>…</em></strong>`. A piece
  // with neither stays a string and is escaped when it is set in.
  const text = piecesOf(block).map((piece) => {
    const inner = piece.isItalic ? html`<em>${piece.text}</em>` : piece.text
    return piece.isBold ? html`<strong>${inner}</strong>` : inner
  })
  // The three kinds of headings return early, so they get no indent, no mark and no language of
  // their own.
  if (kind === 'title') return html`<h1>${text}</h1>`
  if (kind === 'heading') return html`<h2>${text}</h2>`
  if (kind === 'subheading') return html`<h3>${text}</h3>`
  // A point with number 3 starts with "3. ", one without a number, or with 0, with "• ". Other
  // kinds get no mark.
  const mark = kind === 'point' ? `${number ? `${number}.` : '•'} ` : ''
  // Blanks and lines count in the words alone, not in this template.
  const words = html`<span>${mark}${text}</span>`
  // Each level moves the paragraph 20px to the right, so level 2 stands at 40px. An empty `lang`
  // tells the browser that the language is unknown, instead of letting it inherit the article's.
  return html`<p class="${kind}" lang="${language ?? ''}" style="margin-left: ${level * 20}px">
    ${words}
  </p>`
}
