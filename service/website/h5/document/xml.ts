/**
 * Finds elements and attributes in WordprocessingML. The lookups take undefined for an element and
 * then give undefined, an empty list or an empty string, so that callers can chain them without
 * checks.
 */
const word = 'http://schemas.openxmlformats.org/wordprocessingml/2006/main'

export function parseXml(contents: ArrayBuffer | undefined): Element | undefined {
  if (!contents) return undefined
  const text = new TextDecoder().decode(contents)
  return new DOMParser().parseFromString(text, 'application/xml').documentElement
}

/** The first child of that name; names are without "w:". */
export function childOf(element: Element | undefined, name: string): Element | undefined {
  return childrenOf(element, name)[0]
}

export function childrenOf(element: Element | undefined, name?: string): Element[] {
  const children = [...(element?.children ?? [])]
  return name ? children.filter(({ localName }) => localName === name) : children
}

export function attribute(element: Element | undefined, name = 'val'): string {
  return element?.getAttributeNS(word, name) ?? element?.getAttribute(`w:${name}`) ?? ''
}

/** Undefined without the attribute. */
export function numberIn(element: Element | undefined, name = 'val'): number | undefined {
  const text = attribute(element, name)
  // Number('') is 0, so an empty text has to be ruled out first.
  return text && Number.isFinite(Number(text)) ? Number(text) : undefined
}

/** "Bold" is there, and not switched off. */
export function isOn(element: Element): boolean {
  // An element without the attribute reads as '' and so counts as on.
  return !['0', 'false', 'none', 'off'].includes(attribute(element))
}
