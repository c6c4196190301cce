/** Stops the app's one player and gives it up. Nothing plays yet. */
export function destroyAudio() {}
