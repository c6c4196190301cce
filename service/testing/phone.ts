import { startService, type ServiceOptions } from '../server.ts'
import { phoneAt } from './phoneAt.ts'

export type ServiceAndPhone = Awaited<ReturnType<typeof startServiceAndPhone>>

/** A service of its own for a test, and a phone that uses it. */
export async function startServiceAndPhone(options: Partial<ServiceOptions> = {}) {
  const printed: string[] = []
  const print = (line: string) => void printed.push(line)
  const service = await startService({ port: 0, print, ...options })
  return { ...service, printed, phone: phoneAt(service.address, () => printed.join('\n')) }
}
