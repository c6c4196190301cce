import { textIn, type Locale } from '../../src/texts.ts'
import { conversations } from '../speech/conversations.ts'
import { lengthOf, speechIn, spokenConversation } from '../speech/spoken.ts'
import { newRecord, type AudioRecord } from './records.ts'

/**
 * What people see before they sign in. Everybody may open these, as if somebody had shared them: by
 * their share id.
 */
const examples = new Map<string, AudioRecord>(
  (['zh-CN', 'zh-TW', 'en-US', 'ja-JP'] as const).map((language, index) => [
    `example-${language}`,
    spokenRecord({
      // Below every number that a record can get.
      id: `aud_${index + 1}`,
      space: '',
      manager: '',
      source: 'example',
      language,
      ...at(Date.UTC(2026, 0, 15, 2)),
    }),
  ]),
)

export function exampleByShareId(shareId: string) {
  return examples.get(shareId)
}

export function exampleById(id: string) {
  return [...examples.values()].find((record) => record.id === id)
}

/** Those that the reader understands. */
export const examplesFor = (reader: Locale) =>
  [...examples].filter(([, { language }]) => language === reader)

type Circumstances = Pick<AudioRecord, 'space' | 'manager' | 'language'> & Partial<AudioRecord>

/** A record of the sample speech in one of its languages. */
export function spokenRecord(circumstances: Circumstances): AudioRecord {
  const speech = speechIn[circumstances.language]
  const title = textIn(circumstances.language, conversations[spokenConversation].title)
  return newRecord({
    speech,
    sound: `speech/${speech}.mp3`,
    format: 'mp3',
    duration: lengthOf(speech),
    conversation: spokenConversation,
    title,
    fileName: `${title}.mp3`,
    ...circumstances,
  })
}

/** The times of a record that came then. */
export function at(time: number) {
  return { createdAt: time, startedAt: time, filedAt: time }
}
