const names: Record<string, string> = { '&': '&amp;', '<': '&lt;', '>': '&gt;', '"': '&quot;' }

/** A text of people for a place between tags. */
export function xmlText(text: string) {
  return printable(text).replace(/[&<>"]/g, (sign) => names[sign] ?? '')
}

/** Without control characters and halves of letters, which would make a file unreadable. */
export function printable(text: string) {
  return text.replace(/[^\P{Cc}\t\n]|\p{Cs}|[\uFFFE\uFFFF]/gu, '')
}

export function oneLine(text: string) {
  return printable(text).replace(/\s+/g, ' ').trim()
}
