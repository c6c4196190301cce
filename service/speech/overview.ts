import { textIn, type Locale, type Text } from '../../src/texts.ts'
import { conversationNamed, type KnownSentence } from './conversations.ts'

/** Tells in a few lines, as markdown, what was said; "" when nobody said anything known. */
export function overviewOf(heard: KnownSentence[], locale: Locale): string {
  const read = (text: Text) => textIn(locale, text)
  const names = new Set(heard.map(({ conversation }) => conversation))
  const parts = [...names].flatMap((name) => {
    const conversation = conversationNamed(name)
    if (!conversation) return []
    const chapters = conversation.chapters.filter((one) =>
      heard.some((part) => part.chapter === one),
    )
    const isWhole = chapters.length === conversation.chapters.length
    return [
      `### ${read(conversation.title)}`,
      chapters.map(({ title, summary }) => `- **${read(title)}** ${read(summary)}`).join('\n'),
      ...(isWhole
        ? [`**${read(todoTitle)}**`, conversation.todos.map((todo) => `- ${read(todo)}`).join('\n')]
        : []),
    ]
  })
  return parts.join('\n\n')
}

const todoTitle: Text = ['待办', '待辦', 'To do', 'タスク']
