import type { Text, TextValues } from '../../../src/texts.ts'
import type { Locale } from '../../../src/texts.ts'
import type { Asker } from '../../data/tokens.ts'
import type { World } from '../../world.ts'
import type { Answer } from '../goOn.ts'
import type { Place } from '../place.ts'

/** Something that the app's chat can show. Whoever sends its name sees it. */
export interface Show {
  name: Text
  /** What there is to see, unless the name tells it. */
  tells?: Text
  play: (stage: Stage) => Answer | Promise<Answer>
}

export interface Stage {
  world: World
  asker: Asker
  place: Place
  locale: Locale
  /** In the language of whoever asked. */
  say: (text: Text, values?: TextValues) => string
}
