import { bench, describe } from 'vitest'
import { appendFile, writeFile } from './files'

const second = new Uint8Array(12_000)
const fiveHours = 18_000

await writeFile('start.m4a', second)
await writeFile('end.m4a', new Uint8Array(fiveHours * second.length))

describe('a second of sound appended to a recording', () => {
  bench('at its start', () => appendFile('start.m4a', second))
  bench('after five hours', () => appendFile('end.m4a', second))
})
