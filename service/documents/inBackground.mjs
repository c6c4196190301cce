import { register } from 'tsx/esm/api'
import { parentPort, workerData } from 'node:worker_threads'

register()
const { writers } = await import('./writers.ts')
/** @type {{ format: keyof writers, document: import('./block.ts').Document }} */
const { format, document } = workerData
parentPort?.postMessage(await writers[format](document))
