/** Codes go to numbers of the mainland only. */
export const defaultAreaCode = '86'

export function isPhoneNumber(text: string): boolean {
  return /^1[3-9]\d{9}$/.test(text)
}

/** Of an address that is trimmed and in lower case. */
export function isEmailAddress(text: string): boolean {
  return /^[\w.%+-]+@[a-z\d.-]+\.[a-z]{2,}$/.test(text)
}

export function isCode(text: string): boolean {
  return /^\d{6}$/.test(text)
}

/** What a phone number's field keeps. A number from the address book comes with its country. */
export function phoneDigits(text: string): string {
  const digits = text.replace(/\D/g, '')
  return digits.replace(/^(00)?86(?=1\d{10}$)/, '').slice(0, 11)
}

export function codeDigits(text: string): string {
  return text.replace(/\D/g, '').slice(0, 6)
}
