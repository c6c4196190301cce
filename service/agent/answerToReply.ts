/*
 * Answers a reply to the assistant's question with a Markdown list of titles and what was said to
 * them. Questions of the same task that were answered before come first, then the one answered
 * now.
 */
import { textIn } from '../../src/texts.ts'
import { interactionsOf, type Question } from '../data/agentInteractions.ts'
import type { AgentTask } from '../data/agentTasks.ts'
import type { JsonObject } from '../json.ts'
import { answersIn } from './forms.ts'
import { saying, type Answer } from './goOn.ts'
import { replyTexts } from './replyTexts.ts'
import { listed, plain } from './writeAnswer.ts'

/** Repeats what somebody answered, here and to the questions beside this one. */
export function answerToReply(task: AgentTask, question: Question, answer: JsonObject): Answer {
  const { locale } = task
  // Proposals and questions still open add no lines. An answer with nothing said gets a fixed text
  // instead.
  const before = interactionsOf(task).flatMap((one) =>
    one.ask.kind === 'question' && one.answer ? answersIn(one.ask, one.answer) : [],
  )
  const lines = [...before, ...answersIn(question, answer)].map(({ title, said }) => {
    const words = said.length > 0 ? listed(said, locale) : textIn(locale, replyTexts.noAnswer)
    return `- **${plain(title)}** ${plain(words)}`
  })
  return saying(`${textIn(locale, replyTexts.answered)}\n\n${lines.join('\n')}`)
}
