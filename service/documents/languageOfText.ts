/** The language of a text for whoever chooses its letters; the usual one where it doesn't show. */
export function languageOfText(text: string, usual: string) {
  if (/\p{Script=Hangul}/u.test(text)) return 'ko'
  if (/[\p{Script=Hiragana}\p{Script=Katakana}]/u.test(text)) return 'ja-JP'
  return usual
}
