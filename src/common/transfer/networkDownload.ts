/** Where the media of linked records lies. A restart forgets it: such addresses live for minutes. */
const networkMediaUrls = new Map<number, string>()

export function rememberNetworkMediaUrl(recordId: number, url: string) {
  networkMediaUrls.set(recordId, url)
}

/** "" when nobody knows it any more. */
export function networkMediaUrl(recordId: number): string {
  return networkMediaUrls.get(recordId) ?? ''
}

export function forgetNetworkMediaUrl(recordId: number) {
  networkMediaUrls.delete(recordId)
}

/** Ends the download of a record that is gone. */
export function cancelNetworkDownload(recordId: number) {
  forgetNetworkMediaUrl(recordId)
}
