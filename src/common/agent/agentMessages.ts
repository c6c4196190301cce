/*
 * Turns raw JSON of the service into messages, their attachments and conversations, and makes the
 * stand-by answer shown while a task is still streaming. A message hands its attachments to
 * parseAttachments, which first settles id, kind and title of each entry as a base, and then lets
 * the readers for recordings and files fill in the rest from the same entry.
 */
import { coerceObject, coerceString, oneOf, trimmedString, type JsonObject } from '../json'
import type { AgentConversation, AgentMessage, AgentResource } from './agentRecords'
import { toAgentAudioResource, toAgentDocumentResource } from './agentResources'
import { audioIdOfResource, firstText, resourceKey, uniqueBy } from './agentValues'

/**
 * Another role, such as "system", reads as null, and the message is then dropped.
 */
const readRole = oneOf(['user', 'assistant'], null)
/**
 * An unknown word counts as "artifact", which parseAttachments treats as a file.
 */
const readKind = oneOf(
  ['audio', 'document', 'image', 'artifact', 'card', 'note'],
  'artifact' as const,
)

/** Shown elsewhere than in the chat. */
const hiddenTypes = ['clarification', 'task_reply']

/** Null for what is no message of the chat. Throws when it refers to a recording without an id. */
export function parseAgentMessage(value: unknown): AgentMessage | null {
  const source = coerceObject(value)
  const id = trimmedString(source.message_id)
  const role = readRole(source.role)
  const messageType = coerceString(source.message_type)
  if (!id || !role || hiddenTypes.includes(messageType)) return null
  const { feedback, attachments_json, suggested_questions } = source
  // Feedback must be the number 1 or -1; the text "1" reads as 0. Blank and non-text questions are
  // filtered out before the cut to three, so they don't use up a place.
  return {
    id,
    taskId: trimmedString(source.task_id),
    role,
    content: coerceString(source.content),
    createdAt: coerceString(source.created_at),
    messageType,
    feedback: feedback === 1 || feedback === -1 ? feedback : 0,
    resources: parseAttachments(attachments_json),
    questions: Array.isArray(suggested_questions)
      ? suggested_questions.filter((text) => trimmedString(text)).slice(0, 3)
      : [],
  }
}

const arrivingId = (taskId: string) => `stream-${taskId}`

/** An answer that comes in, until it is a message of the service. */
export const arrivingAnswer = (taskId: string): AgentMessage => ({
  id: arrivingId(taskId),
  taskId,
  role: 'assistant',
  content: '',
  createdAt: '',
  messageType: '',
  feedback: 0,
  resources: [],
  questions: [],
})

/**
 * The id is derived from the task, "stream-t1" for "t1", so no flag is needed: once the message
 * takes another id, this turns false.
 */
export const isArriving = ({ id, taskId }: AgentMessage): boolean => id === arrivingId(taskId)

/** Files and recordings that a question refers to. */
export function parseAttachments(value: unknown): AgentResource[] {
  if (!Array.isArray(value)) return []
  const attached = value.map(coerceObject).map((entry) => ({ entry, base: attachmentBase(entry) }))
  const known = attached.filter(({ base }) => base.id)
  // Of two entries for one resource the first wins. The raw entry travels along with its base
  // because the detailed readers need its other fields; cards and notes are left with the base
  // alone.
  return uniqueBy(known, ({ base }) => resourceKey(base), 'first').map(({ entry, base }) => {
    if (base.kind === 'audio') return toAgentAudioResource(entry, base)
    const isFile = base.kind !== 'card' && base.kind !== 'note'
    return isFile ? toAgentDocumentResource(entry, base) : base
  })
}

function attachmentBase(entry: JsonObject): AgentResource {
  const kind = readKind(firstText([entry.type, entry.resource_type, entry.artifact_type]))
  const id = kind === 'audio' ? audioIdOfResource(entry) : fileIdOf(entry)
  // A recording without an id makes the whole message fail, whereas other entries without one are
  // quietly left out by parseAttachments.
  if (kind === 'audio' && !id) throw new Error('Missing audio public ID')
  const title = firstText([entry.title, entry.name, entry.file_name])
  return { id, kind, title, primary: entry.is_primary === true }
}

const publicIds = ['resource_public_id', 'audio_public_id', 'public_id', 'artifact_public_id']

/** An entry that has a public id goes by it alone, also when it is empty. */
function fileIdOf(entry: JsonObject): string {
  // The first key present decides, whatever its value: { public_id: null, ref: "d2" } yields ""
  // and the entry is dropped. Without such a key, ?? moves on past null and undefined, but not
  // past an empty ref.
  const named = publicIds.find((key) => Object.hasOwn(entry, key))
  return trimmedString(
    named ? entry[named] : (entry.ref ?? entry.resource_ref ?? entry.artifact_id),
  )
}

/** Null without an id. */
export function parseAgentConversation(value: unknown): AgentConversation | null {
  const { conversation_id, title, last_message_at, created_at } = coerceObject(value)
  const id = trimmedString(conversation_id)
  return id
    ? { id, title: coerceString(title), updatedAt: firstText([last_message_at, created_at]) }
    : null
}
