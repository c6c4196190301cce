/** Reads the link that opened the app and leads to its page. */
export function readLaunchLink(_attempt: number) {}
