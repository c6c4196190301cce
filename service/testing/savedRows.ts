import { readFile } from 'node:fs/promises'
import { join } from 'node:path'
import type { Change } from '../state/stateFile.ts'

/** What the data folder of a service holds by now, a text for each row. */
export async function savedRows(dataFolder: string) {
  const text = await readFile(join(dataFolder, 'mainland/state.jsonl'), 'utf8')
  const rows = new Map<string, string>()
  for (const line of text.split('\n').slice(1, -1)) {
    for (const [table, id, row] of JSON.parse(line) as Change[]) {
      if (row) rows.set(`${table}/${id}`, JSON.stringify([table, row]))
      else rows.delete(`${table}/${id}`)
    }
  }
  return [...rows.values()]
}
