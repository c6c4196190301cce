import { inLocale, type Message } from './messages.ts'

/** A "no" to the app and its user: `return refuse(404, messages.notFound)`. */
export function refuse(code: number, message: Message, data: unknown = null) {
  return new Refusal(code, message, data)
}

class Refusal {
  constructor(
    readonly code: number,
    readonly message: Message,
    readonly data: unknown,
  ) {}
}

/** The form of every answer of the API. Codes that HTTP knows are the HTTP status as well. */
export function envelope(answer: unknown, locale?: string): Response {
  if (!(answer instanceof Refusal)) {
    return Response.json({ code: 200, message: 'success', data: answer ?? null })
  }
  const { code, message, data } = answer
  const status = code >= 400 && code < 600 ? code : 200
  return Response.json({ code, message: inLocale(message, locale), data }, { status })
}
