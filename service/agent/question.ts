import type { AgentTask } from '../data/agentTasks.ts'
import { chapter, toDo } from './passages.ts'
import { tellingWords } from './words.ts'

/** How people ask for chapters and to-dos, in all languages: whoever records may speak another one. */
const names = new Map([
  [
    toDo,
    /to-?dos?\b|\btasks?\b|\baction items?\b|待办事项|待办|待辦事項|待辦|任务|任務|タスク|やること|やるべきこと/gi,
  ],
  [
    chapter,
    /\bsumm?ar\w*|\boverview\b|\b(?:key|main) points?\b|\bwhat (?:is|was|are|were)(?: \w+){1,3} about\W*$|\bso far\b|总结|總結|概括|摘要|概要|要点|重点|重點|主要内容|主要內容|[讲講说說聊](?:了|的是)?(?:什么|什麼)\W*$|讨论了什么|討論了什麼|要約|まとめ|ポイント|(?:何|なん)の話|どんな話/gi,
  ],
])

/** What to look for. */
export interface Wanted {
  /** Those that tell something. */
  words: ReadonlySet<string>
  /** What people ask for by its name. */
  names: string[]
}

export function wantedIn({ question, locale }: Pick<AgentTask, 'question' | 'locale'>): Wanted {
  const asked = [...names].filter(([, name]) => question.search(name) >= 0)
  const rest = asked.reduce((text, [, name]) => text.replace(name, ' '), question)
  return { words: tellingWords(rest, locale), names: asked.map(([wanted]) => wanted) }
}
