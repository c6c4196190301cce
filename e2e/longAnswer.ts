/*
 * Stands in for the assistant's service, so that a test can watch a very long answer arrive.
 * Ordinary requests are answered from a table by the route on the phone, while the event stream
 * goes to a small local server that tells the steps and the text bit by bit. Both sides share
 * isOver: once the stream has been told, the table reports the task as done and lists its question
 * and answer. The caller gets a function that closes the server.
 */
import { createServer, type ServerResponse } from 'node:http'
import type { AddressInfo } from 'node:net'
import type { BrowserContext } from 'playwright'

const section = `## What the market needs

The team has settled on **twelve stalls** and wants the *permits* in hand by the end of June. [c1][c2]

- Mei asks the city about power and water, see \`permits.md\`
- Ken compares the tents; 价格会在下周确认
  - White ones are cheaper
  - 出店者への案内は六月に送ります

1. Book the square
2. Write to last year's sellers

| Who | What | Until |
|---|---|---|
| Mei | Power | 6/12 |
| Ken | Tents | 6/20 |

`
const length = 20_000
/**
 * The repeat drops the fraction of its count, and the 1 added makes up for it: the text is at
 * least 20,000 characters long before it is cut to exactly that.
 */
const answer = `At length:\n\n${section.repeat(length / section.length + 1)}`.slice(0, length)
const stepCount = 40

/**
 * The ids match the marks [c1] and [c2] in the text. The two sources begin at 0 and 61,000.
 */
const sources = ['c1', 'c2'].map((id, index) => ({
  id,
  module: 'transcript',
  audio_public_id: 'aud_market',
  sentence_ids: [index],
  begintime: index * 61_000,
}))

const question = { role: 'user', content: 'What about the market?' }
const whole = { role: 'assistant', message_type: 'task_result', content: answer }

/** In front of the service: an assistant that answers every question at great length. */
export async function talkAtLength(phone: BrowserContext, earlierMessages: number) {
  let isOver = false
  const taskId = `long${earlierMessages}`
  const task = {
    task_id: taskId,
    conversation_id: `market${earlierMessages}`,
    created_at: '2026-05-04T09:00:00Z',
    result_json: { citations: sources },
  }
  const { conversation_id } = task
  // Two messages share a task: 0 and 1 belong to "earlier0", 2 and 3 to "earlier1". The even one
  // asks and the odd one answers.
  const earlier = Array.from({ length: earlierMessages }, (_, index) => ({
    message_id: `earlier${index}`,
    task_id: `earlier${index >> 1}`,
    ...(index % 2 ? { ...whole, content: section } : question),
  }))

  // The keys are made by the route below from the method and the kind of path. The entries are
  // functions because some depend on isOver at the time of the request.
  const answers: Record<string, (id: string) => unknown> = {
    'GET models': () => ({ models: [] }),
    'POST conversations': () => ({ conversation_id, title: 'Market' }),
    'GET conversations': () => ({
      items: [{ conversation_id, title: 'Market', created_at: task.created_at }],
    }),
    'GET messages': () => ({
      items: [
        // All at once, where the service would take a hundred pages.
        ...(isOver ? [] : earlier),
        ...(isOver ? [{ message_id: 'asked', task_id: taskId, ...question }] : []),
        ...(isOver ? [{ message_id: 'answered', task_id: taskId, ...whole }] : []),
      ],
    }),
    'POST tasks': () => ({ task_id: taskId, conversation_id, message_id: 'asked' }),
    'GET tasks': () => ({ items: [] }),
    'GET task': (id) => ({
      ...task,
      task_id: id,
      status: id === taskId && !isOver ? 'running' : 'success',
    }),
  }

  // Each request hears the whole story from its beginning, and isOver changes only after the last
  // event was written.
  const stream = createServer(
    (_, response) => void tell(response, task).then(() => (isOver = true)),
  )
  // Port 0 lets the system choose a free one, so the port can be read only once the server
  // listens.
  await new Promise<void>((resolve) => void stream.listen(0, '127.0.0.1', resolve))
  const { port } = stream.address() as AddressInfo

  await phone.route('**/api/agent/**', (route) => {
    const request = route.request()
    const path = new URL(request.url()).pathname.replace(/.*\/api\/agent\//, '')
    // A fulfilled route hands over its body in one piece, so the stream has to come from a real
    // server.
    if (path.endsWith('/stream')) return route.continue({ url: `http://127.0.0.1:${port}/` })
    // "tasks/long4" becomes "task", plain "tasks" stays, and "conversations/market4/messages"
    // becomes "messages". The id of a task is cut from the path separately, and a request without
    // an entry gets an empty object.
    const name = path.replace(/^tasks\/.+/, 'task').replace(/.*\//, '')
    const data = answers[`${request.method()} ${name}`]?.(path.replace(/.*\//, '')) ?? {}
    return route.fulfill({ json: { code: 200, message: '', data } })
  })
  return () => stream.close()
}

async function tell(response: ServerResponse, task: { task_id: string }) {
  response.writeHead(200, { 'Content-Type': 'text/event-stream' })
  let id = 0
  const send = (event: string, data: string) => {
    // A line break would end the field, so every line gets its own "data:". The empty line after
    // them ends the event.
    const lines = data.split('\n').map((line) => `data: ${line}\n`)
    response.write(`id: ${++id}\nevent: ${event}\n${lines.join('')}\n`)
  }
  const pause = (ms: number) => new Promise((resolve) => setTimeout(resolve, ms))
  // Both messages about a step carry the same step_id and differ only in their status.
  const tellStep = (index: number, status: string) => {
    const tool = { function: { name: 'read', arguments: '{"path":"notes"}' } }
    const step = { step_id: `step${index}`, index, status, purpose: `Read note ${index}`, tool }
    send('step', JSON.stringify({ ...task, kind: 'tool', ...step }))
  }

  // Most of the work is done before the first word; the rest goes on beside it.
  for (let index = 0; index < stepCount / 2; index++) {
    tellStep(index, 'running')
    await pause(60)
    tellStep(index, 'success')
  }
  // The class [^] also matches line breaks, which a dot would lose. 20,000 characters make 334
  // pieces, at 50 ms each about 17 seconds.
  const words = answer.match(/[^]{1,60}/g) ?? []
  for (const [at, text] of words.entries()) {
    send('answer', text)
    // Piece 0 comes with step 20, piece 15 with step 21, and so on.
    if (at % 15 === 0) tellStep(stepCount / 2 + at / 15, 'success')
    await pause(50)
  }
  send('task', JSON.stringify({ ...task, status: 'success' }))
  response.end()
}
