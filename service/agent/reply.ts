/*
 * Takes people's replies to what the assistant asked or proposed, and marks proposals that no
 * longer fit. A reply passes through two phases: an asynchronous one prepares a Decide function,
 * then a synchronous one inside allOrNothing reads the task again, checks it and writes. Both ways
 * of changing an interaction end in putOutcome, which stores the task and lets the assistant go on
 * if there is something next. Whatever was read before an await may be out of date after it, so
 * the task is fetched anew each time.
 */
import { askerOf } from '../data/agentConversations.ts'
import {
  interactionsOf,
  type Ask,
  type Interaction,
  type Question,
} from '../data/agentInteractions.ts'
import { agentTasks, type AgentTask } from '../data/agentTasks.ts'
import type { Asker } from '../data/tokens.ts'
import { readObject, texts, type JsonObject } from '../json.ts'
import { Refusal, refusals, refuse } from '../refusals.ts'
import type { World } from '../world.ts'
import { answerToReply } from './answerToReply.ts'
import { applied, outdated, proposedAnew, refused, type Outcome } from './changes/decisions.ts'
import { readerFor, touchedBy } from './changes/proposals.ts'
import { sceneReader } from './changes/scene.ts'
import { orderedFile } from './files/orderedFile.ts'
import type { Asked } from './findAgentTask.ts'
import { answersIn, readAnswer } from './forms.ts'
import { goOn } from './goOn.ts'
import { actionsFor } from './interactionItems.ts'
import { placeOf } from './place.ts'
import { replyTexts } from './replyTexts.ts'

/** Takes a reply once, however often it comes: an app that heard no answer sends it again. */
export async function takeReply(
  world: World,
  asker: Asker,
  asked: Asked,
  id: string,
  body: JsonObject,
): Promise<Interaction | Refusal> {
  // Action and payload together identify a reply. The order of the payload's keys counts: the same
  // values in another order make another reply.
  const { action } = texts(body, 'action')
  const payload = readObject(body, 'payload') ?? {}
  const reply = JSON.stringify({ action, payload })
  const known = interactionsOf(asked.task).find((one) => one.id === id)
  if (!known || known.replies.includes(reply)) return known ?? refusals.notFound

  // What takes time comes first: nobody may change anything between the last look and the change.
  const decide =
    known.ask.kind === 'question'
      ? await prepareAnswer(world, asker, asked, id, known.ask, payload)
      : await prepareDecision(world, asker, asked, known.ask, action, payload)
  // The checks are repeated on the current task. If the same reply comes twice at once, both may
  // pass the look above, but the second finds the first one's entry here and changes nothing.
  return allOrNothing(world, () => {
    const task = agentTasks(world).get(asked.task.id)
    const interaction = task && interactionsOf(task).find((one) => one.id === id)
    if (!interaction) return refusals.notFound
    if (interaction.replies.includes(reply)) return interaction
    // An action that doesn't fit a pending interaction is invalid; one that comes after the
    // decision gets a 409. So “reject” on a stale proposal is told that it was decided already.
    if (!isAllowed(interaction, action)) {
      return interaction.status === 'pending' ? refusals.invalid : decidedAlready
    }
    const outcome = decide(task)
    if (outcome instanceof Refusal) return outcome
    const replies = [...interaction.replies, reply]
    return putOutcome(world, task, { ...interaction, replies }, outcome)
  })
}

/**
 * Runs inside the transaction and can't wait for anything, so all that needs an await must be done
 * before one is returned.
 */
type Decide = (task: AgentTask) => Outcome | Refusal

async function prepareAnswer(
  world: World,
  asker: Asker,
  asked: Asked,
  id: string,
  ask: Question,
  payload: JsonObject,
): Promise<Decide> {
  // An unreadable answer is refused only when the decision runs. A repeated reply or an
  // interaction decided meanwhile is thus noticed first.
  const answer = readAnswer(ask, payload)
  if (!answer) return () => refusals.invalid
  const next = ask.makes && (await orderedFile(world, asker, asked, answersIn(ask, answer)))
  // What was asked at once is answered one by one: the assistant goes on behind the last of them.
  const isLast = (task: AgentTask) =>
    !interactionsOf(task).some((one) => one.id !== id && one.status === 'pending')
  // With two questions pending, the answer to one only stores its status; the answer to the other
  // finds none pending and adds what comes next. A prepared file takes precedence over
  // answerToReply.
  return (task) => ({
    change: { status: 'answered', answer },
    ...(isLast(task) && { next: next ?? answerToReply(task, ask, answer) }),
  })
}

