const names: Record<string, string> = { '&': '&amp;', '<': '&lt;', '>': '&gt;', '"': '&quot;' }

/** A text of people for a place between tags. Control characters would make the file unreadable. */
export function xmlText(text: string) {
  return text
    .replace(/[^\P{Cc}\t\n]|[\uFFFE\uFFFF]/gu, '')
    .replace(/[&<>"]/g, (sign) => names[sign] ?? '')
}
