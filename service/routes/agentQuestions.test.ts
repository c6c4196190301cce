/*
 * Checks the proposed questions and the voice input against a running service. speak() posts a
 * sound as a form and returns the parsed answer, while the other requests go through the phone.
 * Both kinds share the service and the token from beforeAll.
 */
import { readFile } from 'node:fs/promises'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { locales, textIn } from '../../src/texts.ts'
import { firstQuestions, spokenQuestions } from '../agent/questions.ts'
import { soundFolder } from '../speech/spoken.ts'
import { startServiceAndPhone, type ServiceAndPhone } from '../testing/phone.ts'

let service: ServiceAndPhone
let token: string
beforeAll(async () => {
  service = await startServiceAndPhone()
  token = await service.phone.signIn()
})
afterAll(() => service.stop())

test.for(locales)(
  'a spoken question and the proposed ones are in the language %s',
  async (locale) => {
    const { phone } = service
    const { data } = await phone.call(
      'GET',
      'api/ai/default-questions?category=detail',
      undefined,
      {
        locale,
      },
    )
    const proposed = firstQuestions.detail?.map((text) => ({
      question: textIn(locale, text),
      description: '',
    }))
    expect(data.questions).toEqual(proposed)

    const spoken = await speak(await readFile(new URL('en.mp3', soundFolder)), { locale })
    // Which question is heard is left to chance, so it just has to be one of the prepared ones in
    // this language.
    expect(spokenQuestions.map((text) => textIn(locale, text))).toContain(spoken.data.text)
  },
)

test('guests get the questions of the home page only', async () => {
  const guest = { Authorization: '' }
  const questions = (category: string) =>
    service.phone.call('GET', `api/ai/default-questions?category=${category}`, undefined, guest)
  expect(await questions('ai')).toMatchObject({ code: 200, data: { questions: [{}, {}, {}] } })
  expect(await questions('recording')).toMatchObject({ code: 401 })
})

test('no question is heard in what is no sound, too long or of nobody', async () => {
  expect(await speak(Buffer.from('no sound'))).toMatchObject({ code: 400 })
  // One byte above the limit of 7 MiB, that is 7,340,033 bytes. Zeros are no sound either, yet the
  // answer is 413: the size is judged before the content.
  expect(await speak(Buffer.alloc(7 * 1024 ** 2 + 1))).toMatchObject({ code: 413 })
  const sound = await readFile(new URL('en.mp3', soundFolder))
  expect(await speak(sound, { Authorization: 'Bearer other' })).toMatchObject({ code: 401 })
})

/**
 * The given headers are spread last, so a test can replace the Authorization. No Content-Type is
 * set, because fetch has to add it itself with the boundary of the form.
 */
async function speak(sound: Buffer, headers: Record<string, string> = {}) {
  const form = new FormData()
  form.append('format', 'aac')
  form.append('file', new Blob([sound]), 'question.m4a')
  const answer = await fetch(`${service.phone.hosts}/api/api/voice-input/transcribe`, {
    method: 'POST',
    headers: { Authorization: `Bearer ${token}`, ...headers },
    body: form,
  })
  return (await answer.json()) as { code: number; data: { text: string } }
}
