import { titleOf } from '../../data/recordAnswers.ts'
import { changeRecord } from '../../data/recordChanges.ts'
import { topicsIn } from '../../speech/summaries.ts'
import { oneOf, quotesFrom, type Editor } from './scene.ts'

const longest = 60

/** Calls a recording like one of its topics, or by what was said in it. */
export const titleEditor: Editor = {
  draft(scene, _operation, version) {
    const { record, sentences } = scene
    const before = titleOf(record)
    const topics = topicsIn(sentences, record.language).map(({ title }) => title)
    const quotes = quotesFrom(scene, 1, version).map(({ text }) => text)
    const names = (topics.length > 0 ? topics : quotes).filter((name) => name !== before)
    const name = oneOf(names, version)
    return name === undefined
      ? undefined
      : { before, content: [...name].slice(0, longest).join('') }
  },
  touched: ({ record }) => titleOf(record),
  apply: ({ world, record }, { content }) => changeRecord(world, record, { title: content }),
}
