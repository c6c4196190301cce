import { speakersOf } from '../../data/speakers.ts'
import { correctSentences } from '../../data/transcriptEdits.ts'
import { objectList } from '../../json.ts'
import { oneOf, type Change, type Editor, type Scene } from './scene.ts'

/** How many sentences it changes at once. */
const count = 2

/** Ticks some sentences off: it wouldn't know what to correct in them. */
export const transcriptEditor: Editor = {
  draft({ world, record, sentences }, _operation, version) {
    const places = Array.from({ length: count }, (_, index) => version * count + index)
    const some = new Set(places.flatMap((place) => oneOf(sentences, place) ?? []))
    if (some.size === 0) return undefined
    const names = speakersOf(world, record).map(({ number, name }) => ({
      speaker_id: number,
      name,
    }))
    return {
      before: {
        channels: [
          {
            channel_id: 0,
            sentences: Array.from(some, ({ number, text, begin, speaker }) => {
              return { sentence_id: number, text, begin_time: begin, speaker_id: speaker }
            }),
          },
        ],
        speaker_name_map: names,
      },
      patch: {
        channel_id: 0,
        sentences: Array.from(some, ({ number, text }) => ({
          sentence_id: number,
          text: ticked(text),
        })),
      },
    }
  },
  touched: (scene, change) =>
    objectList(change.patch ?? {}, 'sentences').map((edit) => textOf(scene, edit.sentence_id)),
  apply: ({ world, record, sentences }: Scene, { patch = {} }: Change) =>
    correctSentences(world, record, sentences, patch),
}

function textOf({ sentences }: Scene, wanted: unknown) {
  return sentences.find(({ number }) => number === wanted)?.text
}

const tick = '✓ '

export function ticked(text: string) {
  return text.startsWith(tick) ? text.slice(tick.length) : tick + text
}
