export interface Call {
  url: string
  method?: string
  data?: unknown
  header?: Record<string, string>
  credentials?: RequestCredentials
  /** "error" for whatever is meant for this one host alone. */
  redirect?: RequestRedirect
  /** Ends the call, also while its body is being read. */
  signal: AbortSignal
}

/** Resolves once status and headers are here; the body is still on its way. */
export function openAnswer({ url, method = 'GET', data, header, signal, ...others }: Call) {
  // Anything but a whole address throws here: fetch would take it for a part of this page's.
  const address = new URL(url)
  const hasQuery = method === 'GET'
  if (hasQuery) addToQuery(address, data)
  const send = () =>
    fetch(address, {
      ...others,
      method,
      headers: header,
      body: hasQuery ? undefined : bodyOf(data),
      // What one account was answered must not come back for the next one.
      cache: 'no-store',
      signal,
    })
  // Who goes back twice at once makes the browser break off what is on its way. Reading can begin anew.
  const isBroken = () => hasQuery && !signal.aborted
  return send().catch((reason: unknown) => (isBroken() ? send() : Promise.reject(reason)))
}

function addToQuery(address: URL, data: unknown) {
  for (const [name, value] of Object.entries(data ?? {})) {
    if (value !== null && value !== undefined) address.searchParams.append(name, textOf(value))
  }
}

function bodyOf(data: unknown) {
  return data === null || data === undefined ? undefined : textOf(data)
}

function textOf(value: unknown): string {
  return typeof value === 'string' ? value : JSON.stringify(value)
}
