import type { AgentConversation } from '../data/agentConversations.ts'
import type { AgentTask } from '../data/agentTasks.ts'
import type { World } from '../world.ts'
import type { Answer } from './goOn.ts'
import { exactForm } from './models.ts'
import { nextQuestions } from './nextQuestions.ts'
import { websitePassages } from './passages.ts'
import { passagesAt, placeOf, type Place } from './place.ts'
import { wantedIn, type Wanted } from './question.ts'
import { allOf, bestOf, search, type Findings, type Hit } from './search.ts'
import { searchSteps } from './searchSteps.ts'
import { writeAnswer } from './writeAnswer.ts'

/** What was looked for, where, and what came of it. */
export interface Outcome extends Wanted {
  place: Place
  findings: Findings
  hits: Hit[]
  /** So many others belong to them. */
  more: number
  /** Missing when nobody looked there. */
  webHits?: Hit[]
}

const longestList = 30

/** Looks for the words of a question and repeats what has them. It understands neither. */
export async function answerTo(
  world: World,
  conversation: AgentConversation,
  task: AgentTask,
): Promise<Answer> {
  const { locale, isDeep, model } = task
  const isExact = model === exactForm
  const place = placeOf(world, conversation, task)
  const wanted = wantedIn(task)
  const { words, names } = wanted
  const passages = passagesAt(world, place, locale)
  const findings = await search(passages, new Set([...words, ...names]), isExact)
  // Whoever names no word wants a list.
  const found = words.size > 0 ? bestOf(findings, isDeep ? 12 : 5) : allOf(findings)
  const hits = found.slice(0, longestList)

  async function searchWebsite() {
    const pages = await search(websitePassages(world, locale), words, isExact)
    const isOnTopic = (hit: Hit) => hit.words.length * 2 > words.size
    return bestOf(pages, isDeep ? 4 : 2).filter(isOnTopic)
  }
  const webHits = task.searchesWeb && words.size > 0 ? await searchWebsite() : undefined

  const more = found.length - hits.length
  const outcome = { ...wanted, place, findings, hits, more, webHits }
  const sources = [...hits, ...(webHits ?? [])].map(({ passage }) => passage.source)
  return {
    steps: searchSteps(outcome, locale),
    answer: writeAnswer(outcome, task),
    sources,
    questions: await nextQuestions(world, place, sources, locale),
  }
}
