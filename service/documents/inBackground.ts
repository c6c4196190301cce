import { Worker } from 'node:worker_threads'
import type { backgroundTasks } from './backgroundTasks.ts'
import type { Block } from './block.ts'
import { readMarkdown } from './markdown.ts'

type Tasks = typeof backgroundTasks

/** Each takes a processor, and memory for its fonts. */
const mostAtOnce = 3
/** In ms. No honest text takes so long: others have their turn. */
const longestTask = 120_000
/** The same for a text that is only read. */
const longestReading = 30_000

let running = 0
const waiting: (() => void)[] = []

/** The service goes on answering others meanwhile, however long the text is. */
export async function inBackground<Task extends keyof Tasks>(
  task: Task,
  input: Parameters<Tasks[Task]>[0],
): Promise<Awaited<ReturnType<Tasks[Task]>>> {
  if (running < mostAtOnce) running++
  else await new Promise<void>((resolve) => waiting.push(resolve))
  try {
    return await runWorker(task, input)
  } finally {
    const next = waiting.shift()
    if (next) next()
    else running--
  }
}

async function runWorker<Task extends keyof Tasks>(task: Task, input: Parameters<Tasks[Task]>[0]) {
  const worker = new Worker(new URL('./background.mjs', import.meta.url), {
    workerData: { task, input },
  })
  const patience = task === 'readAll' ? longestReading : longestTask
  const timer = setTimeout(() => worker.terminate(), patience)
  try {
    return await new Promise<Awaited<ReturnType<Tasks[Task]>>>((resolve, reject) => {
      worker.once('message', resolve)
      worker.once('error', reject)
      worker.once('exit', () => reject(new Error('The document was not read or written')))
    })
  } finally {
    clearTimeout(timer)
    await worker.terminate()
  }
}

/** In characters. So much is read before a worker has begun. */
const short = 2000

/** Reads what people wrote, who may have made it slow to read. */
export async function readTexts(texts: string[]): Promise<Block[][]> {
  const length = texts.reduce((sum, text) => sum + text.length, 0)
  return length > short ? inBackground('readAll', texts) : texts.map(readMarkdown)
}

export async function readText(text: string): Promise<Block[]> {
  return (await readTexts([text])).flat()
}
