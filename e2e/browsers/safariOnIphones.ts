/**
 * Runs before the app, in its page: what it uses has to stand inside. Only what the browser's makers
 * document is played here.
 */
export function safariOnIphones() {
  Object.defineProperty(navigator, 'vendor', { value: 'Apple Computer, Inc.' })

  // File handles stay in the page: no worker is sent one.
  const { postMessage } = Worker.prototype
  Worker.prototype.postMessage = function (message: unknown, options?: object) {
    const isHandle = (value: unknown) => value instanceof FileSystemHandle
    if ([message, ...Object.values(message ?? {})].some(isHandle)) {
      throw new DOMException('The object can not be cloned.', 'DataCloneError')
    }
    postMessage.call(this, message, options)
  }

  // Once its handlers have waited for something, a tap opens no tab and no picker and copies nothing.
  // `userActivation`, and what goes by it, such as `showPicker`, hold on to it for seconds.
  let isInTap = false
  const tapped = () => {
    isInTap = true
    setTimeout(() => (isInTap = false))
  }
  addEventListener('click', tapped, true)
  const { open } = window
  window.open = (...target) => (isInTap ? open(...target) : null)
  const { writeText } = Clipboard.prototype
  Clipboard.prototype.writeText = async function (text) {
    if (!isInTap) throw new DOMException('not in a tap', 'NotAllowedError')
    return writeText.call(this, text)
  }
  HTMLInputElement.prototype.click = function () {
    if (isInTap || this.type !== 'file') HTMLElement.prototype.click.call(this)
  }

  // A player loads only once it got its source, or was called, in a tap. It plays no file without a type.
  const { createObjectURL } = URL
  const typeless = new Set<string>()
  URL.createObjectURL = (file) => {
    const address = createObjectURL(file)
    if (file instanceof Blob && !file.type) typeless.add(address)
    return address
  }
  const player = HTMLMediaElement.prototype
  const woken = new WeakSet<HTMLMediaElement>()
  const wake = (element: HTMLMediaElement) => {
    if (isInTap) woken.add(element)
    element.preload = woken.has(element) ? 'auto' : 'none'
  }
  const { load, play } = player
  player.load = function () {
    wake(this)
    load.call(this)
  }
  player.play = async function () {
    wake(this)
    if (!woken.has(this)) throw new DOMException('not in a tap', 'NotAllowedError')
    return play.call(this)
  }
  const source = Object.getOwnPropertyDescriptor(player, 'src')
  Object.defineProperty(player, 'src', {
    ...source,
    set(address: string) {
      wake(this)
      source?.set?.call(this, typeless.has(address) ? 'data:,' : address)
    },
  })
}
