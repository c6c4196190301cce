import { setImmediate } from 'node:timers/promises'
import { isLocale } from '../../src/texts.ts'
import { publicApi } from '../api.ts'
import { openHearing } from '../data/hearing.ts'
import { findSession, frozen, renewSession } from '../data/recordingSessions.ts'
import type { Asker } from '../data/tokens.ts'
import { makeTrouble, troubleIn } from '../data/troubles.ts'
import { hosts } from '../hosts.ts'
import { amount, readText, texts } from '../json.ts'
import { Refusal, refusals } from '../refusals.ts'
import { onSocket, type SocketCall } from '../sockets.ts'
import { languageChosen, translationLanguages } from '../speech/languages.ts'
import type { Heard } from '../speech/listener.ts'

/**
 * The speech recognition of a running recording. The app opens a new connection for another language
 * or other hot words, and after each break.
 */
onSocket('asr', '/ws/asr/recording', listen, ({ world, asker, query }) => {
  if (troubleIn(world).kind === 'refuse') return refusals.failed
  const session = renewSession(world, asker, query.session_id ?? '')
  return session instanceof Refusal ? session : undefined
})

async function listen({
  world,
  asker,
  query,
  messages,
  send,
  arrived,
}: SocketCall & { asker: Asker }) {
  const session = findSession(world, asker, query.session_id ?? '')
  if (!session) return
  const reader = isLocale(query.language) ? query.language : 'en-US'
  const hearing = openHearing(world, session, {
    language: languageChosen(query.recognition_language ?? '', reader),
    translateTo: translationLanguages.find(({ code }) => code === query.target_lang)?.language,
    position: Math.max(0, Number(query.duration) || 0),
    arrived,
  })
  send({ type: 'session_created', session_id: session.id })

  let trouble = troubleIn(world)
  for await (const message of messages) {
    const isNew = troubleIn(world) !== trouble
    trouble = troubleIn(world)
    if (isNew && trouble.kind === 'drop') return
    if (isNew && trouble.kind === 'reconnect') send({ type: 'disconnect' })
    if (isNew && trouble.kind === 'freeze') send({ type: 'session_limit', code: frozen })
    if (trouble.kind === 'stall') continue

    if (Buffer.isBuffer(message)) {
      for (const heard of hearing.hear(message)) resultsOf(heard).forEach(send)
      continue
    }
    const { type } = texts(message, 'type')
    if (type === 'disconnect') return
    if (type === 'duration') {
      hearing.goOnAt(amount(message, 'duration_ms'))
      // A long time has many sentences: others have their turn in between.
      await setImmediate()
    }
    const answer = answers.get(type)
    if (answer) send({ type: answer })
  }
}

const answers = new Map([
  ['ping', 'pong'],
  ['reconnect', 'reconnect_success'],
  ['pause', 'pause'],
  ['resume', 'resume'],
])

/** The translation comes in a message of its own, with the begin of its sentence. */
function resultsOf({ begin, end, words, text, translation, isWhole }: Heard) {
  const sentence = { begin_time: begin, end_time: end, sentence_end: isWhole }
  const heard = words.map((word) => ({
    begin_time: word.begin,
    end_time: word.end,
    punctuation: word.punctuation,
    text: word.text,
  }))
  const recognised = { ...sentence, text, text_type: '', words: heard }
  const translated = { ...sentence, text: translation, text_type: 'translate', words: [] }
  return [recognised, ...(translation ? [translated] : [])].map((data) => ({
    type: 'result',
    data,
  }))
}

/** `curl --data drop http://localhost:5180/hosts/mainland/asr/trouble` */
hosts.asr.post('/trouble', async ({ env: { world, incoming }, body }) =>
  body(null, makeTrouble(world, await readText(incoming)) ? 204 : 400),
)

/** Also for guests, who read records that others share. */
publicApi.get('/api/translate/languages', () =>
  translationLanguages.map(({ code, label }) => ({ code, label })),
)
