/*
 * Flattens an inline node into runs, each with its complete style, by walking down the tree and
 * resolving the style at every element. A link whose target has an entry among the link styles
 * becomes a single badge run instead, measured from that entry's CSS. Other links pass their
 * target down to the runs inside them.
 */
import {
  isElement,
  unescapeHtml,
  type RichTextElement,
  type RichTextNode,
} from '@/platform/surfaces/richText'
import {
  parseStyleDeclarations,
  resolveInlineStyle,
  richTextPlainText,
  styleNumber,
  type InlineStyle,
} from './inlineStyle'
import { ownText, type LinkTexts } from './markdownLook'

/** A piece of text in one look. */
export interface InlineRun extends InlineStyle {
  text: string
  badge?: InlineBadge
}

/** All lengths in px. */
interface InlineBadge {
  background: string
  border: string
  radius: number
  padding: number
  margin: number
  height: number
  minWidth: number
  /** The size of the text around the badge. */
  baselineFontSize: number
  icon?: 'web-source'
}

export interface LinkLooks {
  linkStyles: LinkTexts
  linkLabels: LinkTexts
}

export function inlineRuns(node: RichTextNode, around: InlineStyle, looks: LinkLooks): InlineRun[] {
  // Empty text makes no run. Entities are resolved here, at the leaf, so they are unescaped just
  // once.
  if (!isElement(node)) return node.text ? [{ ...around, text: unescapeHtml(node.text) }] : []
  const style = resolveInlineStyle(around, node)
  if (node.name === 'br') return [{ ...style, text: '\n' }]
  if (node.name === 'a') style.href = node.attrs.href ?? ''
  // Compared with `undefined` below, so an empty style still makes a badge, built from the
  // fallbacks.
  const badge = node.name === 'a' ? ownText(looks.linkStyles, style.href) : undefined
  // The link's children are not walked, so formatting inside a badge is lost and only its plain
  // text or label remains.
  if (badge !== undefined) return [badgeRun(node, style, badge, looks)]
  return node.children.flatMap((child) => inlineRuns(child, style, looks))
}

function badgeRun(
  link: RichTextElement,
  style: InlineStyle,
  badgeStyle: string,
  { linkLabels }: LinkLooks,
): InlineRun {
  const declarations = parseStyleDeclarations(badgeStyle)
  const number = (property: string, fallback: number) =>
    styleNumber(declarations.get(property), fallback)
  const words = (property: string) => declarations.get(property)?.split(/\s+/) ?? []
  const sideways = (property: string) => {
    // With one word both directions are the same: `3px` gives 3, `0 2px` gives 2, and no value
    // gives 2.
    const [vertical, horizontal = vertical] = words(property)
    return styleNumber(horizontal, 2)
  }
  // The height used when the style names none: a line height of 14 with `3px` padding makes 20.
  const lineHeight = number('line-height', 14) + 2 * styleNumber(words('padding')[0])
  // Badge values replace the inherited ones, but `baselineFontSize` keeps the size of the text
  // around it. `minWidth` comes from the CSS `width`.
  return {
    ...style,
    fontSize: number('font-size', 10),
    color: declarations.get('color') ?? style.color,
    bold: number('font-weight', 0) >= 500,
    underline: false,
    text: ownText(linkLabels, style.href) ?? unescapeHtml(richTextPlainText([link])),
    badge: {
      background: declarations.get('background-color') ?? '',
      border: words('border').at(-1) ?? '',
      radius: number('border-radius', 4),
      padding: sideways('padding'),
      margin: sideways('margin'),
      height: number('height', lineHeight),
      minWidth: number('width', 16),
      baselineFontSize: style.fontSize,
      ...(declarations.get('--badge-icon') === 'web-source' && { icon: 'web-source' }),
    },
  }
}
