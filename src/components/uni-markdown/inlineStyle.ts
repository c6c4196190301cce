/*
 * Works out how text looks inside rich text elements from their names and style attributes. When
 * the result for one element is passed as `around` for its children, sizes and colours carry on
 * until a declaration replaces them, while marks such as bold add up. Declarations are split once
 * into a map, and numbers are read from their values with a fallback.
 */
import { isElement, type RichTextElement, type RichTextNode } from '@/platform/surfaces/richText'

/** How a run of text looks. */
export interface InlineStyle {
  /** In px. */
  fontSize: number
  color: string
  background?: string
  bold: boolean
  italic: boolean
  strike: boolean
  underline: boolean
  monospace: boolean
  /** The target of the link around the text, "" outside links. */
  href: string
}

export const defaultInlineStyle: InlineStyle = {
  fontSize: 16,
  color: '#000000',
  bold: false,
  italic: false,
  strike: false,
  underline: false,
  monospace: false,
  href: '',
}

export type StyleDeclarations = ReadonlyMap<string, string>

/**
 * Splits each piece at its first colon only, so a value may hold more of them. Pieces without a
 * colon are skipped, and of two declarations for one property the later wins.
 */
export function parseStyleDeclarations(style = ''): StyleDeclarations {
  const declarations = new Map<string, string>()
  for (const piece of style.split(';')) {
    const colon = piece.indexOf(':')
    if (colon >= 0) declarations.set(piece.slice(0, colon).trim(), piece.slice(colon + 1).trim())
  }
  return declarations
}

/** The number that a value begins with, whatever its unit. */
export function styleNumber(value = '', fallback = 0): number {
  const number = parseFloat(value)
  return Number.isFinite(number) ? number : fallback
}

/** In px. */
export function resolveLineHeight(value = '', fontSize: number): number {
  // At a font size of 15, "1.6" gives 24, "150%" gives 22.5 and "26px" gives 26. A missing or
  // wordy value such as "normal" gives 25.
  const text = value.trim()
  const number = parseFloat(text)
  if (!Number.isFinite(number)) return fontSize + 10
  if (/^\d+(?:\.\d+)?$/.test(text)) return number * fontSize
  return text.endsWith('%') ? (number * fontSize) / 100 : number
}

/** The look of the text in an element. It adds to what surrounds it and takes nothing away. */
export function resolveInlineStyle(around: InlineStyle, element: RichTextElement): InlineStyle {
  const declarations = parseStyleDeclarations(element.attrs.style)
  const is = (property: string, value: string) => declarations.get(property) === value
  // Without a weight `styleNumber` gives 0, which is below 500, so the element itself adds no
  // bold; "600" does.
  const weight = declarations.get('font-weight')
  return {
    fontSize: styleNumber(declarations.get('font-size'), around.fontSize),
    color: declarations.get('color') ?? around.color,
    background: declarations.get('background-color') ?? around.background,
    bold:
      around.bold ||
      ['strong', 'b'].includes(element.name) ||
      weight === 'bold' ||
      styleNumber(weight) >= 500,
    italic: around.italic || ['em', 'i'].includes(element.name) || is('font-style', 'italic'),
    strike: around.strike || element.name === 'del' || is('text-decoration-line', 'line-through'),
    underline: around.underline || is('text-decoration-line', 'underline'),
    monospace: around.monospace || element.name === 'code' || is('font-family', 'monospace'),
    href: around.href,
  }
}

/**
 * Joins the texts in document order with nothing between them; an element without children adds
 * nothing.
 */
export function richTextPlainText(nodes: readonly RichTextNode[]): string {
  return nodes
    .map((node) => (isElement(node) ? richTextPlainText(node.children) : node.text))
    .join('')
}
