import { cutText } from '@/common/textLength'

/** Longer texts are cut. */
export const maxLength = 50_000

/** Also a written "\n" and the tag for a line break give one. */
export function normalizeLineBreaks(text: string): string {
  return text.replace(/\r\n|\r?\\n|[\r\u2028\u2029]|<(?:br|BR)(?: ?\/)?>/g, '\n')
}

/** What is shown of a text. */
export function prepareMarkdownText(text: string): string {
  return cutText(normalizeLineBreaks(text), maxLength).replace(overlongCharacter, '$& ')
}

/**
 * Accents and joined emoji make one character with what stands before them. A browser measures it
 * as a whole, which takes seconds for thousands of them. No real character has as many as this.
 */
const overlongCharacter =
  /(?:[\p{M}\p{Emoji_Modifier}]|\u200d\p{Extended_Pictographic}?){32}(?=[\p{M}\p{Emoji_Modifier}\u200d])/gu

export function escapeHtml(text: string): string {
  return text.replaceAll('&', '&amp;').replaceAll('<', '&lt;').replaceAll('>', '&gt;')
}
