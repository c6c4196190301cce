/**
 * Runs before the app, in its page: what it uses has to stand inside. Only what the browser's makers
 * document is played here.
 */
export function firefox() {
  // On phones it has no encoders.
  Object.assign(globalThis, { AudioEncoder: undefined, VideoEncoder: undefined })

  // Its back button passes the entries of the history at which nobody has touched the page.
  const touched = new Set<string>()
  addEventListener('pointerdown', () => touched.add(navigation.currentEntry?.key ?? ''), true)
  addEventListener('keydown', (event) => {
    if (!event.altKey || event.key !== 'ArrowLeft') return
    event.preventDefault()
    const here = navigation.currentEntry?.index ?? 0
    const entry = navigation
      .entries()
      .findLast(({ index, key }) => index < here && touched.has(key))
    if (entry) navigation.traverseTo(entry.key)
    else history.go(-here - 1)
  })
}
