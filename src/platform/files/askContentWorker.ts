import type { ContentAnswer, ContentTask } from './contentTask'

let worker: Worker | undefined
let lastCall = 0
const calls = new Map<number, (answer: ContentAnswer) => void>()

export function askContentWorker(task: ContentTask): Promise<ContentAnswer['result']> {
  const call = ++lastCall
  worker ??= startWorker()
  worker.postMessage({ ...task, call })
  return new Promise((resolve, reject) => {
    calls.set(call, ({ result, error }) => (error ? reject(error) : resolve(result)))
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
  return started
}
