import { register } from 'tsx/esm/api'
import { parentPort, workerData } from 'node:worker_threads'

register()
const { backgroundTasks } = await import('./backgroundTasks.ts')
/** @type {{ task: keyof backgroundTasks, input: never }} */
const { task, input } = workerData
parentPort?.postMessage(await backgroundTasks[task](input))
