/*
 * Looks up what is missing from a resource, such as title, file type or picture address, and
 * remembers it per owner and conversation. Apart from recordings that already have a title,
 * resolve joins a running request of the same sort, or else goes from what was found before to the
 * conversation's list and then to the single record. All of this hangs on one scope object,
 * replaced as a whole, and replies are checked against the scope they were asked in.
 */
import { AgentError, refusalOf } from '@/common/agent/agentFailure'
import { isChartResource } from '@/common/agent/agentFileTypes'
import type { AgentResource } from '@/common/agent/agentRecords'
import {
  cleanAudioTitle,
  parsePreviewUrl,
  toAgentAudioResource,
  toAgentDocumentResource,
} from '@/common/agent/agentResources'
import { resourceKey, toAudioPublicId, withoutGaps } from '@/common/agent/agentValues'
import type { ApiResponse } from '@/common/request'
import { readListedResources, type ListedResource } from './listedResources'
import type { AgentSessionHooks } from './sessionCore'

/** In ms: an address that ends sooner is not worth showing. */
const shortestPreview = 30_000

/** "hydrate" also finds the address of pictures, "chart" whether it is one. */
export type ResolveMode = 'metadata' | 'hydrate' | 'chart'

/**
 * Completes what messages only name. What was found counts until the owner or the conversation is
 * another one, and is asked for once.
 */
