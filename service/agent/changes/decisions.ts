/*
 * Carries out what somebody decides about a proposal of the assistant: refuse it, apply it,
 * perhaps edited, or ask for another. Each way returns the interaction's new status and usually
 * what the assistant says next, or a Refusal that leaves the status alone. Applying hands the
 * change to the editor of the proposal's module, which does the writing.
 */
import { textIn } from '../../../src/texts.ts'
import type { Interaction, Proposal } from '../../data/agentInteractions.ts'
import type { AgentTask } from '../../data/agentTasks.ts'
import { recordName } from '../../data/recordAnswers.ts'
import { readObject, texts, type JsonObject } from '../../json.ts'
import { Refusal, refusals, refuse } from '../../refusals.ts'
import { saying, type Answer } from '../goOn.ts'
import { replyTexts } from '../replyTexts.ts'
import { plain } from '../writeAnswer.ts'
import { editors, propose, revisionOf, touchedBy } from './proposals.ts'
import type { Scene } from './scene.ts'

/** What becomes of an interaction, and what the assistant does then. */
export interface Outcome {
  change: Partial<Interaction>
  next?: Answer
}

export function refused({ locale }: AgentTask): Outcome {
  return { change: { status: 'cancelled' }, next: saying(textIn(locale, replyTexts.leftAsItWas)) }
}

/** Somebody has changed what the proposal is about, or it is gone. */
export function outdated({ locale }: AgentTask): Outcome {
  const failure = { code: 'source_changed', message: textIn(locale, replyTexts.changedMeanwhile) }
  return { change: { status: 'stale' }, next: { ...saying(''), failure } }
}

/** Makes the change, unless somebody has touched what it is about. */
export function applied(
  task: AgentTask,
  ask: Proposal,
  edited: JsonObject | undefined,
  look: () => Scene | undefined,
): Outcome | Refusal {
  const scene = look()
  if (scene && !scene.isReady) return stillListening
  // What the proposal saw when it was made must still be there unchanged, or applying it would
  // overwrite somebody's work. A recording that is gone counts as changed, too.
  if (!scene || touchedBy(scene, ask) !== ask.seen) return outdated(task)
  const answer = edited && readEdited(ask, edited)
  // No edit at all applies the proposal as it stands; an edit that can't be accepted is refused
  // rather than ignored.
  if (edited && !answer) return refusals.invalid
  const change = { ...ask, ...answer }
  const refusal = editors[ask.module].apply(scene, change)
  if (refusal instanceof Refusal) return refusal

  const at = Date.now()
  // Looks again, since the scene from above was taken before the change. The receipt then holds
  // the revisions from before and after.
  const after = revisionOf(touchedBy(look() ?? scene, change), at)
  const receipt = { at, before: revisionOf(ask.seen), after }
  const { locale } = task
  const title = plain(recordName(scene.record))
  const resource = `audio:${ask.record}:${ask.module}`
  const call = { name: 'api_call', purpose: ask.title, arguments: { method: 'PATCH', resource } }
  return {
    change: { status: 'answered', receipt, ...(answer && { answer }) },
    next: {
      ...saying(textIn(locale, replyTexts.changed, { title })),
      steps: [{ purpose: '', calls: [call], lasts: 1500 }],
    },
  }
}

/**
 * The limit counts bytes, not characters: at three bytes each in UTF-8, it holds 349,525 Chinese
 * characters.
 */
const mostBytes = 1024 ** 2

/** What people may change of a proposal: the text, but not where it goes. */
function readEdited({ module, patch }: Proposal, edited: JsonObject) {
  if (module === 'summary') {
    const { content } = texts(edited, 'content')
    return content.trim() && Buffer.byteLength(content) <= mostBytes ? { content } : undefined
  }
  const given = readObject(edited, 'patch') ?? {}
  const { text } = texts(given, 'text')
  // Both sides carry the new text, so any other difference shows. With a patch of { place: 1,
  // text: 'a' }, an edit to { place: 1, text: 'b' } passes, while { place: 2, text: 'b' } or an
  // added key fails.
  const isSame = JSON.stringify({ ...patch, text }) === JSON.stringify({ ...patch, ...given })
  return text.trim() && isSame ? { patch: { ...patch, text } } : undefined
}

/** Another version takes the place of the one before. It can't tell what somebody wishes of it. */
export function proposedAnew(
  task: AgentTask,
  ask: Proposal,
  scene: Scene | undefined,
): Outcome | Refusal {
  if (scene && !scene.isReady) return stillListening
  const { locale } = task
  const change = { status: 'superseded' } as const
  // The higher version lets the editors choose differently. If they find nothing, the old proposal
  // is superseded all the same.
  const proposal = propose(scene, { ...ask, version: ask.version + 1 })
  if (!proposal) return { change, next: saying(textIn(locale, replyTexts.nothingToChange)) }
  const purpose = textIn(locale, replyTexts.another)
  const steps = [{ kind: 'observation' as const, purpose, lasts: 800 }]
  return { change, next: { ...saying(''), steps, asks: [proposal] } }
}

const stillListening = refuse(409, [
  '录音正在处理，请稍后再试',
  '錄音正在處理，請稍後再試',
  'This recording is being processed. Please try again later.',
  'この録音は処理中です。しばらくしてからもう一度お試しください。',
])
