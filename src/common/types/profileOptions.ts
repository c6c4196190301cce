import { coerceString, finiteNumberOr, listOf, recordOf, type ReadBy } from '../json'

export type ProfileOption = ReadBy<typeof readOption>
const readOption = recordOf({
  /** What is sent back; 0 stands for no choice. */
  id: finiteNumberOr,
  name: coerceString,
})

/** Stands for "other", with a text of the user's own beside it. */
export const otherOptionId = 9999

/** What the profile survey offers to choose from. */
export type ProfileOptions = ReadBy<typeof readOptions>
const readOptions = recordOf({
  /** How the user heard of the app. */
  source: listOf(readOption),
  age_range: listOf(readOption),
  industry: listOf(readOption),
  position: listOf(readOption),
})

/** Null unless there is something to choose for every question. */
export function readProfileOptions(value: unknown): ProfileOptions | null {
  const options = readOptions(value)
  return Object.values(options).every((list) => list.length > 0) ? options : null
}
