import type { MarkdownStyles } from './markdownStyles'

/** By link target. */
export type LinkTexts = Readonly<Record<string, string>>

export interface MarkdownLook {
  styles: MarkdownStyles
  /** A link with a style of its own is a badge. */
  linkStyles?: LinkTexts
  /** Shown in place of a link's own text. */
  linkLabels?: LinkTexts
}

/** Targets are anybody's text, "constructor" too. */
export function ownText(texts: LinkTexts | undefined, target: string): string | undefined {
  return texts && Object.hasOwn(texts, target) ? texts[target] : undefined
}
