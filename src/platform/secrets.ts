export const redacted = '[REDACTED]'

const secretWords = [
  'token',
  'password',
  'passwd',
  'pwd',
  'secret',
  'authorization',
  'cookie',
  'signature',
  'credential',
  'captcha',
  'verificationcode',
  'smscode',
  'authcode',
  'otp',
  'accesskey',
  'ticket',
  'authkey',
  'pushkey',
]
/** What signed addresses of media sites call their signature. */
const secretNames = ['sig', 'lsig', 'sign']

/**
 * Hides bearer tokens, links that open the app, and what queries and pieces of JSON name as secret.
 * Encoded text counts as what it says, however often it was encoded.
 */
export function redactLogText(text: string): string {
  return hideSecrets(text).replace(/[^\s?&#="'<>]+/g, (word) => {
    const plain = decode(word)
    return plain === word || hideSecrets(plain) === plain ? word : redacted
  })
}

function hideSecrets(text: string): string {
  const plain = text
    .replace(/Bearer\s+[^\s"'<>]+/gi, `Bearer ${redacted}`)
    .replace(/vxapp:\/\/[^\s"'<>]+/gi, `vxapp://${redacted}`)
    .replace(/(^|[?&#\s])([^?&#=\s]+=)[^&#\s]*/g, (pair, mark: string, name: string) =>
      pair.split(/[?&#\s]/).some(isSecretPair) ? mark + name + redacted : pair,
    )
  return hideSecretFields(plain)
}

/** For JSON that stands in a text or was cut, also within a text of its own. */
function hideSecretFields(text: string): string {
  return text.replace(
    /(\\{0,7}["'])([\w.-]+)(\1\s*:\s*\1)((?:(?!\1)(?:\\[^]|[^\\]))+)/g,
    (_, quote: string, name: string, colon: string, value: string) =>
      quote + name + colon + (isSecret(name) || isCode(name) ? redacted : hideSecretFields(value)),
  )
}

function isSecretPair(pair: string): boolean {
  const [name = '', value] = pair.split('=')
  return value !== undefined && (isSecret(decode(name)) || isCode(decode(name)))
}

/** Whether a field of this name holds what nobody may read in a log. */
export function isSecret(name: string): boolean {
  const plain = name.replace(/[-_]/g, '').toLowerCase()
  return secretNames.includes(plain) || secretWords.some((word) => plain.includes(word))
}

/** A code to sign in with, or one that tells how a request went. */
export function isCode(name: string): boolean {
  return name.toLowerCase() === 'code'
}

/** The ASCII characters of a percent-encoded text: names and what divides them are made of no others. */
function decode(text: string): string {
  return text.replace(/%(?:25)*([2-7][\da-f])/gi, (_, digits: string) =>
    String.fromCharCode(Number.parseInt(digits, 16)),
  )
}
