/** Texts of pages by their addresses, for a phone that loses its network. */
const copies = new Map<string, string>()

export async function copyPage(address: string) {
  const [page = ''] = address.split('#')
  if (copies.has(page)) return
  try {
    const answer = await fetch(page, { credentials: 'omit' })
    if (answer.ok) copies.set(page, await answer.text())
  } catch {
    // Then it opens with a network only.
  }
}

/** An address that needs no network; "" without a copy. */
export function copyOfPage(address: string): string {
  const [page = '', fragment = ''] = address.split('#')
  const text = copies.get(page)
  return text ? `data:text/html;charset=utf-8,${encodeURIComponent(text)}#${fragment}` : ''
}
