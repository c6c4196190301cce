import type { Failure } from '../failure'
import { inTurnFor } from './connections'
import { eventReader, type StreamEvent } from './eventReader'
import { noAnswer } from './noAnswer'
import { openAnswer } from './openAnswer'

export interface EventStream {
  url: string
  header?: Record<string, string>
  onOpen?: () => void
  /** Called for events of every name. */
  onEvent: (event: StreamEvent) => void
  /** It could not open, or broke. A refusal has the HTTP status as its code. */
  onError: (failure: Failure) => void
  /** The server ended it. */
  onClose: () => void
}

/**
 * Follows server-sent events until `onError` or `onClose`, and does not connect again by itself.
 * Nothing is called before this returns, and nothing after the answer was called, which ends it.
 */
export function openEventStream(stream: EventStream): () => void {
  const ending = new AbortController()
  void follow(stream, ending.signal)
  return () => ending.abort()
}

async function follow(
  { onOpen, onEvent, onError, onClose, ...call }: EventStream,
  signal: AbortSignal,
) {
  const failure = await inTurnFor('stream', signal, read).catch(noAnswer)
  tell(() => (failure ? onError(failure) : onClose()))

  async function read(): Promise<Failure | undefined> {
    const header = { Accept: 'text/event-stream', ...call.header }
    const answer = await openAnswer({ ...call, header, redirect: 'error', signal })
    if (!isEventStream(answer)) {
      await answer.body?.cancel()
      return refusal(answer.status)
    }
    tell(() => onOpen?.())
    const write = eventReader((event) => tell(() => onEvent(event)))
    await answer.body?.pipeThrough(new TextDecoderStream()).pipeTo(new WritableStream({ write }))
    return undefined
  }

  /** A fault of the listener is its own, as with any event: the stream goes on. */
  function tell(listener: () => void) {
    if (signal.aborted) return
    try {
      listener()
    } catch (reason) {
      reportError(reason)
    }
  }
}

function isEventStream({ ok, headers }: Response) {
  return ok && headers.get('Content-Type')?.startsWith('text/event-stream')
}

function refusal(status: number): Failure {
  if (status >= 300) return { errCode: status, errMsg: `request:fail status ${status}` }
  return noAnswer('not an event stream')
}
