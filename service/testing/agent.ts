/*
 * Puts questions to the agent over HTTP and reads what its tasks tell. `ask` starts a task, in a
 * new conversation if the caller names no place; `listen` follows the event stream of a task and
 * collects its events, and `answerIn` joins the answer out of them.
 */
import type { ServiceAndPhone } from './phone.ts'
import type { Answer } from './phoneAt.ts'

type Phone = Pick<ServiceAndPhone['phone'], 'call' | 'hosts'>

export interface Told {
  id: string
  event: string
  data: string
}

/** Asks in a conversation, or in a new one over the whole space. */
export async function ask(phone: Phone, question: string, more: object = {}): Promise<Answer> {
  // Only the presence of the key counts, whatever its value is.
  const isPlaced = 'conversation_id' in more || 'recording_session_id' in more
  const place = isPlaced
    ? {}
    : {
        conversation_id: (await phone.call('POST', 'api/agent/conversations', { title: question }))
          .data.conversation_id,
      }
  return phone.call('POST', 'api/agent/tasks', {
    ...place,
    input_text: question,
    resources: [],
    mode: 'agent',
    options: { locale: 'en-US', thinking_strength: 'fast', web_search_enabled: false },
    ...more,
  })
}

/** What happens of a task, from behind an event until it ends; or only as long as somebody listens. */
export async function listen(
  phone: Phone,
  token: string,
  task: unknown,
  last = '',
  isEnough: (told: Told[]) => boolean = () => false,
) {
  const query = last && `?last_event_id=${last}`
  const answer = await fetch(`${phone.hosts}/api/api/agent/tasks/${task}/events/stream${query}`, {
    headers: { Authorization: `Bearer ${token}` },
  })
  const told: Told[] = []
  let rest = ''
  for await (const part of answer.body?.pipeThrough(new TextDecoderStream()) ?? []) {
    // What follows the last blank line may be half an event, so it waits for the next part:
    // 'a\n\nb' tells 'a' and keeps 'b'.
    const [end = '', ...begun] = (rest + part).split('\n\n').toReversed()
    rest = end
    told.push(...begun.toReversed().map(readEvent))
    // Leaving the loop cancels the stream. The check comes once per part, so more events than
    // needed may be told.
    if (isEnough(told)) break
  }
  return told
}

function readEvent(text: string): Told {
  const lines = text.split('\n')
  // Gives a text for each line of that name, since an event can have several `data` lines.
  const read = (name: string) =>
    lines.flatMap((line) => (line.startsWith(`${name}: `) ? line.slice(name.length + 2) : []))
  return { id: read('id').join(''), event: read('event').join(''), data: read('data').join('\n') }
}

export function answerIn(told: Told[]) {
  return told
    .filter(({ event }) => event === 'answer')
    .map(({ data }) => data)
    .join('')
}
