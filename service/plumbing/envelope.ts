import { isLocale, textIn } from '../../src/texts.ts'
import { Refusal } from '../refusals.ts'

/** The form of every answer of the API. Codes that HTTP knows are the HTTP status as well. */
export function envelope(answer: unknown, locale?: string): Response {
  if (!(answer instanceof Refusal)) {
    return Response.json({ code: 200, message: 'success', data: answer ?? null })
  }
  const { code, message, data } = answer
  const text = textIn(isLocale(locale) ? locale : 'en-US', message)
  const status = code >= 400 && code < 600 ? code : 200
  return Response.json({ code, message: text, data }, { status })
}
