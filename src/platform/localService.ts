let prefix = ''

/** The address of the service that serves this page, without a trailing "/". */
export function localServiceAddress(): string {
  return location.origin + prefix
}

/** Tests get a world of their own in the service. */
export function useServiceWorld(name: string) {
  prefix = name ? `/worlds/${name}` : ''
}
