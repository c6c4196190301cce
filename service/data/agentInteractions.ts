import type { JsonObject } from '../json.ts'
import { progressAt, type Progress } from './agentProgress.ts'
import type { AgentTask } from './agentTasks.ts'

/** Something that the assistant asks, or a change that it proposes. Its task waits for the reply. */
export interface Interaction {
  /** "int_" and a number. */
  id: string
  /** The place of its step among those of the task, and of its call among those of the step. */
  step: number
  call: number
  createdAt: number
  status: 'pending' | 'answered' | 'cancelled' | 'stale' | 'superseded'
  ask: Ask
  /** All replies that counted, as JSON: an app that heard no answer sends the same once more. */
  replies: string[]
  answer?: JsonObject
  /** Of a proposal that was applied. */
  receipt?: { at: number; before: string; after: string }
}

export type Ask = Question | Errand | Proposal

export interface Question {
  kind: 'question'
  title: string
  placeholder?: string
  /** One, or several that each have a title of their own. */
  forms: Form | NamedForm[]
  /** What comes of the answer; without it, the assistant repeats what it heard. */
  makes?: 'file'
}

export interface Form {
  mode: 'single' | 'multiple' | 'text'
  options?: Option[]
  /** How many of them somebody has to choose, and may choose; one, when missing. */
  least?: number
  most?: number
  /** Instead of an option, they may write something. */
  allowsOther?: boolean
}

export interface NamedForm extends Form {
  id: string
  title: string
}

export interface Option {
  id: string
  label: string
  isRecommended?: boolean
}

/** Something that nobody can do on a phone. */
export interface Errand {
  kind: 'auth' | 'docs'
  title: string
  details: string
}

export type ChangedModule = 'summary' | 'todos' | 'mindmap' | 'transcript' | 'comments' | 'title'

/** A change of a recording, which nobody has made yet. */
export interface Proposal {
  kind: 'proposal'
  title: string
  record: string
  module: ChangedModule
  operation: string
  /** Counts those that somebody had made anew: each is another one. */
  version: number
  /** What is to stand there, or what is to change in it. */
  content?: string
  patch?: JsonObject
  /** What stood there, as far as people need it to compare. */
  before: string | object
  /** What it replaces and where it goes, as JSON: nobody may have touched that since. */
  seen: string
  /** Asked in the way of older services, which an app finds in the task itself. */
  isOldForm?: boolean
}

/** Those of a task that somebody can see by now. Who stops a task answers nothing more. */
export function interactionsOf(task: AgentTask, progress: Progress = progressAt(task)) {
  return (task.interactions ?? [])
    .filter(({ step }) => progress.steps[step] !== undefined)
    .map((one): Interaction => {
      const isOver = one.status === 'pending' && progress.status === 'cancelled'
      return isOver ? { ...one, status: 'cancelled' } : one
    })
}