async function prepareDecision(
  world: World,
  asker: Asker,
  { conversation, task }: Asked,
  ask: Exclude<Ask, Question>,
  action: string,
  payload: JsonObject,
): Promise<Decide> {
  // Only proposals can be carried out. For the other kinds that come here, each action that
  // isAllowed lets through ends like a rejection.
  if (ask.kind !== 'proposal' || action === 'reject') return refused
  if (action === 'approve' || action === 'edit_and_approve') {
    // The reader is handed on uncalled, so that applied can look at the scene at the moment of the
    // change and not before the wait.
    const look = await sceneReader(world, asker, ask.record)
    return (now) => applied(now, ask, action === 'approve' ? undefined : payload, look)
  }
  const look = await readerFor(world, asker, placeOf(world, conversation, task), ask.record)
  // Trying again needs no words, while any other action that gets here must bring a text that
  // isn't blank.
  const isWish = action === 'retry_generation' || texts(payload, 'text').text.trim() !== ''
  return (now) => (isWish ? proposedAnew(now, ask, look()) : refusals.invalid)
}

/** The task as it stands, once it is known whether its proposals still fit what they are about. */
export async function withChangesNoticed(world: World, { conversation, task: known }: Asked) {
  // Without an asker nothing can be looked at, so the loop has no rounds and the task is returned
  // as it is stored.
  const asker = askerOf(world, conversation)
  for (const { id, ask, status } of asker ? interactionsOf(known) : []) {
    if (!asker || ask.kind !== 'proposal' || status !== 'pending') continue
    const look = await sceneReader(world, asker, ask.record)
    // Each round may have stored a new task, and others may have decided during the wait. Going on
    // with the first copy would overwrite both.
    const task = agentTasks(world).get(known.id)
    const interaction = task && interactionsOf(task).find((one) => one.id === id)
    if (!task || interaction?.status !== 'pending') continue
    const scene = look()
    // A scene that isn't ready counts as unchanged, since it can't be compared yet. A scene that
    // is gone makes the proposal outdated, and so does any difference from what was seen when it
    // was made.
    const isAsItWas = scene && (!scene.isReady || touchedBy(scene, ask) === ask.seen)
    if (!isAsItWas) putOutcome(world, task, interaction, outdated(task))
  }
  return agentTasks(world).get(known.id) ?? known
}

function isAllowed({ status, ask }: Interaction, action: string) {
  // Only a stale proposal can be generated again, so this must be asked before the rule for
  // pending ones.
  if (action === 'retry_generation') return status === 'stale'
  return status === 'pending' && actionsFor(ask).includes(action)
}

function putOutcome(
  world: World,
  task: AgentTask,
  interaction: Interaction,
  { change, next }: Outcome,
) {
  // The outcome's fields win over the old ones. The changed interaction is put into the task
  // before goOn gets it, so that what follows builds on the decision.
  const changed = { ...interaction, ...change }
  const interactions = task.interactions?.map((one) => (one.id === changed.id ? changed : one))
  const known = { ...task, interactions }
  agentTasks(world).put(next ? goOn(known, next) : known)
  return changed
}

/** A refusal undoes what was written before it. */
function allOrNothing<Result>(world: World, work: () => Result | Refusal): Result | Refusal {
  // The state takes back its writes when the work throws, so a returned refusal is thrown inside
  // and caught outside. Other errors pass through unchanged.
  try {
    return world.state.allOrNothing(() => {
      const result = work()
      if (result instanceof Refusal) throw result
      return result
    })
  } catch (refusal) {
    if (refusal instanceof Refusal) return refusal
    throw refusal
  }
}

const decidedAlready = refuse(409, replyTexts.decidedAlready)