export function createResourceResolver({ owner, online, api }: AgentSessionHooks) {
  let scope = freshScope('')

  /** Whether what is found still counts. */
  function enter(conversationId: string) {
    const key = `${owner().key}:${conversationId}`
    if (scope.key !== key) scope = freshScope(key)
    const here = scope
    // The object comparison catches a reset and a return: going from c1 to c2 and back makes a new
    // scope, so the first visit stays invalid although its key fits again. The key comparison
    // catches an owner who changed before anyone entered again.
    const isValid = () => scope === here && here.key === `${owner().key}:${conversationId}`
    /** Nothing more is to be found out about it before its address ends. */
    const isSettled = (resource: AgentResource) => {
      // A missing end counts as never here, so a picture that comes from the phone is settled once
      // found. One whose address ends in 20 seconds is not, and a failed one is tried again.
      const { kind, previewError, previewUrl = '', previewExpiresAt = Infinity } = resource
      if (kind === 'audio' && cleanAudioTitle(resource.title)) return true
      if (previewError?.kind || !here.found.has(resourceKey(resource))) return false
      return (
        kind !== 'image' || (previewUrl !== '' && previewExpiresAt > Date.now() + shortestPreview)
      )
    }
    return { here, isValid, isSettled, conversationId }
  }
  type Visit = ReturnType<typeof enter>

  function assertOwner() {
    const { loggedIn, ready } = owner()
    if (!loggedIn || !ready) throw new AgentError({ kind: 'login', message: '' })
  }

  async function resolve(
    resource: AgentResource,
    conversationId: string,
    mode: ResolveMode = 'metadata',
  ): Promise<AgentResource> {
    const visit = enter(conversationId)
    assertOwner()
    if (!online()) throw new AgentError({ kind: 'offline', message: '' })
    const isAudio = resource.kind === 'audio'
    const title = isAudio ? cleanAudioTitle(resource.title) : resource.title
    if (isAudio && !toAudioPublicId(resource.id)) throw new Error('Missing audio public ID')
    const found = isAudio && title ? resource : await share(visit, { ...resource, title }, mode)
    // The title the message gave wins over the one found; a placeholder title of a recording was
    // emptied above and gives way.
    return { ...found, title: title || found.title, previewLoading: false, previewError: undefined }
  }

  /** Who wants the same at the same time waits for one answer. */
  function share({ here, ...visit }: Visit, resource: AgentResource, mode: ResolveMode) {
    const key = JSON.stringify([resourceKey(resource), mode, resource.fileVersion])
    const running = here.running.get(key)
    if (running) return running
    const started = find({ here, ...visit }, resource, mode).finally(() => here.running.delete(key))
    here.running.set(key, started)
    return started
  }

  async function find(visit: Visit, resource: AgentResource, mode: ResolveMode) {
    const { found } = visit.here
    const chart = found.get(chartKey(resource))
    if (mode === 'chart' && chart) return chart
    const known = found.get(resourceKey(resource))
    // Without a requested version any known one will do.
    const isKnown =
      known && (resource.fileVersion === undefined || resource.fileVersion === known.fileVersion)
    const { value, isRead } = isKnown
      ? { value: known, isRead: false }
      : await lookUp(visit, resource)
    const complete = await (resource.kind === 'audio'
      ? completeAudio(visit, value)
      : completeFile(visit, value, resource, mode, isRead))
    // Stored under the asked and the found id, since a message can use the list's ref for a
    // resource with another id.
    for (const one of [resource, complete]) found.set(resourceKey(one), complete)
    if (mode === 'chart' || isRead) found.set(chartKey(resource), complete)
    return complete
  }

  /** First among what the conversation holds, then by itself. */
  async function lookUp(visit: Visit, resource: AgentResource) {
    const listed = (await listOf(visit)).find(isSameAs(resource))?.resource
    if (listed) {
      // Spreading the listed entry could wipe a file type that only the message knew, so it is put
      // back.
      const fileType = listed.fileType || resource.fileType
      return { value: { ...resource, ...listed, ...withoutGaps({ fileType }) }, isRead: false }
    }
    if (resource.kind === 'audio') return { value: resource, isRead: false }
    return { value: await readArtifact(visit, resource), isRead: true }
  }

  function listOf({ here, isValid, conversationId }: Visit): Promise<ListedResource[]> {
    if (!conversationId) return Promise.resolve([])
    // The promise itself is kept, so callers at the same time share one request; each then checks
    // its own visit.
    here.list ??= api.resources(owner(), conversationId).then(readListedResources)
    return here.list.then((list) => {
      assertValid(isValid)
      return list
    })
  }

  async function readArtifact({ isValid }: Visit, resource: AgentResource) {
    return toAgentDocumentResource(await ask(isValid, api.artifact(owner(), resource.id)), resource)
  }

  async function completeAudio({ isValid }: Visit, audio: AgentResource): Promise<AgentResource> {
    if (cleanAudioTitle(audio.title)) return audio
    const detail = await ask(isValid, api.audioDetail(owner(), audio.id))
    const complete = toAgentAudioResource(detail, { ...audio, title: '' })
    if (!complete.title) throw new Error('Missing audio metadata')
    return complete
  }

  async function completeFile(
    visit: Visit,
    value: AgentResource,
    wanted: AgentResource,
    mode: ResolveMode,
    isRead: boolean,
  ): Promise<AgentResource> {
    // The list may leave out the file type, and does not settle that something is no chart. Then
    // the record itself is read, unless lookUp has just done so.
    const isVague = mode === 'metadata' && value.kind !== 'image' && !value.fileType
    const isUnknown = isVague || (mode === 'chart' && !isChartResource(value))
    const file = isUnknown && !isRead ? await readArtifact(visit, value) : value
    if (mode !== 'hydrate' || file.kind !== 'image') return file
    const { previewUrl = '', localFilePath } = wanted
    // A picture address that is no web address, such as /cache/mine.png, is kept as it is instead
    // of asking for a preview.
    const isOwnPicture = previewUrl && previewUrl !== localFilePath && !/^https?:/i.test(previewUrl)
    if (isOwnPicture) return { ...file, previewUrl }
    // Here a missing end counts as already over, so a new address is asked for.
    if (file.previewUrl && (file.previewExpiresAt ?? 0) > Date.now() + shortestPreview) return file
    const preview = await ask(visit.isValid, api.artifactPreview(owner(), file.id, 'inline'))
    return { ...file, ...parsePreviewUrl(preview) }
  }

  return {
    enter,
    assertOwner,
    resolve,
    // Every open visit becomes invalid at once, as it holds the old object.
    reset: () => void (scope = freshScope('')),
  }
}

interface Scope {
  key: string
  list?: Promise<ListedResource[]>
  found: Map<string, AgentResource>
  running: Map<string, Promise<AgentResource>>
}

const freshScope = (key: string): Scope => ({ key, found: new Map(), running: new Map() })

const chartKey = (resource: AgentResource) =>
  JSON.stringify([resourceKey(resource), 'chart', resource.fileVersion])

/**
 * A recording matches only a recording. The id may be either the list's ref or the resource's own,
 * and a requested version has to be the same.
 */
const isSameAs =
  ({ id, kind, fileVersion }: AgentResource) =>
  ({ ref, resource }: ListedResource) =>
    (kind === 'audio') === (resource.kind === 'audio') &&
    (ref === id || resource.id === id) &&
    (fileVersion === undefined || fileVersion === resource.fileVersion)

function assertValid(isValid: () => boolean) {
  if (!isValid()) throw new Error('stale')
}

/**
 * Validity comes before the reply code, so that a late refusal is reported as stale and not as a
 * refusal.
 */
async function ask(isValid: () => boolean, asked: Promise<ApiResponse>): Promise<unknown> {
  const reply = await asked
  assertValid(isValid)
  if (reply.code !== 200) throw refusalOf(reply)
  return reply.data
}
