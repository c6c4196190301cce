/*
 * Prepares a proposed change for review: its title, the few lines that sum it up, and the texts
 * around them. reviewOf first works out the kind and whether the change can be shown; the
 * functions for titles and texts then take that record and choose the wording by kind. Plain texts
 * are compared line by line, transcripts sentence by sentence.
 */
import type { AgentInteraction, TranscriptPreview } from '@/common/agent/agentInteractions'
import { changeKindOf } from '@/common/agent/interactionRules'
import type { InteractionCopy } from '@/common/agent/interactionTexts'
import { diffLines } from '@/common/agent/lineDiff'
import { applyModulePatch, type ModulePreview } from '@/common/agent/modulePatches'
import { fillIn } from '@/texts'
import { changeWords } from '../changeWords'

/** A proposed change as the user reviews it. */
export interface ChangeReview {
  kind: ReturnType<typeof changeKindOf>
  row: AgentInteraction
  /** Of mind maps and to-dos. */
  preview?: ModulePreview
  /** It can be shown as a whole. */
  isShowable: boolean
  isDeletion: boolean
}

const mostLines = 3

export function reviewOf(row: AgentInteraction): ChangeReview {
  const kind = changeKindOf(row)
  const preview = applyModulePatch(row)
  // All entries are worked out before one is picked by kind, so each has to cope with a missing
  // preview. To-dos need a valid patch, a mind map only something to draw.
  const isShowable = {
    comments: row.comment !== undefined,
    todos: preview?.valid === true,
    mindmap: preview?.mindmap !== undefined,
    transcript: row.transcript !== undefined,
    summary: true,
  }[kind]
  return { kind, row, preview, isShowable, isDeletion: row.operation === 'delete_todo' }
}

export function reviewTitle(review: ChangeReview, copy: InteractionCopy): string {
  const { kind, row, preview, isShowable, isDeletion } = review
  // Stricter than isShowable: a mind map also needs a valid patch, a summary needs text, and a
  // deletion never counts as ready, so that its title asks for confirmation unless the row brings
  // its own.
  const isReady = {
    comments: isShowable,
    todos: isShowable && !isDeletion,
    mindmap: preview?.valid === true,
    transcript: isShowable,
    summary: row.after.trim() !== '',
  }[kind]
  if (row.status === 'pending' && isReady) {
    return fillIn(copy[changeWords[kind].ready], { count: preview?.todos.length ?? 0 })
  }
  return row.title || copy[isDeletion ? 'confirmDeleteTodo' : changeWords[kind].preview]
}

interface MainChange {
  /** What happens to it, such as "Renamed". */
  note?: string
  text: string
}

/** The first few changes, in short. */
export function mainChanges(
  { kind, row, preview, isShowable }: ChangeReview,
  copy: InteractionCopy,
): MainChange[] {
  // Transcripts get a count of changed sentences from noChangesText instead.
  if (kind === 'transcript' || !isShowable) return []
  if (kind === 'todos') {
    const todos = preview?.todos.slice(0, mostLines) ?? []
    // A change without a new title is told by the former one.
    return todos.map(({ before, after }) => ({ text: after.title ?? before?.title ?? '' }))
  }
  if (kind === 'mindmap') {
    const labels = new Map(preview?.tree.map(({ key, label }) => [key, label]))
    return (preview?.changes ?? []).slice(0, mostLines).map((change) => {
      // A modified entry is named by its label in the tree, the others by their new text. Where
      // that is empty, as it can be for something removed, the old text stands in.
      const place = change.kind === 'modified' ? labels.get(change.key) : change.after
      return { note: copy[change.kind], text: place || change.before }
    })
  }
  return mainChangesOfText(row.before, row.after).map((text) => ({ text }))
}

/** What is new counts more than what goes, and sentences more than headings. */
export function mainChangesOfText(before: string, after: string): string[] {
  const changed = diffLines(before, after).lines.filter(
    ({ kind, text }) => kind !== 'unchanged' && text.trim(),
  )
  // Lines that go are told only if none is new: from "One", "Two" to "One" alone, that is "Two".
  const lines = preferred(changed, ({ kind }) => kind === 'added').map(({ text }) => text.trim())
  // Headings are sorted out while they still have their marks, since nothing would tell them apart
  // afterwards.
  const told = preferred(lines, (line) => !/^#{1,6}\s/.test(line)).map(withoutMarks)
  // Doubles go before the list is cut, so they take up no place: a, a, b, c, d becomes a, b, c.
  return [...new Set(told.filter(Boolean))].slice(0, mostLines)
}

/**
 * Falls back to all entries, so a list that has some never comes out empty.
 */
function preferred<Entry>(entries: Entry[], isBetter: (entry: Entry) => boolean): Entry[] {
  const better = entries.filter(isBetter)
  return better.length ? better : entries
}

/**
 * Takes off one leading mark, and only if a blank follows. The stars of "**New** words" are thus
 * not taken for a bullet, but removed as a pair.
 */
const withoutMarks = (line: string) =>
  line
    .replace(/^(?:#{1,6}|[-*+•]|\d+[.)])\s+/, '')
    .replaceAll('**', '')
    .replaceAll('`', '')
    .trim()

/** In place of the main changes, where none can be told. */
export function noChangesText(review: ChangeReview, copy: InteractionCopy): string {
  const { kind, row, isShowable } = review
  if (!isShowable) return copy.invalidPreview
  if (kind === 'mindmap') return copy.mindmapNoChanges
  if (kind === 'transcript') {
    return fillIn(copy.transcriptReviewChanges, { count: changedSentences(row.transcript).length })
  }
  if (!row.after.trim()) return copy.empty
  // Blanks at either end don't count as a change.
  return row.after.trim() === row.before.trim() ? copy.summaryNoChanges : copy.summaryLong
}

/** In the order in which they were spoken. */
export function changedSentences(transcript?: TranscriptPreview) {
  if (!transcript) return []
  const { channelId, sentences, context } = transcript
  const texts = new Map(sentences.map(({ id, after }) => [id, after]))
  return context.flatMap((sentence) => {
    // An id counts only within the channel of the change; sentences of other channels are passed
    // over, as are those whose text stays the same.
    const after = sentence.channelId === channelId ? texts.get(sentence.id) : undefined
    return after === undefined || after === sentence.text ? [] : { ...sentence, after }
  })
}

export const isModuleChange = ({ kind }: ChangeReview) => kind === 'todos' || kind === 'mindmap'

/** Leads to the whole change, or where there is none, to the field that asks for another one. */
export const detailsText = ({ kind, isShowable }: ChangeReview, copy: InteractionCopy): string =>
  copy[isShowable ? changeWords[kind].details : 'revise']
