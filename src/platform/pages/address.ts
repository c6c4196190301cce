interface PageAddress {
  path: string
  query: Record<string, string>
}

/**
 * The address of a page with its query, each value encoded:
 *
 *     openPage(pageUrl('/pages/detail/index', { record_id: id }))
 *
 * A value that is undefined stays out.
 */
export function pageUrl(path: string, query: Record<string, string | undefined>): string {
  const pairs = Object.entries(query).flatMap(([key, value]) =>
    value === undefined ? [] : `${key}=${encodeURIComponent(wellFormed(value))}`,
  )
  return pairs.length ? `${path}?${pairs.join('&')}` : path
}

/** Half an emoji, where a text was cut, can't be encoded. */
export function wellFormed(text: string): string {
  return text.replace(/\p{Surrogate}/gu, '\ufffd')
}

/** Reads "/pages/detail/index?record_id=..." and decodes each value once. */
export function readPageAddress(url: string): PageAddress {
  const [path, queryText] = splitAtFirst(url, '?')
  // Without a prototype, a missing "constructor" is missing.
  const query: Record<string, string> = Object.create(null)
  for (const pair of queryText.split('&')) {
    const [key, value] = splitAtFirst(pair, '=')
    if (key) query[key] = decode(value)
  }
  return { path, query }
}

function splitAtFirst(text: string, mark: string): [before: string, after: string] {
  const at = text.indexOf(mark)
  return at < 0 ? [text, ''] : [text.slice(0, at), text.slice(at + 1)]
}

/** A "%" that encodes nothing stays as it stands. */
function decode(value: string): string {
  return value.replace(/(?:%[0-9a-f]{2})+/gi, (encoded) => {
    try {
      return decodeURIComponent(encoded)
    } catch {
      return encoded
    }
  })
}
