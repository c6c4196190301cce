/** A tree of text and elements. Its texts are escaped: "&lt;" stands for "<". */
export type RichTextNode = { text: string } | RichTextElement

export interface RichTextElement {
  name: RichTextName
  attrs: RichTextAttributes
  children: readonly RichTextNode[]
}

type RichTextName =
  | 'div'
  | `h${1 | 2 | 3 | 4 | 5 | 6}`
  | 'p'
  | 'br'
  | 'hr'
  | 'pre'
  | 'code'
  | 'blockquote'
  | 'ul'
  | 'ol'
  | 'li'
  | 'table'
  | 'tr'
  | 'th'
  | 'td'
  | 'span'
  | 'strong'
  | 'b'
  | 'em'
  | 'i'
  | 'del'
  | 'a'
  | 'img'

type RichTextAttributes = { [name in 'style' | 'href' | 'src' | 'width' | 'height']?: string }

/**
 * Takes undefined too, so that a lookup past the end of a list needs no check of its own.
 */
export function isElement(node: RichTextNode | undefined): node is RichTextElement {
  return node !== undefined && 'name' in node
}

/**
 * The ampersand comes last, so that nothing is unescaped twice: "&amp;lt;" becomes "&lt;", whereas
 * the other order would make it "<".
 */
export function unescapeHtml(text: string): string {
  return text.replaceAll('&lt;', '<').replaceAll('&gt;', '>').replaceAll('&amp;', '&')
}

/**
 * Order counts. Shared lists and nodes are equal at once, which spares walking through unchanged
 * branches.
 */
export function isSameTree(a: readonly RichTextNode[], b: readonly RichTextNode[]): boolean {
  if (a === b) return true
  return a.length === b.length && a.every((node, index) => isSameNode(node, b[index]))
}

/**
 * A text never equals an element, and nothing equals a missing node.
 */
function isSameNode(a: RichTextNode, b: RichTextNode | undefined): boolean {
  if (a === b) return true
  if (!isElement(a) || !isElement(b)) {
    return !isElement(a) && b !== undefined && !isElement(b) && a.text === b.text
  }
  return a.name === b.name && isSameLook(a.attrs, b.attrs) && isSameTree(a.children, b.children)
}

/**
 * Compares plain strings: "color:red" and "color: red" differ. An absent attribute equals one that
 * is undefined.
 */
export function isSameLook(a: RichTextAttributes, b: RichTextAttributes): boolean {
  return (
    a.style === b.style &&
    a.href === b.href &&
    a.src === b.src &&
    a.width === b.width &&
    a.height === b.height
  )
}
