import { vi } from 'vitest'

/** A busy machine needs longer than the second for which these wait by themselves. */
const timeout = 50_000

const { waitFor, waitUntil } = vi
vi.waitFor = (check, options) => waitFor(check, patient(options))
vi.waitUntil = (check, options) => waitUntil(check, patient(options))

function patient(options: Parameters<typeof waitFor>[1]) {
  return typeof options === 'number' ? options : { timeout, ...options }
}
