// What runs in the frames of charts. Each function travels there as text: it may use nothing from
// outside itself.

interface Tap {
  x: number
  y: number
}

/** In the chart: tells how high it is, at most once a frame. */
export function reportHeight() {
  let sent = 0
  let before = 0
  let timer = 0
  /** In px, of what grew only because its frame grew. Without it, such a chart would never end. */
  let stretch = 0
  let isChanged = false
  let isStretched = false
  let doubts = 0

  function measure() {
    clearTimeout(timer)
    timer = 0
    const { body } = document
    const { top, height } = body.getBoundingClientRect()
    const margin = parseFloat(getComputedStyle(body).marginBottom) || 0
    const whole = Math.max(body.scrollHeight, height) + Math.max(0, top + scrollY) + margin
    if (isStretched) stretch += whole - before
    before = whole
    isChanged = isStretched = false
    // A phone may measure a whole number as a little more.
    const wanted = Math.ceil(whole - stretch - 0.01)
    if (wanted <= 0 || wanted === sent) return
    sent = wanted
    parent.postMessage({ type: 'voxiny:chart-height', height: wanted }, '*')
  }

  function measureSoon() {
    if (timer) return
    const frame = requestAnimationFrame(measure)
    // Frames out of view get no drawing.
    timer = setTimeout(() => {
      cancelAnimationFrame(frame)
      measure()
    }, 200)
  }
  function changed() {
    isChanged = true
    measureSoon()
  }

  let width = innerWidth
  addEventListener('resize', () => {
    // What changed in the same moment may be the reason, but not time and again.
    isStretched = width === innerWidth && before > 0 && (!isChanged || ++doubts > 5)
    width = innerWidth
    measureSoon()
  })
  addEventListener('load', changed, true)
  document.addEventListener('DOMContentLoaded', () => {
    const everything = { subtree: true, childList: true, attributes: true, characterData: true }
    new MutationObserver(changed).observe(document.body, everything)
    new ResizeObserver(measureSoon).observe(document.body)
    changed()
  })
}

/** In the chart: links within it scroll, and no other leads anywhere. */
export function followLinks() {
  addEventListener('click', (event) => {
    const [link] = event
      .composedPath()
      .filter((node) => node instanceof Element && node.matches('a, area'))
    if (!(link instanceof Element)) return
    event.preventDefault()
    const target = link.getAttribute('href') ?? link.getAttribute('xlink:href') ?? ''
    if (!target.startsWith('#')) return
    const id = decodeURIComponent(target.slice(1))
    const place = document.getElementById(id) ?? document.getElementsByName(id)[0]
    if (place) place.scrollIntoView()
    else if (!id) scrollTo(0, 0)
  })
}

/** In the chart: a tap that the app has caught above it counts as one on what lies there. */
export function takeTaps() {
  addEventListener('message', ({ source, data }: MessageEvent) => {
    if (source !== parent || data?.type !== 'voxiny:chart-tap') return
    const { x: clientX, y: clientY }: Tap = data
    const target = document.elementFromPoint(clientX, clientY)
    const init = { bubbles: true, cancelable: true, composed: true, clientX, clientY, view: window }
    for (const type of ['mousemove', 'mousedown', 'mouseup', 'click']) {
      target?.dispatchEvent(new MouseEvent(type, init))
    }
  })
}

/** Around the chart: what the two sides may tell each other. */
export function relayMessages() {
  let port: MessagePort | undefined
  let latest = 0
  const chart = () => document.querySelector<HTMLIFrameElement>('#chart-preview')?.contentWindow

  addEventListener('message', ({ data, source, origin, ports }: MessageEvent) => {
    // A frame is always named as the source of what it sends: only the phone isn't.
    if (data === 'voxiny:chart-channel' && !source && ports.length === 1) {
      port = ports[0]
      if (latest) port?.postMessage(String(latest))
      port?.addEventListener('message', (tap) => {
        chart()?.postMessage({ type: 'voxiny:chart-tap', ...tap.data }, '*')
      })
      port?.start()
      return
    }
    if (!source || source !== chart() || origin !== 'null') return
    if (data?.type !== 'voxiny:chart-height') return
    const { height } = data
    if (!Number.isSafeInteger(height) || height < 1 || height > 32768) return
    latest = height
    port?.postMessage(String(height))
  })
}

/** Around a page without scripts: puts into its frame what is harmless of it. */
export function fillFrame() {
  const frame = document.querySelector<HTMLIFrameElement>('#chart-preview')
  if (!frame) return
  const page = document.createElement('template')
  page.innerHTML = frame.dataset.source ?? ''
  delete frame.dataset.source
  const active =
    'base, meta, iframe, frame, object, embed, portal, fencedframe, template, noscript, animate, set'
  for (const element of page.content.querySelectorAll(active)) element.remove()
  for (const link of page.content.querySelectorAll('a, area')) {
    const target = link.getAttribute('href') ?? ''
    link.removeAttribute('href')
    link.removeAttribute('xlink:href')
    // Links within the page have to name it: they would start from the address of the app.
    if (target.startsWith('#')) link.setAttribute('href', `about:srcdoc${target}`)
  }
  // A frame that gets another page while it still loads its first one may stay blank.
  const filled = frame.cloneNode() as HTMLIFrameElement
  filled.srcdoc = frame.srcdoc.replace('</body>', () => `${page.innerHTML}</body>`)
  frame.replaceWith(filled)
}
