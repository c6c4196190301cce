/** The look of each kind of element. */
export type MarkdownStyles = ReturnType<typeof stylesAround>

/**
 * The texts passed in must end with a semicolon, since more declarations are appended to them.
 * Both looks are built once and shared: `looksSame` compares `styles` by identity, so an equal
 * copy would count as another look.
 */
export const normalStyles = stylesAround('font-size: 17px; line-height: 26px; color: #000000;', 16)
/**
 * Differs from the normal look in the base text and in the gaps around headings and below
 * paragraphs; the other styles are the same in both.
 */
export const compactStyles = stylesAround('font-size: 14px; line-height: 22px; color: #22282F;', 4)

/** `text` is the look of everything without one of its own, the gap lies between blocks, in px. */
function stylesAround(text: string, blockGap: number) {
  // The gap stands above and below a heading, 16px or 4px, whereas a paragraph has it below only.
  const title = `font-size: 19px; font-weight: bold; margin: ${blockGap}px 0; color: #000000; line-height: 28px;`
  const subtitle = `font-size: 17px; font-weight: bold; margin: ${blockGap}px 0; color: #000000; line-height: 26px;`
  // `parseInline` looks styles up by the kind of construct, so the keys strong, em, del, code and
  // a must match those names. `blockGap` is also given as a number, because lists turn it into the
  // height of a spacer.
  return {
    text,
    blockGap,
    root: `${text} padding: 0; margin: 0; overflow: hidden;`,
    h1: title,
    h2: title,
    h3: subtitle,
    h4: subtitle,
    h5: subtitle,
    h6: subtitle,
    p: `${text} margin: 0 0 ${blockGap}px;`,
    code: 'background-color: #dddddd; padding: 2px 4px; border-radius: 3px; font-family: monospace; font-size: 14px; color: #000000;',
    fencedCode:
      'background-color: #f6f8fa; padding: 2px 4px; border-radius: 3px; font-family: monospace; font-size: 15px; color: #555555;',
    pre: 'background-color: #f6f8fa; padding: 12px; border-radius: 6px; overflow-x: auto; margin: 0 0 14px; font-family: monospace; font-size: 15px; line-height: 1.6;',
    blockquote:
      'font-size: 17px; line-height: 26px; border-left: 2px solid #dddddd; padding-left: 12px; margin: 8px 0 16px; color: #888888;',
    hr: 'height: 1px; margin: 16px 0; padding: 0; border-top: 1px solid #e5e5e5; font-size: 1px; line-height: 1px;',
    strong: 'font-weight: bold;',
    em: 'font-style: italic;',
    del: 'text-decoration-line: line-through; color: #999;',
    a: 'color: #007bff; text-decoration-line: underline; cursor: pointer;',
    table:
      'margin: 0 0 14px; font-size: 15px; border-collapse: collapse; width: 100%; border: 1px solid #ddd;',
    tr: 'border-bottom: 1px solid #ddd;',
    trLast: 'border-bottom: none;',
    th: 'padding: 9px 10px; border: 1px solid #ddd; font-size: 15px; line-height: 1.6; font-weight: bold; color: #333; background-color: #f8f9fa; text-align: left;',
    td: 'padding: 9px 10px; border: 1px solid #ddd; font-size: 15px; line-height: 1.6; color: #333;',
  }
}
