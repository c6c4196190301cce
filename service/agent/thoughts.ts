/*
 * Makes an observation step that names one recording.
 */
import { textIn, type Locale } from '../../src/texts.ts'
import type { Step } from '../data/agentTasks.ts'
import { recordName } from '../data/recordAnswers.ts'
import type { AudioRecord } from '../data/records.ts'
import { replyTexts } from './replyTexts.ts'
import { plain } from './writeAnswer.ts'

/** Tells which recording it is about: people may have many. */
export function thoughtOf(record: AudioRecord, locale: Locale): Step {
  // `stepItem` sends this text as commentary; `plain` keeps signs in the name, such as `*`, from
  // acting as Markdown there.
  const title = plain(recordName(record))
  const purpose = textIn(locale, replyTexts.takes, { title })
  return { kind: 'observation', purpose, lasts: 600 }
}
