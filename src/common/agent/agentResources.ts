/*
 * Builds the app's resources from the many shapes in which the service names recordings and files.
 * The two central readers take a raw entry and a base that the caller has already worked out;
 * mostly the entry's own details win and the base fills what it lacks. Both throw when no id is
 * left, so the list readers sort out entries without one beforehand.
 */
import { coerceObject, coerceString, trimmedString, type JsonObject } from '../json'
import { fileIconOf, fileTypeOf, hasImageName, iconPath, isChartResource } from './agentFileTypes'
import type { AgentResource } from './agentRecords'
import {
  audioIdOfResource,
  firstText,
  idOf,
  nonNegativeNumber,
  toAudioPublicId,
  uniqueBy,
  withoutGaps,
} from './agentValues'

// Recordings and files, as messages, tasks and lists of the service name them.

/** A title that the service gives before there is one. */
const placeholders = /^(main|related)_audio$/i

/**
 * The whole text must match, in either case: "Main_Audio" becomes "", so that callers move on to
 * the next title, while "My main_audio" stays.
 */
export function cleanAudioTitle(title: unknown): string {
  const text = trimmedString(title)
  return placeholders.test(text) ? '' : text
}

/** Throws unless the entry and the base name one recording. */
export function toAgentAudioResource(value: unknown, base: AgentResource): AgentResource {
  const entry = coerceObject(value)
  // Blank ids are removed first, so one side naming the recording is enough. "aud_1" twice makes a
  // set of one and passes; "aud_1" with "aud_2" throws.
  const ids = [audioIdOfResource(entry), toAudioPublicId(base.id)].filter(Boolean)
  const [id = ''] = ids
  if (new Set(ids).size > 1) throw new Error('Mismatched audio public ID')
  if (!id) throw new Error('Invalid Agent audio identifier')
  const titles = [base.title, entry.ai_title, entry.title, entry.file_name, entry.name]
  // A duration that is no finite number, such as the text "12", leaves that of the base; -3
  // becomes 0.
  const { duration } = entry
  return withoutGaps({
    ...base,
    id,
    kind: 'audio' as const,
    title: firstText(titles.map(cleanAudioTitle)),
    createdAt: coerceString(entry.created_at) || base.createdAt,
    durationSeconds: Number.isFinite(duration)
      ? Math.max(0, Number(duration))
      : base.durationSeconds,
  })
}

/** An entry of the list of recordings. Null without an id. */
export function parseAgentAudioItem(value: unknown): AgentResource | null {
  const { public_id, ai_title, file_name, title, created_at, duration } = coerceObject(value)
  const id = toAudioPublicId(public_id)
  const base = { id, kind: 'audio' as const, title: firstText([ai_title, file_name, title]) }
  // The id is tested before the reader that would throw without one, so an unusable row gives
  // null.
  return id ? toAgentAudioResource({ created_at, duration }, base) : null
}

/** A picture or any other file. Throws when it has no id. */
export function toAgentDocumentResource(value: unknown, base: AgentResource): AgentResource {
  const entry = coerceObject(value)
  const id = documentId(entry, base)
  if (!id) throw new Error('Invalid Agent file identifier')
  const fileName = firstText([entry.filename, entry.file_name, entry.name])
  const title = base.title || coerceString(entry.title) || fileName
  const types = {
    artifactType: coerceString(entry.artifact_type) || base.artifactType,
    contentType: coerceString(entry.content_type) || base.contentType,
  }
  // Settled before the image tests, because a chart may carry an image name or type and must still
  // be shown as html.
  const isChart = isChartResource(types)
  // Lower case throughout, so the tests below need not care about it. A name without a dot is its
  // own extension: "what" gives "what".
  const signs = {
    mimeType: mimeTypeOf(entry, types.contentType) || base.mimeType || '',
    typeWord: firstText([entry.artifact_type, entry.resource_type, entry.type])
      .trim()
      .toLowerCase(),
    extension: (fileName || title).split('.').at(-1)?.toLowerCase() ?? '',
  }
  const isImage =
    !isChart &&
    (/^image(_file)?$/.test(signs.typeWord) ||
      signs.mimeType.startsWith('image/') ||
      hasImageName(fileName || title) ||
      base.kind === 'image')
  const fileType = isChart ? 'html' : fileTypeOf(signs) || base.fileType || ''
  // Texts fall back with ||, so an empty one keeps what the base has; size and version use ??, so
  // a 0 is a value of its own.
  return withoutGaps({
    ...base,
    ...types,
    id,
    title,
    kind: isImage ? ('image' as const) : ('document' as const),
    mimeType: signs.mimeType,
    fileType,
    fileIcon: fileIconOf(signs, fileType, isImage) || base.fileIcon || iconPath('text'),
    storageType: coerceString(entry.storage_type) || base.storageType,
    fileSize: nonNegativeNumber(entry.file_size) ?? base.fileSize,
    fileVersion: nonNegativeNumber(entry.version) ?? base.fileVersion,
  })
}

function documentId(entry: JsonObject, { id }: AgentResource): string {
  const named = ['resource_public_id', 'artifact_public_id', 'public_id'].find((key) =>
    Object.hasOwn(entry, key),
  )
  // A key that is present decides even when its value is blank, and the caller then throws; the id
  // of the base is used just when none of these keys exists.
  if (named) return trimmedString(entry[named])
  return firstText([entry.artifact_id, entry.ref, entry.resource_ref].map(trimmedString)) || id
}

function mimeTypeOf({ mime_type }: JsonObject, contentType = ''): string {
  // content_type stands in for a missing MIME type if it has a slash, as "application/msword"
  // does.
  const type = trimmedString(mime_type) || (contentType.includes('/') ? contentType : '')
  return type.trim().toLowerCase()
}

/** The files that a task has made; undefined when none are told. */
export function parseAgentArtifacts(value: unknown): AgentResource[] | undefined {
  if (!Array.isArray(value)) return undefined
  const files = value.map(coerceObject).map((entry) => ({
    entry,
    id: trimmedString(entry.artifact_public_id ?? entry.public_id ?? entry.artifact_id),
  }))
  // The id found above is put under resource_public_id, the key documentId looks at first.
  // Otherwise { public_id: null, artifact_id: "f1" } would stop at the null and throw.
  return uniqueBy(files.filter(idOf), idOf, 'first').map(({ entry, id }) =>
    toAgentDocumentResource(
      { ...entry, resource_public_id: entry.resource_public_id ?? id },
      { id, title: '', kind: 'artifact' },
    ),
  )
}

/** Where a file can be seen or fetched for a while. Throws when that is no web address. */
export function parsePreviewUrl(value: unknown) {
  const { url, expires_in } = coerceObject(value)
  const previewUrl = trimmedString(url)
  if (!/^https?:\/\//i.test(previewUrl)) throw new Error('Invalid Agent preview URL')
  // expires_in counts seconds: 60 gives a moment 60000 ms from now. Without a usable value the
  // address counts as expired from the start.
  return { previewUrl, previewExpiresAt: Date.now() + 1000 * (nonNegativeNumber(expires_in) ?? 0) }
}
