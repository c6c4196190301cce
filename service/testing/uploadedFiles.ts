import { readdir } from 'node:fs/promises'
import { join } from 'node:path'
import { savedRows } from './savedRows.ts'

/** The files in a data folder but for those that the assistant made for the samples. */
export async function uploadedFiles(dataFolder: string) {
  const all = await readdir(join(dataFolder, 'mainland/objects'))
  const made = (await savedRows(dataFolder)).filter((row) => row.includes('"id":"made/'))
  return all.filter((file) => !made.some((row) => row.includes(file)))
}
