/*
 * Chooses what a question in the chat gets: the introduction, a show played because the question
 * is its name, or the answer that answerTo gives. The same groups feed the flat list that is
 * searched and the introduction that is printed, so a show added to a group can at once be read
 * about and asked for. Names are compared through bare, on both sides.
 */
import { textIn, type Text, type TextValues } from '../../src/texts.ts'
import { askerOf, type AgentConversation } from '../data/agentConversations.ts'
import type { AgentTask } from '../data/agentTasks.ts'
import type { World } from '../world.ts'
import { answerTo } from './answer.ts'
import { saying, type Answer } from './goOn.ts'
import { placeOf } from './place.ts'
import { changeShows } from './shows/changes.ts'
import { failure, refusal } from './shows/failures.ts'
import { fileForm, fileShows } from './shows/files.ts'
import { questionShows } from './shows/questions.ts'
import type { Show } from './shows/show.ts'
import { sources } from './shows/sources.ts'
import { steps } from './shows/steps.ts'
import { toolCalls } from './shows/toolCalls.ts'

/** In the order in which the assistant names them. */
const groups: { title: Text; shows: Show[] }[] = [
  {
    title: ['过程和来源', '過程和來源', 'How it works', '経過と出典'],
    shows: [steps, sources, toolCalls, refusal, failure],
  },
  {
    title: ['向你提问', '向您提問', 'Questions to you', 'あなたへの質問'],
    shows: questionShows,
  },
  {
    title: [
      '用录音制作的文件',
      '用錄音製作的檔案',
      'Files made from a recording',
      '録音から作るファイル',
    ],
    shows: [...fileShows, fileForm],
  },
  {
    title: [
      '修改录音的内容（确认后才会生效）',
      '修改錄音的內容（確認後才會生效）',
      'Changes of a recording, once you approve',
      '録音内容の変更（承認後に反映）',
    ],
    shows: changeShows,
  },
]
/**
 * The first match wins, so a name that equals an earlier one once it is bare would never reach its
 * own show.
 */
const shows = groups.flatMap((group) => group.shows)

/** Who asks this hears what the chat can show. */
export const whatItDoes: Text = [
  '你能做什么？',
  '你能做什麼？',
  'What can you do?',
  '何ができますか？',
]

/** Shows what somebody named; all other questions get an answer. */
export async function performanceFor(
  world: World,
  conversation: AgentConversation,
  task: AgentTask,
): Promise<Answer> {
  const say = (text: Text, values?: TextValues) => textIn(task.locale, text, values)
  // Compares with the text in each language, whatever the task's locale: “Chart” plays its show in
  // a Japanese chat, too.
  const isAsked = (text: Text) => text.some((one) => bare(one) === bare(task.question))
  if (isAsked(whatItDoes)) return introduction(say)
  const show = shows.find(({ name }) => isAsked(name))
  const asker = askerOf(world, conversation)
  // Without an asker even a show's name goes to answerTo, as a show can't be played without one.
  if (!show || !asker) return answerTo(world, conversation, task)
  const place = placeOf(world, conversation, task)
  return show.play({ world, asker, place, locale: task.locale, say })
}

/** People write it with or without signs and capitals. */
function bare(text: string) {
  // “What can you do?” becomes “whatcanyoudo”. Only punctuation and white space go; symbols such
  // as “+” stay and must match.
  return text.toLowerCase().replace(/[\p{P}\s]/gu, '')
}

function introduction(say: (text: Text) => string): Answer {
  const line = ({ name, tells }: Show) =>
    tells ? `- **${say(name)}**: ${say(tells)}` : `- ${say(name)}`
  const lists = groups.map(
    (group) => `### ${say(group.title)}\n\n${group.shows.map(line).join('\n')}`,
  )
  // The first show of each group is proposed as a question. Its name comes back as the next
  // question and plays the show, so the order within a group decides what is proposed.
  const questions = groups.flatMap((group) => group.shows.slice(0, 1)).map(({ name }) => say(name))
  // Stands behind the spread so that these questions replace those that saying returns.
  return { ...saying([say(whatItLooksFor), say(nameOne), ...lists].join('\n\n')), questions }
}

const whatItLooksFor: Text = [
  '我在录音文字、待办和思维导图中查找你问题里的词，并复述找到的内容。我并不理解它们，也不能读取图片和文件。',
  '我在錄音文字、待辦和心智圖中尋找您問題裡的詞，並複述找到的內容。我並不理解它們，也無法讀取圖片和檔案。',
  'I look for the words of your question in transcripts, to-dos and mind maps, and repeat what I find. I don’t understand any of it, and I can’t read pictures and files.',
  '質問に含まれる言葉を文字起こし、タスク、マインドマップから探し、見つかった内容をそのままお伝えします。内容を理解しているわけではなく、画像やファイルは読めません。',
]

const nameOne: Text = [
  '发送下面的名称，可以看到聊天能显示什么：',
  '傳送下面的名稱，可以看到聊天能顯示什麼：',
  'Send one of these names to see what a chat can show:',
  '次の名前を送ると、チャットに表示できるものを確認できます。',
]
