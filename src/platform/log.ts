/**
 * Log lines of one module: its source path, then its tag. Tokens, codes, links that opened the app
 * and signed addresses stay out of the values given here.
 */
export function logFor(source: string, tag = '') {
  const start = tag ? [`at ${source}`, tag] : [`at ${source}`]
  return {
    log: (...values: unknown[]) => console.log(...start, ...values),
    info: (...values: unknown[]) => console.info(...start, ...values),
    warn: (...values: unknown[]) => console.warn(...start, ...values),
    error: (...values: unknown[]) => console.error(...start, ...values),
  }
}
