import { noFailure, type AgentResource } from '@/common/agent/agentRecords'
import { parseAgentAudioItem } from '@/common/agent/agentResources'
import { idOf, readAgentPageItems, resourceKey, uniqueBy } from '@/common/agent/agentValues'
import { latestRun } from '@/common/latestRun'
import type { SessionCore } from './sessionCore'
import type { SessionSending } from './sessionSending'

/** Entries of a full page. */
const pageSize = 20
const mostRecordings = 5

/** What the next question refers to, and the recordings that it can refer to. */
export function createSessionReferences(core: SessionCore, { busy }: SessionSending) {
  const { state, hooks } = core
  const loads = latestRun(core.moment)
  let pages = 0
  let searched = ''
  core.whenReset(() => {
    pages = 0
    searched = ''
  })

  async function loadAudio(more = false, search?: string) {
    core.syncOwner()
    if (search !== undefined) {
      searched = search.trim()
      pages = 0
      loads.cancel()
      Object.assign(state, { audioLoading: false, audioMore: true, audioItems: [] })
    }
    if (state.audioLoading || (more && !state.audioMore)) return
    if (!core.canAct()) {
      state.audioError = state.error
      return
    }
    const isCurrent = loads.start()
    const page = more ? pages + 1 : 1
    Object.assign(state, { audioLoading: true, audioError: noFailure })
    const reply = await hooks.api.audio(core.owner(), page, searched)
    if (!isCurrent()) return
    try {
      if (reply.code !== 200) state.audioError = core.failureOf(reply)
      else showPage(readAgentPageItems(reply.data), page)
    } catch {
      state.audioError = core.failureOf()
    }
    state.audioLoading = false
  }

  function showPage(items: readonly unknown[], page: number) {
    const found = items.map(parseAgentAudioItem).filter((entry) => entry !== null)
    state.audioItems = uniqueBy([...(page > 1 ? state.audioItems : []), ...found], idOf)
    state.audioMore = items.length >= pageSize
    pages = page
  }

  const isChosen = (resource: AgentResource) =>
    state.resources.some((chosen) => resourceKey(chosen) === resourceKey(resource))

  function toggleResource(resource: AgentResource) {
    if (busy() || state.uncertain) return
    const wasChosen = isChosen(resource)
    state.resources = wasChosen
      ? state.resources.filter((chosen) => resourceKey(chosen) !== resourceKey(resource))
      : [...state.resources, resource]
    const { kind } = resource
    if (wasChosen && (kind === 'image' || kind === 'document')) {
      core.track('uploadRemoved', { file_type: kind })
    } else {
      const event = wasChosen ? 'referenceRemoved' : 'referenceAdded'
      core.track(event, { resource_type: kind, resource_count: 1 })
    }
  }

  /** A file has arrived at the service, whatever the chat does meanwhile. */
  function attachResource(resource: AgentResource) {
    if (core.visit()() && !isChosen(resource)) state.resources = [...state.resources, resource]
  }

  /** The recordings that the user has picked take the place of those before. */
  function setAudioResources(resources: readonly AgentResource[]) {
    if (!core.visit()() || busy() || state.uncertain || !state.ready) return
    const isAudio = ({ kind }: AgentResource) => kind === 'audio'
    const picked = uniqueBy(resources.filter(isAudio), idOf).slice(0, mostRecordings)
    const before = state.resources.filter(isAudio)
    state.resources = [...state.resources.filter((resource) => !isAudio(resource)), ...picked]
    trackPicked('referenceAdded', picked, before)
    trackPicked('referenceRemoved', before, picked)
  }

  function trackPicked(
    event: 'referenceAdded' | 'referenceRemoved',
    these: readonly AgentResource[],
    others: readonly AgentResource[],
  ) {
    const known = new Set(others.map(idOf))
    const resource_count = these.filter(({ id }) => !known.has(id)).length
    if (!resource_count) return
    core.track(event, { resource_type: 'audio', reference_method: 'picker', resource_count })
  }

  return { loadAudio, toggleResource, attachResource, setAudioResources }
}
