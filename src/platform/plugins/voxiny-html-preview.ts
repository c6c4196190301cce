import { PhoneError } from '../failure'

/** Shows one page that others made. */
export interface HtmlPreviewInstance {
  /** Rejects when nothing can be shown. */
  load: (html: string, autoHeight: boolean) => Promise<void>
  destroy: () => void
}

/**
 * The page is written into a file of the app for which the server closes all ways to the network. Its
 * height comes as an event "height" on the host. What the frame lets through to the host as a click
 * goes to the page as one.
 */
export function createNativeHtmlPreview(host: HTMLElement): HtmlPreviewInstance {
  let frame: HTMLIFrameElement | undefined
  let end = new AbortController()

  function destroy() {
    end.abort()
    frame?.remove()
  }

  async function load(html: string, autoHeight: boolean) {
    destroy()
    end = new AbortController()
    const { signal } = end
    const page = document.createElement('iframe')
    frame = page
    page.src = '/static/chart.html'
    await new Promise((resolve) => {
      page.addEventListener('load', resolve, { once: true })
      signal.addEventListener('abort', resolve)
      host.append(page)
    })
    if (signal.aborted) return
    const { contentDocument, contentWindow } = page
    // A browser says "loaded" of its own error page, too.
    if (!contentDocument?.querySelector('meta[name="chart-library"]') || !contentWindow) {
      throw new PhoneError('the frame for pages of others did not load')
    }
    contentDocument.open()
    contentDocument.write(html)
    contentDocument.close()
    if (autoHeight) connect(contentWindow, signal)
  }

  function connect(page: Window, signal: AbortSignal) {
    const { port1, port2 } = new MessageChannel()
    page.dispatchEvent(
      new MessageEvent('message', { data: 'voxiny:chart-channel', ports: [port2] }),
    )
    port1.addEventListener('message', ({ data }) => {
      host.dispatchEvent(new CustomEvent('height', { detail: Number(data) }))
    })
    port1.start()
    signal.addEventListener('abort', () => port1.close())
    host.addEventListener(
      'click',
      ({ clientX, clientY }) => {
        const { left, top } = host.getBoundingClientRect()
        port1.postMessage({ x: clientX - left, y: clientY - top })
      },
      { signal },
    )
  }

  return { load, destroy }
}
