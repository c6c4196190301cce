import { textIn, type Text } from '../../src/texts.ts'
import { goOn } from '../agent/goOn.ts'
import { performanceFor } from '../agent/performance.ts'
import { accounts } from '../data/accounts.ts'
import { agentConversations, startConversation } from '../data/agentConversations.ts'
import { agentTasks, newTask } from '../data/agentTasks.ts'
import { sample } from '../plumbing/samples.ts'
import type { World } from '../world.ts'
import { people } from './people.ts'
import { latestSample } from './records.ts'

const minute = 60_000
const hour = 60 * minute

/** What somebody has asked the assistant: over all recordings, and about the latest one. */
sample(async (world) => {
  await talk(world, '', 5 * hour, [
    ['有哪些待办？', '有哪些待辦？', 'What are the to-dos?', 'タスクは何ですか？'],
    ['体育馆能用吗？', '體育館能用嗎？', 'Can we use the gym?', '体育館は使えますか？'],
  ])
  await talk(world, latestSample(world), 3 * hour, [
    ['请总结主要内容', '請總結主要內容', 'Summarize the main points', '要点をまとめてください'],
  ])
})

async function talk(world: World, record: string, ago: number, questions: [Text, ...Text[]]) {
  const account = accounts(world).get(people.lena.id)
  if (!account) return
  const locale = world.region === 'mainland' ? 'zh-CN' : 'en-US'
  const createdAt = Date.now() - ago
  const asker = { account, space: account.id }
  const title = textIn(locale, questions[0])
  const conversation = { ...startConversation(world, asker, { record }, title), createdAt }
  for (const [index, text] of questions.entries()) {
    const startedAt = createdAt + index * minute
    const question = textIn(locale, text)
    const task = newTask({ conversation: conversation.id, question, locale, startedAt })
    const answer = await performanceFor(world, conversation, task)
    agentTasks(world).put(goOn(task, answer, startedAt))
    agentConversations(world).put({ ...conversation, askedAt: startedAt })
  }
}
