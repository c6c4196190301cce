/** Whether a text from outside is a whole http or https address, which is safe to open. */
export function isWebAddress(text: string): boolean {
  return URL.canParse(text) && /^https?:$/.test(new URL(text).protocol)
}
