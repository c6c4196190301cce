/** Whether a text from outside is a whole http or https address, which is safe to open. */
export function isWebAddress(text: string): boolean {
  return URL.canParse(text) && /^https?:$/.test(new URL(text).protocol)
}

const thisMachine = ['localhost', '127.0.0.1', '[::1]']

/** Whether nobody can change on its way what comes from there. This machine needs no encryption. */
export function isSecureAddress(text: string): boolean {
  if (!URL.canParse(text)) return false
  const { protocol, hostname } = new URL(text)
  return protocol === 'https:' || (protocol === 'http:' && thisMachine.includes(hostname))
}

/** What a part of an address said before it was encoded; "" when it is broken. */
export function decodedPart(text: string): string {
  try {
    return decodeURIComponent(text)
  } catch {
    return ''
  }
}
