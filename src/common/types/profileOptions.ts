import { coerceString, finiteNumberOr, listOf, recordOf } from '../json'

/** What the profile survey offers to choose from. */
export interface ProfileOptions {
  /** How the user heard of the app. */
  source: ProfileOption[]
  age_range: ProfileOption[]
  industry: ProfileOption[]
  position: ProfileOption[]
}

export interface ProfileOption {
  /** What is sent back; 0 stands for no choice. */
  id: number
  name: string
}

/** Stands for "other", with a text of the user's own beside it. */
export const otherOptionId = 9999

/** Null unless there is something to choose for every question. */
export function readProfileOptions(value: unknown): ProfileOptions | null {
  const options = readOptions(value)
  return Object.values(options).every((list: ProfileOption[]) => list.length > 0) ? options : null
}

const readList = listOf(recordOf<ProfileOption>({ id: finiteNumberOr, name: coerceString }))
const readOptions = recordOf<ProfileOptions>({
  source: readList,
  age_range: readList,
  industry: readList,
  position: readList,
})
