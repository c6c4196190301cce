/*
 * Translates the formatting of a Word document into CSS. `paragraphCss` and `letterCss` each
 * gather declarations from a properties element, add the ground colour from `groundCss` and return
 * a plain object, which `dress` then writes onto an element. A property that is missing or can't
 * be used leaves no entry, so whatever the element inherits stays in force.
 */
import { attribute, childOf, childrenOf, isOn, numberIn } from './xml.ts'

/** In px; a document measures in twentieths of a point. */
export const pixels = (twips: number) => Math.round((twips / 15) * 100) / 100

/**
 * Keys are CSS names with hyphens, such as `margin-top`, because `setProperty` in `dress` doesn't
 * take the camel case form.
 */
export type Css = Record<string, string>

/**
 * Only values that differ from the usual start of the line are listed. For `left`, or when none is
 * given, the lookup finds nothing and no `text-align` is set.
 */
const alignments: Record<string, string> = {
  center: 'center',
  right: 'right',
  end: 'right',
  both: 'justify',
}

/** How a paragraph stands, from its properties. */
export function paragraphCss(properties: Element | undefined): Css {
  const css: Css = {}
  const spacing = childOf(properties, 'spacing')
  const indent = childOf(properties, 'ind')
  // Zero is written as `0px`, as a document may take a margin away on purpose; only a missing
  // value is skipped. 720 twips become 48px.
  const set = (name: string, twips: number | undefined) => {
    if (twips !== undefined) css[name] = `${pixels(twips)}px`
  }
  set('margin-top', numberIn(spacing, 'before'))
  set('margin-bottom', numberIn(spacing, 'after'))
  set('margin-left', numberIn(indent, 'left') ?? numberIn(indent, 'start'))
  const hanging = numberIn(indent, 'hanging')
  // A hanging indent wins over one for the first line and pulls that line to the left: 360 becomes
  // -24px. A hanging indent of 0 counts as none.
  set('text-indent', hanging ? -hanging : numberIn(indent, 'firstLine'))
  const line = numberIn(spacing, 'line')
  // Only the automatic rule gives the spacing as a multiple of a line, in 240ths. The other rules
  // give a length, for which this sum would be wrong, so they set nothing.
  if (line && (attribute(spacing, 'lineRule') || 'auto') === 'auto') {
    // A single line is taken as 1.2 times the letter size. 276 is 1.15 lines, which gives a
    // `line-height` of 1.38.
    css['line-height'] = String(Math.round((line / 240) * 120) / 100)
  }
  const alignment = alignments[attribute(childOf(properties, 'jc'))]
  if (alignment) css['text-align'] = alignment
  return { ...css, ...groundCss(properties) }
}

/** How letters look, from the properties of a run. */
export function letterCss(properties: Element | undefined): Css {
  const css: Css = {}
  for (const property of childrenOf(properties)) {
    const value = attribute(property)
    // A property can be there and still be switched off. Then the opposite is written out, such as
    // weight 400, so that the run can undo what it would inherit.
    const on = isOn(property)
    if (property.localName === 'b') css['font-weight'] = on ? '700' : '400'
    if (property.localName === 'i') css['font-style'] = on ? 'italic' : 'normal'
    if (property.localName === 'u') css['text-decoration'] = on ? 'underline' : 'none'
    if (property.localName === 'strike') css['text-decoration'] = on ? 'line-through' : 'none'
    if (property.localName === 'color' && isColour(value)) css.color = `#${value}`
    // Sizes are in half points, so 24 gives 12pt. Zero and anything that is no number are passed
    // over.
    if (property.localName === 'sz' && Number(value) > 0)
      css['font-size'] = `${Number(value) / 2}pt`
    if (property.localName === 'vertAlign' && value === 'superscript')
      css['vertical-align'] = 'super'
    if (property.localName === 'vertAlign' && value === 'subscript') css['vertical-align'] = 'sub'
  }
  return { ...css, ...groundCss(properties) }
}

/** The colour behind a paragraph, letters or a cell. */
export function groundCss(properties: Element | undefined): Css {
  const fill = attribute(childOf(properties, 'shd'), 'fill')
  return isColour(fill) ? { 'background-color': `#${fill}` } : {}
}

/**
 * Takes six hex digits and nothing else. Word also writes `auto` for a colour, which would make no
 * valid value after a `#`.
 */
function isColour(value: string) {
  return /^[\da-f]{6}$/i.test(value)
}

/**
 * Sets each value through the style object, which ignores a declaration that the browser can't
 * parse. The element comes back with its own type, so the call can wrap its creation.
 */
export function dress<Dressed extends HTMLElement>(element: Dressed, css: Css): Dressed {
  for (const [name, value] of Object.entries(css)) element.style.setProperty(name, value)
  return element
}
