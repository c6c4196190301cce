/**
 * Runs before the app, in its page: what it uses has to stand inside. Only what the browser's makers
 * document is played here.
 */
export function firefox() {
  // On phones it has no encoders.
  Object.assign(globalThis, { AudioEncoder: undefined, VideoEncoder: undefined })
}
