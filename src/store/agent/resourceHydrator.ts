/*
 * Completes the resources a chat shows and turns files into local copies on demand. It leaves
 * looking things up to the resolver, whose visits also tell whether an answer still belongs to the
 * present owner and conversation, and leaves storing files to the document cache. Preparing a
 * document looks in the cache first, then resolves it, and goes on to a download only for what is
 * shown from a file.
 */
import { AgentError, refusalOf, toAgentFailure } from '@/common/agent/agentFailure'
import { officeFileType } from '@/common/agent/agentFileTypes'
import type { AgentFailure, AgentResource } from '@/common/agent/agentRecords'
import { parsePreviewUrl } from '@/common/agent/agentResources'
import { withoutGaps } from '@/common/agent/agentValues'
import { cacheAgentDocument, findCachedDocument } from './documentCache'
import { createResourceResolver } from './resourceResolver'
import type { AgentSessionHooks } from './sessionCore'

/** Resources that are completed at the same time. */
const groupSize = 3

export type ResourceHydrator = ReturnType<typeof createAgentResourceHydrator>

/** What a chat shows of the recordings, pictures and files that its messages name. */
export function createAgentResourceHydrator(hooks: AgentSessionHooks) {
  const { owner, online, api } = hooks
  const { enter, assertOwner, resolve, reset } = createResourceResolver(hooks)

  /** Completes them where they are. */
  async function hydrate(resources: readonly AgentResource[], conversationId: string) {
    const { isValid, isSettled } = enter(conversationId)
    const wanted = resources.filter(
      (resource) => hydrated.includes(resource.kind) && !isSettled(resource),
    )
    // Groups run one after another, so 7 wanted ones go as 3, 3 and 1. Validity is checked before
    // each group, so that a change of conversation stops the rest.
    for (let at = 0; at < wanted.length && isValid(); at += groupSize) {
      const group = wanted.slice(at, at + groupSize)
      await Promise.all(group.map((resource) => complete(resource, conversationId, isValid)))
    }
  }

  // A failed look-up ends as previewError on the resource instead of a rejection, so the others in
  // its group go on.
  async function complete(resource: AgentResource, conversationId: string, isValid: () => boolean) {
    const cached = resource.kind === 'image' && findCachedDocument(owner(), resource)
    if (cached) {
      const previewUrl = cached.localFilePath
      Object.assign(resource, { previewUrl, previewExpiresAt: undefined, previewError: undefined })
      return
    }
    resource.previewLoading = true
    const result = await resolve(resource, conversationId, 'hydrate').then(
      withoutGaps,
      (failure: unknown) => ({ previewError: failureOf(failure) }),
    )
    resource.previewLoading = false
    // An outdated result is dropped. Otherwise the old error is cleared first, and one from this
    // attempt, being part of result, is put in its place.
    if (isValid()) Object.assign(resource, { previewError: undefined }, result)
  }

  const failureOf = (failure: unknown): AgentFailure =>
    failure instanceof AgentError ? failure.detail : toAgentFailure(undefined, false, online())

  /** With a copy on the phone where it is shown from one. */
  async function prepareDocument(
    resource: AgentResource,
    conversationId: string,
  ): Promise<AgentResource> {
    assertOwner()
    // A stored copy is returned before resolve is reached, which insists on being online.
    const cached = findCachedDocument(owner(), resource)
    if (cached) return cached
    const found = await resolve(resource, conversationId)
    // Such a one has no file.
    if (found.storageType === 'mongo') throw new AgentError({ kind: 'failed', message: '' })
    const isShownFromFile = found.kind === 'image' || officeFileType(found) !== undefined
    // The id that was asked for goes along, because the resolved resource can carry a different
    // one.
    return isShownFromFile ? prepareFile(found, conversationId, resource.id) : found
  }

  /** With a copy on the phone. */
  async function prepareFile(
    resource: AgentResource,
    conversationId: string,
    requestedId = resource.id,
  ): Promise<AgentResource> {
    assertOwner()
    const { isValid } = enter(conversationId)
    const now = owner()
    const found = findCachedDocument(now, resource) ?? (await resolve(resource, conversationId))
    if (!isValid()) throw new Error('Stale attachment')
    const prepared = await cacheAgentDocument({
      owner: now,
      resource: found,
      requestedId,
      findUrl: () => findUrl(found.id),
      // The download checks the owner only, so moving to another conversation does not make it
      // invalid; the caller is still refused by the check after it.
      isValid: () => owner().key === now.key && owner().loggedIn && owner().ready,
    })
    if (!isValid()) throw new Error('Stale attachment')
    return prepared
  }

  async function findUrl(id: string): Promise<string> {
    if (!online()) throw new AgentError({ kind: 'offline', message: '' })
    const reply = await api.artifactPreview(owner(), id, 'attachment')
    if (reply.code !== 200) throw refusalOf(reply)
    return parsePreviewUrl(reply.data).previewUrl
  }

  return { hydrate, resolve, prepareDocument, prepareFile, reset }
}

const hydrated = ['audio', 'image', 'document', 'artifact']
