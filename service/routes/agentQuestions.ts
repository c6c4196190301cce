/*
 * Serves the models to choose from, the proposed questions by category, and a question in return
 * for a recorded sound. Texts are given in the language that localeOf finds for the request. A
 * sound passes two checks, size and then content, before one of the prepared questions is drawn;
 * its words have no influence on which.
 */
import { randomInt } from 'node:crypto'
import { textIn } from '../../src/texts.ts'
import { models } from '../agent/models.ts'
import { whatItDoes } from '../agent/performance.ts'
import { firstQuestions, spokenQuestions } from '../agent/questions.ts'
import { api, publicApi } from '../api.ts'
import { readSoundFile } from '../data/soundFiles.ts'
import { readForm } from '../forms.ts'
import { localeOf } from '../locale.ts'
import { refuse, refusals } from '../refusals.ts'

api.get('/api/agent/models', ({ incoming }) => ({
  models: models.map(({ code, name }) => ({
    model_code: code,
    display_name: textIn(localeOf(incoming), name),
  })),
  default_model_code: models[0]?.code,
  web_search_enabled: true,
}))

/** Those for the home page are for guests, too. */
publicApi.get('/api/ai/default-questions', ({ asker, query, incoming }) => {
  const { category = '' } = query
  if (!asker && category !== 'ai') return refusals.signInAgain
  // Looks at own keys only, so a category such as constructor can't reach an inherited property;
  // an unknown category gives an empty list.
  const questions = (Object.hasOwn(firstQuestions, category) && firstQuestions[category]) || []
  return {
    questions: questions.map((text) => ({
      question: textIn(localeOf(incoming), text),
      description: '',
    })),
  }
})

/** In bytes. */
const largest = 7 * 1024 ** 2

/** Nobody here recognises speech: whoever says something has asked one of the prepared questions. */
api.post('/api/voice-input/transcribe', async ({ incoming }) => {
  const answer = await readForm(incoming, async (_fields, file) => {
    const sound = await readUpTo(largest, file)
    if (!sound) return tooLarge
    if (!(await readSoundFile(sound))?.hasSound) return noSound
    // randomInt leaves out its upper bound, so the index stays within the list.
    const question = spokenQuestions[randomInt(spokenQuestions.length)] ?? whatItDoes
    return { text: textIn(localeOf(incoming), question) }
  })
  return answer ?? refusals.invalid
})

/** Undefined for what is longer. */
async function readUpTo(size: number, file: AsyncIterable<Buffer>) {
  const parts: Buffer[] = []
  let room = size
  for await (const part of file) {
    // Counts before keeping, so the parts kept never exceed size. With a size of 10, parts of 6
    // and 4 pass and leave 0; parts of 6 and 5 leave -1 and end the reading.
    room -= part.length
    if (room < 0) return undefined
    parts.push(part)
  }
  return Buffer.concat(parts)
}

const tooLarge = refuse(413, [
  '录音太长，请录短一些',
  '錄音太長，請錄短一些',
  'The recording is too long. Please record a shorter one.',
  '録音が長すぎます。短く録音し直してください。',
])

const noSound = refuse(400, [
  '文件中没有声音',
  '檔案中沒有聲音',
  'This file contains no sound',
  'このファイルには音声が含まれていません',
])
