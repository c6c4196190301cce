import type { changeKindOf } from '@/common/agent/interactionRules'
import type { InteractionCopy } from '@/common/agent/interactionTexts'

/** What is said of a change that the assistant proposes, by what it changes. */
export const changeWords = {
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
} as const satisfies Record<ReturnType<typeof changeKindOf>, Record<Saying, keyof InteractionCopy>>

/** On its card, while it is looked at, once it can be approved, above its parts and on the way to all of it. */
type Saying = 'card' | 'preview' | 'ready' | 'changes' | 'details'
