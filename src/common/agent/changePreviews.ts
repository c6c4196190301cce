/*
 * Works out what a proposed change would do to comments or transcript sentences, from the data
 * before it and the patch. previewComment handles one new or edited comment, previewTranscript a
 * batch of sentences in one channel together with the sentences around them. Both check the whole
 * patch first and return undefined as soon as something doesn't fit, so there is no partial
 * preview.
 */
import {
  coerceObject,
  coerceString,
  isJsonObject,
  isWholeNumber,
  trimmedString,
  type JsonObject,
} from '../json'
import { formatMsClock } from '../time'
import type {
  CommentPreview,
  TranscriptContextSentence,
  TranscriptPreview,
} from './agentInteractions'
import { codePointsIn, nonNegativeNumber, withoutGaps } from './agentValues'
import { holdsOnly } from './mindmapPatches'

// Proposed changes of comments and sentences, beside what is there now. Without a preview, nobody can
// approve them.

const longestComment = 5000
/**
 * 2147483647, the largest signed 32-bit integer.
 */
const highestId = 2 ** 31 - 1
const mostSentences = 200

const isIdOrTime = (value: unknown): value is number =>
  Number.isInteger(value) && Number(value) >= 0 && Number(value) <= highestId

export function previewComment(
  beforeData: unknown,
  operation: string,
  patch: JsonObject,
): CommentPreview | undefined {
  const { items: listed } = coerceObject(beforeData)
  const { content, comment_id, parent_id, mark_time } = patch
  // A field left out is fine, but null stays in the list and fails isIdOrTime, which refuses the
  // patch.
  const given = [comment_id, parent_id, mark_time].filter((value) => value !== undefined)
  const isSound =
    typeof content === 'string' &&
    content.trim() !== '' &&
    codePointsIn(content) <= longestComment &&
    holdsOnly(patch, ['content', 'comment_id', 'parent_id', 'mark_time']) &&
    given.every(isIdOrTime)
  if (!Array.isArray(listed) || !isSound) return undefined
  const comments = listed.map(coerceObject)

  function findComment(id: unknown): JsonObject | undefined {
    const [found, another] = comments.filter((comment) => comment.id === id)
    // Two comments with the same id count as none, as it would be unclear which one is meant.
    return another ? undefined : found
  }

  if (operation === 'create_comment' && !comment_id) {
    const parent = parent_id ? findComment(parent_id) : undefined
    // A reply needs a parent that is listed once and isn't itself a reply.
    if (parent_id && (!parent || parent.parent_id)) return undefined
    return withoutGaps({
      before: '',
      after: content,
      parentContent: parent && coerceString(parent.content),
      markTime: timeOf(mark_time),
    })
  }
  if (operation !== 'update_comment' || !comment_id) return undefined
  const comment = findComment(comment_id)
  // An edit changes the content alone. A patch that also names a parent or a time gets no preview;
  // the time shown is the one the comment already has.
  const isOther = parent_id !== undefined || mark_time !== undefined
  if (isOther || comment?.can_edit !== true || typeof comment.content !== 'string') return undefined
  return withoutGaps({
    before: comment.content,
    after: content,
    markTime: timeOf(comment.mark_time),
  })
}

const timeOf = (value: unknown) => (isIdOrTime(value) ? value : undefined)

export function previewTranscript(
  beforeData: unknown,
  { channel_id, sentences }: JsonObject,
): TranscriptPreview | undefined {
  const base = coerceObject(beforeData)
  const channels = base.channels ?? base.transcripts
  if (!isWholeNumber(channel_id) || !Array.isArray(sentences) || !Array.isArray(channels)) {
    return undefined
  }
  if (!sentences.length || sentences.length > mostSentences) return undefined
  const known = channels.filter(isJsonObject)
  const channel = known.find((one) => one.channel_id === channel_id && Array.isArray(one.sentences))
  // Without a matching channel this map is empty, so the first sentence below finds no text and
  // the preview is refused.
  const texts = new Map(sentencesOf(channel).map(({ sentence_id, text }) => [sentence_id, text]))

  const changes = new Map<number, TranscriptPreview['sentences'][number]>()
  for (const { sentence_id: id, text: after } of sentences.map(coerceObject)) {
    const before = texts.get(id)
    // Each sentence may be changed once, and its new text may be empty. One that is unknown or
    // named twice refuses the whole batch.
    const isSound = isWholeNumber(id) && !changes.has(id) && typeof after === 'string'
    if (!isSound || typeof before !== 'string') return undefined
    changes.set(id, { id, before, after })
  }
  const names = speakerNames(base.speaker_name_map)
  // The context covers the other channels too, not just the changed one.
  const context = known.flatMap((one) => contextOf(one, names))
  return { channelId: channel_id, sentences: [...changes.values()], context }
}

const sentencesOf = (channel?: JsonObject): JsonObject[] =>
  Array.isArray(channel?.sentences) ? channel.sentences.filter(isJsonObject) : []

function speakerNames(value: unknown): Map<unknown, string> {
  const entries = Array.isArray(value) ? value.map(coerceObject) : []
  return new Map(entries.map(({ speaker_id, name }) => [speaker_id, trimmedString(name)]))
}

function contextOf(channel: JsonObject, names: Map<unknown, string>): TranscriptContextSentence[] {
  const { channel_id: channelId } = channel
  if (typeof channelId !== 'number') return []
  // The key joins both ids: sentence 7 of channel 1 is "1:7", apart from sentence 7 of channel 2.
  // A begin of 0 is still formatted; an unusable one gives "".
  return sentencesOf(channel).flatMap(({ sentence_id: id, text, speaker_id, begin_time }) => {
    if (typeof id !== 'number' || typeof text !== 'string') return []
    const begin = nonNegativeNumber(begin_time)
    return withoutGaps({
      key: `${channelId}:${id}`,
      id,
      channelId,
      speaker: names.get(speaker_id) ?? '',
      speakerId: isWholeNumber(speaker_id) ? speaker_id : undefined,
      time: begin === undefined ? '' : formatMsClock(begin),
      text,
    })
  })
}
