/*
 * Gets files and previews for the resources on show through the hydrator, and loads the list of
 * what the assistant has made. Callers name a resource by message and id, and it is looked up in
 * the state again, so that what is found is written to the object the chat displays. If the user
 * has left the chat meanwhile, previews and downloads reject, and an inline chart comes back
 * undefined.
 */
import { toRaw } from 'vue'
import { isChartResource, isHtmlPreviewResource } from '@/common/agent/agentFileTypes'
import { noFailure, type AgentResource } from '@/common/agent/agentRecords'
import { parseAgentArtifacts } from '@/common/agent/agentResources'
import { readAgentPageItems } from '@/common/agent/agentValues'
import { latestRun } from '@/common/latestRun'
import type { MessageResource } from './agentSession'
import type { ResourceHydrator } from './resourceHydrator'
import { findMessage, type SessionCore } from './sessionCore'

/** The recordings, pictures and files of the messages, and what the assistant has made. */
export function createSessionResources(core: SessionCore, hydrator: ResourceHydrator) {
  const { state, hooks } = core
  const artifactLoads = latestRun(core.moment)

  /** Files of the whole conversation go without a message. */
  function messageResources(messageId: string, resourceId: string): readonly AgentResource[] {
    if (!messageId) return state.artifactItems
    // The question being sent isn't among `state.messages` yet, so it is compared by id first.
    const isPending = state.optimistic?.id === messageId
    const message = isPending ? state.optimistic : findMessage(state, messageId)
    const own = message?.resources ?? []
    const isOwn = own.some(({ id }) => id === resourceId)
    return isOwn ? own : (message?.process?.artifacts ?? [])
  }

  const findResource = (messageId: string, resourceId: string) =>
    messageResources(messageId, resourceId).find(({ id }) => id === resourceId)

  /** Rejects when the resource is gone or can't be had. */
  async function previewResource({ id }: AgentResource, messageId: string): Promise<AgentResource> {
    const isCurrent = core.visit()
    const shown = findResource(messageId, id)
    if (!shown) throw new Error('Stale attachment')
    const { conversationId } = state
    const prepare = shown.kind === 'audio' ? hydrator.resolve : hydrator.prepareDocument
    shown.previewLoading = true
    try {
      // The hydrator gets the plain object, while the result is assigned to `shown` itself, so
      // that Vue notices the change.
      const found = await prepare(toRaw(shown), conversationId)
      if (!isCurrent()) throw new Error('Stale attachment')
      Object.assign(shown, found)
      return found
    } finally {
      if (isCurrent()) shown.previewLoading = false
    }
  }

  async function previewImages(messageId: string, resourceId: string) {
    const isCurrent = core.visit()
    // `current` counts images only: in a document, image A and image B, opening B gives 1. A
    // missing path below rejects the whole preview, because leaving it out would shift that index.
    const images = messageResources(messageId, resourceId).filter(({ kind }) => kind === 'image')
    const current = images.findIndex(({ id }) => id === resourceId)
    if (current < 0) throw new Error('Stale image message')
    const found = await Promise.all(images.map((image) => previewResource(image, messageId)))
    if (!isCurrent()) throw new Error('Stale image preview')
    const urls = found.map(({ localFilePath, previewUrl }) => localFilePath || previewUrl || '')
    if (urls.includes('')) throw new Error('Missing image preview path')
    return { urls, current }
  }

  async function downloadResource({ messageId, resource }: MessageResource): Promise<string> {
    const isCurrent = core.visit()
    const shown = findResource(messageId, resource.id)
    // A recording is not among these kinds, so asking to download one rejects.
    const isFile = shown && ['document', 'image', 'artifact'].includes(shown.kind)
    const file = isFile && (await hydrator.prepareFile(toRaw(shown), state.conversationId))
    if (!file || !file.localFilePath || !isCurrent()) throw new Error('Stale attachment')
    return file.localFilePath
  }

  async function prepareInlineChart(
    { messageId, resource }: MessageResource,
    maxBytes: number,
  ): Promise<string | undefined> {
    // Searches anew at each call, so that `isCurrent` sees a resource replaced or removed during a
    // wait. Without a message id there is no inline chart.
    const find = () => {
      const shown = messageId ? findResource(messageId, resource.id) : undefined
      return shown && isHtmlPreviewResource(shown) ? shown : undefined
    }
    const shown = find()
    if (!shown) return undefined
    const isHere = core.visit()
    const { conversationId } = state
    // A chart may have no version. One that has vanished would then compare as equal, undefined
    // with undefined, so `isCurrent` also requires that it is still found.
    const { fileVersion } = shown
    /** A newer version of the chart is never shown from an older file. */
    const isCurrent = () => isHere() && find()?.fileVersion === fileVersion && find() !== undefined
    // Only a resource not yet recognised as a chart needs resolving, and what that returns is
    // checked again below.
    const chart = isChartResource(shown)
      ? toRaw(shown)
      : await hydrator.resolve(toRaw(shown), conversationId, 'chart')
    if (!isCurrent() || !isChartResource(chart)) return undefined
    const { artifactType, contentType, fileSize = 0 } = chart
    Object.assign(shown, { artifactType, contentType, fileType: 'html' })
    // The type has been noted by now, also for a chart that is too large. A size equal to
    // `maxBytes` still passes, and a missing one counts as 0.
    if (fileSize > maxBytes) return undefined
    const file = await hydrator.prepareFile(chart, conversationId, shown.id)
    return isCurrent() ? file.localFilePath : undefined
  }

  async function loadArtifacts() {
    if (!state.conversationId || state.artifactsLoading) return
    const isCurrent = artifactLoads.start()
    Object.assign(state, { artifactsLoading: true, artifactsError: noFailure })
    // When nothing can be asked, `reply` stays undefined and takes the path of a failed reply,
    // which keeps the items loaded earlier.
    const canAsk = core.owner().ready && hooks.online()
    const reply = canAsk ? await hooks.api.artifacts(core.owner(), state.conversationId) : undefined
    if (!isCurrent()) return
    // Reading the page may throw, and the catch makes sure that `artifactsLoading` is cleared even
    // so.
    try {
      if (reply?.code !== 200) state.artifactsError = core.failureOf(reply)
      else state.artifactItems = parseAgentArtifacts(readAgentPageItems(reply.data)) ?? []
    } catch {
      state.artifactsError = core.failureOf()
    }
    state.artifactsLoading = false
  }

  return { previewResource, previewImages, downloadResource, prepareInlineChart, loadArtifacts }
}
