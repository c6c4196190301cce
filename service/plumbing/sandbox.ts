import type { ServerResponse } from 'node:http'

/**
 * The app and everything that people upload come from one origin. An uploaded page may run, but not
 * as the app: else it could read the login token.
 */
export function sandbox(answer: ServerResponse) {
  answer.setHeader('Content-Security-Policy', 'sandbox allow-scripts')
  answer.setHeader('X-Content-Type-Options', 'nosniff')
}

/**
 * For the files of the app itself. No other page may show the app as a part of its own: people would
 * tap there without knowing what. Nor may one that opened the app close it or lead it away while it
 * records.
 */
export function releaseFromSandbox(answer: ServerResponse) {
  answer.setHeader('Content-Security-Policy', "frame-ancestors 'none'")
  answer.setHeader('Cross-Origin-Opener-Policy', 'same-origin')
}

/**
 * For the page into which the app writes charts, which others made and which run as they like. Only
 * the app shows it. They reach nothing but the chart library, if the build has one: a policy alone
 * would let them out by other ways than loading.
 */
export function confineCharts(answer: ServerResponse, library: string) {
  answer.setHeader('Content-Security-Policy', "frame-ancestors 'self'")
  answer.setHeader('Connection-Allowlist', library ? `("${library}/*")` : '()')
}
