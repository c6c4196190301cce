import { redactLogText } from './secrets'

/**
 * Log lines of one module: its source path, then its tag. Secrets in texts and errors are hidden
 * here; records from outside are given as a `snapshotForLog`.
 */
export function logFor(source: string, tag = '') {
  const start = tag ? [`at ${source}`, tag] : [`at ${source}`]
  return {
    log: (...values: unknown[]) => console.log(...start, ...values.map(withoutSecrets)),
    info: (...values: unknown[]) => console.info(...start, ...values.map(withoutSecrets)),
    warn: (...values: unknown[]) => console.warn(...start, ...values.map(withoutSecrets)),
    error: (...values: unknown[]) => console.error(...start, ...values.map(withoutSecrets)),
  }
}

function withoutSecrets(value: unknown): unknown {
  if (typeof value === 'string') return redactLogText(value)
  if (!(value instanceof Error)) return value
  const text = value.stack ?? String(value)
  const safe = redactLogText(text)
  // Consoles show an error better than its text.
  return safe === text ? value : safe
}
