import { isWebAddress } from '../webAddress'
import {
  isElement,
  isSameLook,
  unescapeHtml,
  type RichTextElement,
  type RichTextNode,
} from './richText'

/** By the element that shows the link. */
const linkTargets = new WeakMap<Element, string>()

export function linkTargetOf(element: Element): string {
  return linkTargets.get(element) ?? ''
}

/**
 * Makes an element that shows the nodes `drawn` show others. What both have in common stays as it
 * is, with the selection in it, and costs nothing where it is the same object.
 */
export function drawRichText(
  parent: Element,
  nodes: readonly RichTextNode[],
  drawn: readonly RichTextNode[] = [],
) {
  let index = 0
  while (index < nodes.length && nodes[index] === drawn[index]) index++
  let place: ChildNode | null = parent.childNodes[index] ?? null
  for (const node of nodes.slice(index)) {
    const next: ChildNode | null = place?.nextSibling ?? null
    const before = drawn[index++]
    if (!place || !before) parent.append(newNode(node))
    else if (node !== before) redraw(place, node, before)
    place = next
  }
  for (let surplus = drawn.length - nodes.length; surplus > 0; surplus--) parent.lastChild?.remove()
}

function redraw(place: ChildNode, node: RichTextNode, before: RichTextNode) {
  if (place instanceof Text && !isElement(node)) {
    changeText(place, unescapeHtml(node.text))
  } else if (
    place instanceof HTMLElement &&
    isElement(node) &&
    isElement(before) &&
    node.name === before.name
  ) {
    if (!isSameLook(node.attrs, before.attrs)) dress(place, node)
    drawRichText(place, node.children, before.children)
  } else {
    place.replaceWith(newNode(node))
  }
}

/** A text that grows keeps the selection in it. */
function changeText(place: Text, text: string) {
  if (text.startsWith(place.data)) place.appendData(text.slice(place.data.length))
  else place.data = text
}

function newNode(node: RichTextNode): Node {
  if (!isElement(node)) return document.createTextNode(unescapeHtml(node.text))
  const element = document.createElement(node.name)
  dress(element, node)
  drawRichText(element, node.children)
  return element
}

function dress(element: HTMLElement, { attrs }: RichTextElement) {
  element.style.cssText = attrs.style ?? ''
  // Without lines it only puts things side by side.
  if (element instanceof HTMLTableElement && element.style.borderStyle === 'none') {
    element.role = 'presentation'
  }
  if (element instanceof HTMLAnchorElement) aim(element, attrs.href ?? '')
  if (element instanceof HTMLImageElement) {
    element.src = attrs.src ?? ''
    element.alt = ''
    element.width = Number(attrs.width)
    element.height = Number(attrs.height)
  }
}

/** The browser itself gets to know web addresses only. A tap reports any target. */
function aim(link: HTMLAnchorElement, target: string) {
  linkTargets.set(link, target)
  const address = unescapeHtml(target)
  if (isWebAddress(address)) {
    link.href = address
    link.rel = 'noopener noreferrer'
    link.removeAttribute('role')
  } else {
    link.removeAttribute('href')
    link.role = 'link'
    link.tabIndex = 0
  }
}
