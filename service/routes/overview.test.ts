/*
 * Uploads live transcripts, asks for an overview of them and reads the event stream that comes
 * back. A transcript with one prepared line must lead to its own chapter only, an unprepared one
 * to an error event, and somebody else's to 404.
 */
import { afterAll, beforeAll, expect, test } from 'vitest'
import { market } from '../speech/market.ts'
import { startServiceAndPhone, type ServiceAndPhone } from '../testing/phone.ts'

let service: ServiceAndPhone
beforeAll(async () => {
  service = await startServiceAndPhone()
})
afterAll(() => service.stop())

/** The live transcript of a recording in which somebody said this. */
async function upload(key: string, ...said: string[]) {
  const sentences = said.map((text, at) =>
    JSON.stringify({ begin_time: at * 1000, sentence_end: true, text, words: [] }),
  )
  // A live transcript is a row of JSON objects with a comma after each, the last one included, and
  // not a JSON array.
  const file = new Blob([`${sentences.join()},`])
  await service.phone.post(await service.phone.signedForm(key), file)
  return key
}

/**
 * Reads the stream to its end and gives the status, the name of the last event and the joined
 * text. An answer without events, such as a refusal, leaves "last" undefined and the text empty.
 */
async function overviewOf(key: string, authorization: string) {
  const address = `${service.phone.hosts}/api/api/generate-notes?transcript_oss_key=${key}`
  const answer = await fetch(`${address}&user_notes=&language=en-US`, {
    headers: { Authorization: `Bearer ${authorization}` },
  })
  const events = (await answer.text()).matchAll(/event: (\w+)\ndata: (.*)\n\n/g)
  const all = [...events].map(([, event = '', data = '']) => ({ event, data }))
  // The text comes in pieces of up to eight characters, with breaks and spaces escaped, so it is
  // joined before the escapes are undone.
  const contents = all.filter(({ event }) => event === 'content').map(({ data }) => data)
  return {
    status: answer.status,
    last: all.at(-1)?.event,
    text: contents.join('').replaceAll('\\n', '\n').replaceAll('\\s', ' '),
  }
}

test('the overview tells of what was heard, and only to whom it belongs', async () => {
  const token = await service.phone.signIn()
  const [first, second] = market.chapters
  const [line] = first?.lines ?? []
  // Only a line of the first chapter is heard, which is why the title of the second must be
  // missing below.
  const key = await upload('app/transcription/1.txt', line?.[1][3] ?? '')
  const overview = await overviewOf(key, token)
  expect(overview.last).toBe('complete')
  expect(overview.text).toContain(`### ${market.title[2]}\n\n- **${first?.title[2]}**`)
  expect(overview.text).not.toContain(second?.title[2])

  const unknown = await upload('app/transcription/2.txt', 'Something that nobody has prepared')
  expect(await overviewOf(unknown, token)).toMatchObject({ last: 'error', text: '' })
  expect(await overviewOf(key, await service.phone.signIn('13900000000'))).toMatchObject({
    status: 404,
  })
})
