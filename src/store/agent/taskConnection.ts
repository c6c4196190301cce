import type { SessionCore } from './sessionCore'

/** In ms: a growing answer is drawn ten times a second. */
const flushPeriod = 100

export type TaskConnection = ReturnType<typeof createTaskConnection>

/** The stream of the current task with all that waits for it: one of each, ended together. */
export function createTaskConnection({ state, whenReset }: SessionCore) {
  const timers = new Map<string, number>()
  let closeStream = () => {}
  let epoch = 0
  let pending = ''
  whenReset(stopConnection)

  /** The same timer started again begins anew. */
  function startTimer(
    name: 'flush' | 'silence' | 'reread' | 'reconnect',
    ms: number,
    run: () => void,
  ) {
    clearTimeout(timers.get(name))
    timers.set(name, setTimeout(run, ms))
  }

  function stopConnection() {
    epoch++
    closeStream()
    closeStream = () => {}
    for (const timer of timers.values()) clearTimeout(timer)
    flushAnswer()
  }

  function addAnswer(text: string) {
    if (!pending) startTimer('flush', flushPeriod, flushAnswer)
    pending += text
  }

  function flushAnswer() {
    clearTimeout(timers.get('flush'))
    if (pending) state.answer += pending
    pending = ''
  }

  return {
    startTimer,
    stopConnection,
    addAnswer,
    forgetAnswer() {
      pending = state.answer = ''
    },
    /** Whether it is still the connection of this moment. */
    watch() {
      const begun = epoch
      return () => begun === epoch
    },
    /** The stream may have failed while it was being opened. */
    keepStream(close: () => void, isCurrent: () => boolean) {
      if (isCurrent()) closeStream = close
      else close()
    },
  }
}
