import { memoryOf, type ContentAnswer, type ContentTask } from './contentTask'

let worker: Worker | undefined
let lastCall = 0
const calls = new Map<number, (answer: ContentAnswer) => void>()

/** An array to write goes to the worker itself, not a copy. Its memory comes back with the answer. */
export function askContentWorker(task: ContentTask): Promise<ContentAnswer> {
  const call = ++lastCall
  worker ??= startWorker()
  worker.postMessage({ ...task, call }, memoryOf(task))
  return new Promise((resolve, reject) => {
    calls.set(call, (answer) => (answer.error ? reject(answer.error) : resolve(answer)))
  })
}

function startWorker() {
  const started = new Worker(new URL('./contents.worker.ts', import.meta.url), { type: 'module' })
  started.addEventListener('message', ({ data }: MessageEvent<ContentAnswer>) => {
    calls.get(data.call)?.(data)
    calls.delete(data.call)
  })
  // It did not start, so nobody would answer.
  started.addEventListener('error', () => {
    worker = undefined
    const error = new Error('the worker that writes files did not start')
    for (const [call, settle] of calls) settle({ call, error })
    calls.clear()
  })
  // Chromium may keep the page that is left, worker and all, and crash with the next page of the app.
  addEventListener('pagehide', () => started.terminate())
  return started
}
