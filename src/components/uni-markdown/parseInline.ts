/*
 * Splits a text into plain pieces and marked constructs, and turns these into nodes. `parseInline`
 * asks for the first construct from its position on, adds the plain text before it, and continues
 * at its end; strong, em and del parse their content the same way again. The finders remember
 * their last place, so they serve one text and positions that only grow, which keeps long texts
 * with many marks from being searched over and over.
 */
import type { RichTextNode } from '@/platform/surfaces/richText'
import { ownText, type MarkdownLook } from './markdownLook'

interface Construct {
  kind: 'strong' | 'em' | 'del' | 'code' | 'a'
  start: number
  /** Infinite for an opening without its end. */
  end: number
  /**
   * What stands between the marks, or the label of a link.
   */
  text: string
  target?: string
}

/** What comes after so many constructs in one text stays plain. */
const maxConstructs = 200

/**
 * Looked for literally in a badge's style, so spacing and the semicolon matter.
 */
const badgeIcon = '--badge-icon:web-source;'

/** The nodes of a text that is escaped already. */
export function parseInline(text: string, look: MarkdownLook): RichTextNode[] {
  // Most work is saved for a text without any opening mark. An empty text still gives one node.
  if (!/[*~`[]/.test(text)) return [{ text }]
  const nodes: RichTextNode[] = []
  const nextConstruct = constructsOf(text)
  let position = 0
  for (let count = 0; count < maxConstructs; count++) {
    const construct = nextConstruct(position)
    // Either no construct is left or bold was opened without an end; the rest becomes plain text
    // below.
    if (construct.end === Infinity) break
    if (construct.start > position) nodes.push({ text: text.slice(position, construct.start) })
    nodes.push(nodeOf(construct, look))
    position = construct.end
  }
  if (position < text.length) nodes.push({ text: text.slice(position) })
  return nodes
}

function nodeOf({ kind, text, target = '' }: Construct, look: MarkdownLook): RichTextNode {
  if (kind === 'a') return linkNode(text, target, look)
  // Marks inside code are shown as written.
  const children = kind === 'code' ? [{ text }] : parseInline(text, look)
  return { name: kind, attrs: { style: look.styles[kind] }, children }
}

function linkNode(label: string, target: string, look: MarkdownLook): RichTextNode {
  const text = ownText(look.linkLabels, target) ?? label
  const badgeStyle = ownText(look.linkStyles, target)
  if (badgeStyle === undefined) {
    return { name: 'a', attrs: { href: target, style: look.styles.a }, children: [{ text }] }
  }
  const children = badgeStyle.includes(badgeIcon) ? [webSourceIcon, { text }] : [{ text }]
  return {
    name: 'a',
    attrs: { href: target, style: 'text-decoration:none;text-decoration-line:none;' },
    children: [{ name: 'span', attrs: { style: badgeStyle }, children }],
  }
}

/**
 * One object shared by all badges, so it must not be changed in place.
 */
const webSourceIcon: RichTextNode = {
  name: 'img',
  attrs: {
    src: '/static/agent-files/web-source.png',
    width: '10',
    height: '10',
    style: 'margin-right:3px;vertical-align:middle;',
  },
  children: [],
}

/** Finds the first construct after a position. Positions must not go back. */
function constructsOf(text: string) {
  const strong = pairsOf(text, 'strong', '**')
  const others = [
    pairsOf(text, 'em', '*'),
    pairsOf(text, 'del', '~~'),
    pairsOf(text, 'code', '`'),
    linksOf(text),
  ]
  return (position: number): Construct => {
    // Bold text hides what comes after its start, even when it has no end.
    let first = strong(position)
    for (const next of others) {
      const construct = next(position)
      // On a tie strong stays first: at "**a**" the single star also matches at 0, with an empty
      // content between the two stars.
      if (construct.end < Infinity && construct.start < first.start) first = construct
    }
    return first
  }
}

function pairsOf(text: string, kind: Construct['kind'], mark: string) {
  // Opening and closing need a finder each, because each remembers a place of its own.
  const opening = placesOf(text, mark)
  const closing = placesOf(text, mark)
  return (position: number): Construct => {
    const start = opening(position)
    // Without an opening the start is infinite, and so is the close. For "a **b**" start is 2,
    // close 5 and end 7.
    const close = closing(start + mark.length)
    return { kind, start, end: close + mark.length, text: text.slice(start + mark.length, close) }
  }
}

function linksOf(text: string) {
  const opening = placesOf(text, '[')
  const middle = placesOf(text, ']')
  const closing = placesOf(text, ')')
  return (position: number): Construct => {
    const start = opening(position)
    const labelEnd = middle(start + 1)
    // The parenthesis must follow the bracket directly; otherwise the end is infinite and the link
    // is passed over.
    const close = text[labelEnd + 1] === '(' ? closing(labelEnd + 2) : Infinity
    return {
      kind: 'a',
      start,
      end: close + 1,
      text: text.slice(start + 1, labelEnd),
      target: text.slice(labelEnd + 2, close),
    }
  }
}

/** Finds the next place of a mark, infinite without one. It reads the text once, however often it is asked. */
function placesOf(text: string, mark: string) {
  let place = -1
  return (position: number) => {
    // A remembered place at or after the position is still the next one, so no search is needed.
    if (place < position) place = text.indexOf(mark, position)
    // Infinity is never below a position, so a mark that has run out isn't searched for again.
    if (place < 0) place = Infinity
    return place
  }
}
