import type { Locale } from '../../src/texts.ts'
import { table, type World } from '../world.ts'
import type { Interaction } from './agentInteractions.ts'
import { newNumber } from './records.ts'

/** A question to the assistant, with all that comes of it. */
export interface AgentTask {
  /** "tsk_" and a number. */
  id: string
  conversation: string
  /** "" when somebody sent files or recordings alone. */
  question: string
  resources: TaskResource[]
  /** The language in which to answer. */
  locale: Locale
  /** Looks longer, and tells more. */
  isDeep: boolean
  searchesWeb: boolean
  model: string
  startedAt: number
  /** When somebody stopped it; missing for all others. */
  stoppedAt?: number
  /** Missing as long as the service looks for an answer. */
  work?: Work
  /** What it did after each reply for which it had waited. */
  later?: Work[]
  /** What it asked and proposed, in that order. */
  interactions?: Interaction[]
  /** What somebody thinks of the answer. */
  feedback: 1 | -1 | 0
}

/** What a question refers to: a recording of the space, or a file that somebody uploaded for it. */
export interface TaskResource {
  kind: 'audio' | 'document' | 'image'
  id: string
  title: string
  isPrimary: boolean
}

/**
 * All that the assistant does until it ends or waits for a reply, settled before it begins: how far
 * it is follows from the time alone.
 */
export interface Work {
  startedAt: number
  steps: Step[]
  /** What is to be done, in the order of the steps; the last one is the answer itself. */
  plan?: string[]
  /** Markdown. "[c1]" stands for the first of the sources. */
  answer: string
  sources: Source[]
  /** What somebody might ask next. */
  questions: string[]
  /** The recording that it chose by itself. */
  chosenRecord?: string
  /** The ids of the files that it made. */
  files?: string[]
  /** Why it breaks off behind the answer. */
  failure?: { code: string; message: string }
  /** It ends with a step in which the assistant asks, and says nothing more until somebody replies. */
  waits?: boolean
}

export interface Step {
  kind?: 'skill' | 'observation'
  /** What it is for; of a thought, the thought itself. */
  purpose: string
  calls?: ToolCall[]
  /** In milliseconds. */
  lasts: number
  /** How it ends; well, when missing. */
  outcome?: 'failed' | 'skipped'
}

export interface ToolCall {
  /** One that the app has a name for, such as "api_search". */
  name: string
  purpose: string
  arguments: object
  result?: object | string
  /** Why it failed. */
  error?: string
}

/** Where something stands that an answer repeats. */
export type Source = { title: string; quote: string } & (
  | {
      kind: 'sentence'
      /** One of the two: the record, or the recording session while there is none. */
      record: string
      session: string
      number: number
      /** In milliseconds from the start of the recording. */
      begin: number
    }
  | { kind: 'todo'; record: string; todo: string }
  | { kind: 'mindmap'; record: string }
  /** A page of the service's own website. */
  | { kind: 'web'; path: string }
)

export const agentTasks = table<AgentTask>('agentTasks')

export function worksOf({ work, later = [] }: AgentTask) {
  return work ? [work, ...later] : []
}

type Asked = Pick<AgentTask, 'conversation' | 'question' | 'locale'>

export function newTask(asked: Asked & Partial<AgentTask>): AgentTask {
  return {
    id: `tsk_${newNumber()}`,
    resources: [],
    isDeep: false,
    searchesWeb: false,
    model: '',
    startedAt: Date.now(),
    feedback: 0,
    ...asked,
  }
}

/** In the order of asking. */
export function tasksOf(world: World, id: string) {
  return agentTasks(world)
    .all()
    .filter(({ conversation }) => conversation === id)
    .toSorted((one, other) => one.startedAt - other.startedAt)
}
