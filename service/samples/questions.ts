/*
 * Fills a world with past conversations, so that four people have questions and answers to look
 * back on. talk plays each question through: it makes a task, has goOn carry it out with the
 * performance for it, stores task and conversation, then approves what the task proposes. Accounts
 * must be in the world first, and recordings too, since these set the language and the subject of
 * the questions.
 */
import { textIn, type Locale, type Text } from '../../src/texts.ts'
import { goOn } from '../agent/goOn.ts'
import { performanceFor } from '../agent/performance.ts'
import { takeReply } from '../agent/reply.ts'
import { accounts } from '../data/accounts.ts'
import { agentConversations, startConversation } from '../data/agentConversations.ts'
import { agentTasks, newTask } from '../data/agentTasks.ts'
import { listedRecords } from '../data/records.ts'
import { sample } from '../plumbing/samples.ts'
import type { World } from '../world.ts'
import { people } from './people.ts'
import { latestSample } from './records.ts'

const minute = 60_000
const hour = 60 * minute

/** What people have asked the assistant: over all recordings, and about the latest one. */
sample(async (world) => {
  const { lena, anna, yuki, leon } = people
  const locale = world.region === 'mainland' ? 'zh-CN' : 'en-US'
  for (const { id } of [lena, anna, yuki, leon]) {
    // The language of the first recording listed, or that of the region when there is none: Yuki's
    // is ja-JP, so the chart is asked for as グラフ.
    const language = listedRecords(world, id)[0]?.language ?? locale
    await talk(world, { account: id, record: '', locale: language, ago: 26 * hour }, [
      ['图表', '圖表', 'Chart', 'グラフ'],
      ['Markdown 文件', 'Markdown 檔案', 'Markdown file', 'Markdown ファイル'],
      ['新建待办', '新增待辦', 'Add a to-do', 'タスクの追加'],
    ])
  }
  await talk(world, { account: lena.id, record: '', locale, ago: 5 * hour }, [
    ['有哪些待办？', '有哪些待辦？', 'What are the to-dos?', 'タスクは何ですか？'],
    ['体育馆能用吗？', '體育館能用嗎？', 'Can we use the gym?', '体育館は使えますか？'],
  ])
  await talk(world, { account: lena.id, record: latestSample(world), locale, ago: 3 * hour }, [
    ['请总结主要内容', '請總結主要內容', 'Summarize the main points', '要点をまとめてください'],
  ])
})

interface Occasion {
  account: string
  record: string
  locale: Locale
  ago: number
}

async function talk(
  world: World,
  { account: id, record, locale, ago }: Occasion,
  questions: [Text, ...Text[]],
) {
  const account = accounts(world).get(id)
  // Without an account the whole talk is left out, and no error tells of it.
  if (!account) return
  const createdAt = Date.now() - ago
  const asker = { account, space: account.id }
  const title = textIn(locale, questions[0])
  const conversation = { ...startConversation(world, asker, { record }, title), createdAt }
  for (const [index, text] of questions.entries()) {
    const startedAt = createdAt + index * minute
    const question = textIn(locale, text)
    const asked = newTask({ conversation: conversation.id, question, locale, startedAt })
    const task = goOn(asked, await performanceFor(world, conversation, asked), startedAt)
    agentTasks(world).put(task)
    // Put again with each question, so askedAt ends at the last one: for three questions,
    // createdAt plus 2 minutes.
    agentConversations(world).put({ ...conversation, askedAt: startedAt })
    for (const { id: proposal } of task.interactions ?? []) {
      await takeReply(world, asker, { conversation, task }, proposal, { action: 'approve' })
    }
    // It was approved back then, too.
    const { later = [], ...now } = agentTasks(world).get(task.id) ?? task
    // takeReply is given no time, so what it leaves for later is dated here: 60,000 / 4 ms, 15
    // seconds after the question.
    const soon = later.map((work) => ({ ...work, startedAt: startedAt + minute / 4 }))
    agentTasks(world).put({ ...now, later: soon })
  }
}
