/*
 * Turns the style elements of a Word document into CSS and a heading level. readStyles indexes
 * them by id once; styleNamed then follows the chain of basedOn from there, and what a nearer
 * style sets overrides what lies under it. The document's defaults come back apart as base and
 * aren't mixed into a named style.
 */
import { letterCss, paragraphCss, type Css } from './looks.ts'
import { attribute, childOf, childrenOf, numberIn } from './xml.ts'

export interface Style {
  paragraph: Css
  letters: Css
  /** 1 to 6 for a heading. */
  heading: number
}

const noStyle: Style = { paragraph: {}, letters: {}, heading: 0 }

/** The named styles of a document; each builds on another one. */
export function readStyles(styles: Element | undefined) {
  const all = childrenOf(styles, 'style')
  const byId = new Map(all.map((style) => [attribute(style, 'styleId'), style]))
  const usual = all.find(
    (style) => attribute(style, 'type') === 'paragraph' && attribute(style, 'default') === '1',
  )
  const defaults = childOf(styles, 'docDefaults')
  const base: Style = {
    paragraph: paragraphCss(childOf(childOf(defaults, 'pPrDefault'), 'pPr')),
    letters: letterCss(childOf(childOf(defaults, 'rPrDefault'), 'rPr')),
    heading: 0,
  }

  return {
    base,
    styleNamed: (id: string) => read(id || attribute(usual, 'styleId'), 10),
  }

  function read(id: string, steps: number): Style {
    const style = byId.get(id)
    // Styles that are based on each other in a circle end here after ten steps.
    if (!style || steps === 0) return noStyle
    const under = read(attribute(childOf(style, 'basedOn')), steps - 1)
    const name = attribute(childOf(style, 'name')).toLowerCase()
    const properties = childOf(style, 'pPr')
    // Outline levels count from 0, so 2 makes heading 3; a name such as "heading 2" goes before
    // it.
    const level = numberIn(childOf(properties, 'outlineLvl'))
    const heading = /^heading ([1-6])$/.exec(name)?.[1] ?? (name === 'title' ? 1 : undefined)
    return {
      paragraph: { ...under.paragraph, ...paragraphCss(properties) },
      letters: { ...under.letters, ...letterCss(childOf(style, 'rPr')) },
      heading: Number(heading) || (level !== undefined && level < 6 ? level + 1 : under.heading),
    }
  }
}
