/** Chinese characters look different in Japanese. */
export function languageOf(text: string): string {
  return /[\u3040-\u30ff]/.test(text) ? 'ja-JP' : document.documentElement.lang
}
