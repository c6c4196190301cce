import type { World } from './world.ts'

/** What the readers of a stream get. Objects go as JSON. */
export interface ServerEvent {
  event?: string
  id?: string
  data: string | object
}

/**
 * Answers with events as they come, each once everything written so far is on disk. The source is
 * asked for no more as soon as the reader is gone: its `finally` is the place to tidy up.
 */
export function eventStream({ state }: World, events: AsyncIterable<ServerEvent>): Response {
  const saved = state.trackSaves()
  async function* parts() {
    for await (const event of events) {
      await saved()
      yield Buffer.from(textOf(event))
    }
  }
  return new Response(ReadableStream.from(parts()), {
    headers: { 'Content-Type': 'text/event-stream', 'Cache-Control': 'no-cache' },
  })
}

function textOf({ event, id, data }: ServerEvent) {
  const text = typeof data === 'string' ? data : JSON.stringify(data)
  const lines = text.split(/\r\n|[\r\n]/).map((line) => `data: ${line}`)
  if (id) lines.unshift(`id: ${id}`)
  if (event) lines.unshift(`event: ${event}`)
  return `${lines.join('\n')}\n\n`
}
