import type { changeKindOf } from '@/common/agent/interactionRules'
import type { InteractionCopy } from '@/common/agent/interactionTexts'

/** What is said of a change that the assistant proposes. */
interface ChangeWords {
  /** On its card in the chat. */
  card: keyof InteractionCopy
  /** Over a change that can only be looked at. */
  preview: keyof InteractionCopy
  /** Over one that can be approved. */
  ready: keyof InteractionCopy
  /** Above its main parts. */
  changes: keyof InteractionCopy
  /** Leads to all of it. */
  details: keyof InteractionCopy
}

/** By what it changes. */
export const changeWords: Record<ReturnType<typeof changeKindOf>, ChangeWords> = {
  summary: {
    card: 'summaryCardTitle',
    preview: 'summaryPreview',
    ready: 'summaryReady',
    changes: 'summaryChanges',
    details: 'summaryDetails',
  },
  transcript: {
    card: 'transcriptPreview',
    preview: 'transcriptPreview',
    ready: 'transcriptReady',
    changes: 'summaryChanges',
    details: 'transcriptDetails',
  },
  mindmap: {
    card: 'mindmapPreview',
    preview: 'mindmapPreview',
    ready: 'mindmapReady',
    changes: 'mindmapChanges',
    details: 'mindmapDetails',
  },
  todos: {
    card: 'todoPreview',
    preview: 'todoPreview',
    ready: 'todoReady',
    changes: 'todoChanges',
    details: 'todoDetails',
  },
  comments: {
    card: 'commentPreview',
    preview: 'commentPreview',
    ready: 'commentReady',
    changes: 'summaryChanges',
    details: 'commentDetails',
  },
}
