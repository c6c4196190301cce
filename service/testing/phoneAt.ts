/*
 * Acts as a phone towards a service under test, with plain calls, sockets and file uploads. One
 * token is shared within a phone: `signIn` or `use` sets it, and later calls and sockets carry it.
 * Signing in reads the code from what the service printed, so `terminal` has to give the current
 * output at each call.
 */
import { WebSocket, type ClientOptions } from 'ws'
import type { Region } from '../plumbing/places.ts'

export interface Answer {
  code: number
  message: string
  data: Record<string, unknown>
}

/** Calls a service as the app does; `terminal` gives what the service has printed so far. */
export function phoneAt(address: string, terminal: () => string, region: Region = 'mainland') {
  const hosts = `${address}/hosts/${region}`
  let token = ''

  async function call(
    method: string,
    path: string,
    data?: object,
    headers: Record<string, string> = {},
  ): Promise<Answer> {
    // Without data there is no body, which `fetch` would refuse for a GET. Headers of the caller
    // come last and replace those of the same spelling.
    const answer = await fetch(`${hosts}/api/${path}`, {
      method,
      headers: {
        Authorization: `Bearer ${token}`,
        'Content-Type': 'application/json;charset=UTF-8;',
        ...headers,
      },
      body: data && JSON.stringify(data),
    })
    return (await answer.json()) as Answer
  }

  return {
    hosts,
    call,
    use(otherToken = '') {
      token = otherToken
    },
    openSocket(path: string, options?: ClientOptions) {
      const headers = JSON.stringify({ Authorization: `Bearer ${token}` })
      // The token travels in the name of a subprotocol. Plain base64 could bring '/' or '=', which
      // such names may not contain.
      const protocols = ['voxiny', `headers.${Buffer.from(headers).toString('base64url')}`]
      return new WebSocket(`${hosts.replace('http', 'ws')}/${path}`, protocols, options)
    },

    /** The last code that the terminal showed for somebody. */
    codeOf: (recipient: string) =>
      terminal().split(`Code for ${recipient}: `).at(-1)?.slice(0, 6) ?? '',

    // Has to be called on the phone itself, because it finds `codeOf` through `this`. The code is
    // looked up after the first call has been answered.
    async signIn(phone = '13812345678') {
      await call('POST', 'api/auth/phone/send', { phone, area_code: '86' })
      const { data } = await call('POST', 'api/auth/phone/login', {
        phone,
        code: this.codeOf(phone),
      })
      token = String(data.token)
      return token
    },

    /** The fields of a signed form, in the order in which the app sends them. */
    async signedForm(key: string) {
      const { data } = await call('GET', `api/tos/post-form-data?key=${encodeURIComponent(key)}`)
      return {
        key,
        policy: String(data.policy),
        'x-tos-algorithm': String(data.algorithm),
        'x-tos-credential': String(data.credential),
        'x-tos-date': String(data.date),
        'x-tos-signature': String(data.signature),
      }
    },

    post(fields: Record<string, string>, contents: Blob) {
      const form = new FormData()
      for (const [name, value] of Object.entries(fields)) form.append(name, value)
      // `FormData` keeps the order of appending, so the file comes behind all fields.
      form.append('file', contents, 'recording.m4a')
      return fetch(`${hosts}/storage`, { method: 'POST', body: form })
    },
  }
}
