/*
 * Builds an outer document whose sole content is a sandboxed frame with the given page in it. A
 * page with scripts, or one that must tell its height, is written straight into that frame under a
 * policy that closes the network except for the chart library. For others the frame starts out
 * empty, and a script of the outer document fills it from a data attribute.
 */
import { chartLibrary } from '@/config/settings'
import {
  fillFrame,
  followLinks,
  relayMessages,
  reportHeight,
  takeTaps,
} from '@/platform/framed/frameScripts'

interface HtmlPreview {
  source: string
  title: string
  locale: string
  /** The page tells how high it is. */
  autoHeight: boolean
}

/**
 * A page that others made, in a frame from which it reaches neither the app nor the network. Without
 * scripts of its own, it gets none and only what is harmless of it.
 */
export function buildHtmlPreviewDocument(preview: HtmlPreview): string {
  const { source, title, locale, autoHeight } = preview
  // Telling the height takes a script inside the frame, so autoHeight needs the scripted path even
  // for a source that has none itself.
  const isScripted = autoHeight || hasScripts(source)
  const page = isScripted ? scriptedPage(source, autoHeight) : plainPage
  const attributes = {
    sandbox: isScripted ? 'allow-scripts' : '',
    title,
    srcdoc: page,
    ...(!isScripted && { 'data-source': source }),
  }
  const written = Object.entries(attributes).map(([name, value]) => `${name}="${escape(value)}"`)
  // The page sits in srcdoc and is not fetched, so frame-src 'none' leaves it visible while
  // barring the frame from going to an address.
  return `<!doctype html>
<html lang="${escape(locale)}">
<head>
${head}
<meta http-equiv="Content-Security-Policy" content="frame-src 'none'">
<style>html, body, iframe { display: block; width: 100%; height: 100%; margin: 0; border: 0 }</style>
${autoHeight ? script(relayMessages) : ''}
</head>
<body>
<iframe id="chart-preview" referrerpolicy="no-referrer" ${written.join(' ')}></iframe>
${isScripted ? '' : script(fillFrame)}
</body>
</html>`
}

/**
 * The empty string stands for a script tag without a type, which browsers run as JavaScript.
 */
const scriptTypes = ['', 'module', 'application/javascript', 'text/javascript'].concat([
  'application/ecmascript',
  'text/ecmascript',
])

/** Scripts of other types are data. */
function hasScripts(source: string): boolean {
  return Array.from(source.matchAll(/<script(?=[\s/>])([^>]*)/gi)).some(([, attributes = '']) => {
    // At most one of the three groups matches and join turns the others into "". So type=" Module
    // " becomes "module", and a tag without a type gives "".
    const [, ...values] =
      /(?:^|[\s/"'])type\s*=\s*(?:"([^"]*)"|'([^']*)'|([^\s"'>]+))/i.exec(attributes) ?? []
    return scriptTypes.includes(values.join('').trim().toLowerCase())
  })
}

const head = `<meta charset="utf-8">
<meta name="viewport" content="width=device-width, initial-scale=1">`

const policy = (rest: string) => {
  const closed =
    "default-src 'none'; style-src 'unsafe-inline'; form-action 'none'; base-uri 'none'"
  return `<meta http-equiv="Content-Security-Policy" content="${closed}; ${rest}">`
}

/**
 * The source comes last because a policy in a meta tag does not govern what was parsed before it.
 */
function scriptedPage(source: string, autoHeight: boolean): string {
  const scripts = `script-src 'unsafe-inline' ${chartLibrary}`.trim()
  return `<!doctype html>
${head}
${policy(`${scripts}; img-src data: blob:; object-src 'none'`)}
${script(followLinks)}
${autoHeight ? script(reportHeight) + script(takeTaps) : ''}
${source}`
}

/**
 * Put together as the module loads, so head and policy have to be declared above it.
 */
const plainPage = `<!doctype html>
<html>
<head>
${head}
${policy('img-src data:')}
<style>
body { overflow-wrap: anywhere }
img, svg { max-width: 100%; height: auto }
pre { overflow-x: auto }
</style>
</head>
<body></body>
</html>`

/**
 * Writes the function's own source text into the page. It runs there without this module, so it
 * must not use anything from outside its body.
 */
const script = (run: () => void) => `<script>(${run})()</script>`

/**
 * The ampersand goes first; done last, it would turn a quote's &quot; into &amp;quot;.
 */
const escape = (text: string) =>
  text
    .replaceAll('&', '&amp;')
    .replaceAll('"', '&quot;')
    .replaceAll('<', '&lt;')
    .replaceAll('>', '&gt;')
