import { textIn, type Text } from '../../../src/texts.ts'
import { newCard, writeCard } from '../../data/cards.ts'
import { topicsIn } from '../../speech/summaries.ts'
import { plain } from '../writeAnswer.ts'
import { oneOf, quotesFrom, written, type Editor } from './scene.ts'

/** Puts together what stands elsewhere: the topics as a list, or what was said at length. */
export const summaryEditor: Editor = {
  draft(scene, _operation, version) {
    const before = written(scene, 'summary')
    const { language } = scene.record
    const colon = textIn(language, colons)
    const topics = topicsIn(scene.sentences, language)
      .map(({ title, summary }) => `- **${plain(title)}**${colon}${plain(summary)}`)
      .join('\n')
    const quotes = quotesFrom(scene, 5, version)
      .toSorted((one, other) => one.begin - other.begin)
      .map(({ text }) => `> ${plain(text)}`)
      .join('\n\n')
    const others = [topics, quotes].filter((text) => text && text !== before)
    const content = oneOf(others, version)
    return content === undefined ? undefined : { before, content }
  },
  touched: (scene) => written(scene, 'summary'),
  apply({ world, record }, { content }) {
    return writeCard(world, record, newCard(record, 'summary').id, content)
  },
}

const colons: Text = ['：', '：', ': ', '：']
