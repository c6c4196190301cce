/**
 * Runs before the app, in its page: what it uses has to stand inside. Only what the browser's makers
 * document is played here.
 */
export function safariOnIphones() {
  // File handles stay in the page: no worker is sent one.
  const { postMessage } = Worker.prototype
  Worker.prototype.postMessage = function (message: unknown, options?: object) {
    const isHandle = (value: unknown) => value instanceof FileSystemHandle
    if ([message, ...Object.values(message ?? {})].some(isHandle)) {
      throw new DOMException('The object can not be cloned.', 'DataCloneError')
    }
    postMessage.call(this, message, options)
  }
}
