/*
 * Posts analytics to a running service and checks that only a complete, well-formed batch gets
 * 200. Each row spoils one thing: the stated size, an id, the type of a value, an entry or the
 * number of entries.
 */
import { afterAll, beforeAll, expect, test } from 'vitest'
import { startServiceAndPhone, type ServiceAndPhone } from '../testing/phone.ts'

let service: ServiceAndPhone
beforeAll(async () => {
  service = await startServiceAndPhone()
})
afterAll(() => service.stop())

const log = { Time: '1798000000', eventName: '录音页面' }

test.each([
  ['ProjectId=p&TopicId=t', { Logs: [log], Source: 'app' }, 0, 200],
  ['ProjectId=p&TopicId=t', { Logs: [log], Source: 'app' }, 1, 400],
  ['ProjectId=p&TopicId=', { Logs: [log], Source: 'app' }, 0, 400],
  ['ProjectId=p&TopicId=t', { Logs: [{ ...log, page_model: 1 }], Source: 'app' }, 0, 400],
  ['ProjectId=p&TopicId=t', { Logs: [null], Source: 'app' }, 0, 400],
  ['ProjectId=p&TopicId=t', { Logs: [], Source: 'app' }, 0, 400],
])(
  'analytics are taken in their own form only: %s %o, %i too long',
  async (ids, logs, more, status) => {
    // The stated size is the string's length, as the service counts it too. The Chinese event name
    // would make a count of bytes larger.
    const body = JSON.stringify(logs)
    const answer = await fetch(`${service.phone.hosts}/logs/WebTracks?${ids}`, {
      method: 'POST',
      headers: { 'x-tls-bodyrawsize': String(body.length + more) },
      body,
    })
    expect(answer.status).toBe(status)
  },
)
