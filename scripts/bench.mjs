/*
 * Runs Vitest's benchmarks and exits with their code, or with 1 if a signal ended them.
 */
import { once } from 'node:events'
import { onEnding } from './ending.mjs'
import { startVitest } from './vitest.mjs'

const bench = startVitest(['bench', '--run', ...process.argv.slice(2)])
onEnding(() => bench.kill())
const [exitCode] = await once(bench, 'exit')
process.exitCode = exitCode ?? 1
