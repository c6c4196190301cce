import type { Text } from '../../src/texts.ts'
import { whatItDoes } from './performance.ts'

const todos: Text = ['有哪些待办？', '有哪些待辦？', 'What are the to-dos?', 'タスクは何ですか？']
const summary: Text = [
  '请总结主要内容',
  '請總結主要內容',
  'Summarize the main points',
  '要点をまとめてください',
]

/** What the app proposes to ask, by the place where it does. */
export const firstQuestions: Record<string, Text[] | undefined> = {
  ai: [todos, summary, whatItDoes],
  detail: [summary, todos, whatItDoes],
  recording: [
    ['到现在为止说了什么？', '到目前為止說了什麼？', 'What was said so far?', 'ここまでの要点は？'],
    whatItDoes,
  ],
}

/** What people say when they speak a question: nobody here recognises speech. */
export const spokenQuestions: Text[] = [todos, summary, whatItDoes]
