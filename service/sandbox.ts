import type { ServerResponse } from 'node:http'

/**
 * The app and everything that people upload come from one origin. An uploaded page may run, but not
 * as the app: else it could read the login token.
 */
export function sandbox(answer: ServerResponse) {
  answer.setHeader('Content-Security-Policy', 'sandbox allow-scripts')
  answer.setHeader('X-Content-Type-Options', 'nosniff')
}

/** For the files of the app itself. */
export function releaseFromSandbox(answer: ServerResponse) {
  answer.removeHeader('Content-Security-Policy')
}
