/*
 * Keeps two lists for the composer: the recordings, read page by page into `state.audioItems`, and
 * the resources chosen for the next question. `pages`, `total` and `searched` carry the paging
 * from one `loadAudio` to the next, and a reset or a new search sends it back to the first page.
 * The user's changes to the choice are ignored while a question is under way or uncertain, whereas
 * an arriving file is added even then.
 */
import { noFailure, type AgentResource } from '@/common/agent/agentRecords'
import { parseAgentAudioItem } from '@/common/agent/agentResources'
import { idOf, resourceKey, uniqueBy } from '@/common/agent/agentValues'
import { latestRun } from '@/common/latestRun'
import { readNextPage } from './agentPages'
import type { SessionCore } from './sessionCore'
import type { SessionSending } from './sessionSending'

const mostRecordings = 5

/** What the next question refers to, and the recordings that it can refer to. */
export function createSessionReferences(core: SessionCore, { busy }: SessionSending) {
  const { state, hooks } = core
  const loads = latestRun(core.moment)
  let pages = 0
  /** What the service counted when they were read. */
  let total: number | null = null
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
      // The running load belongs to the old search. It is cancelled and `audioLoading` cleared, or
      // the check below would turn the new search away.
      loads.cancel()
      Object.assign(state, { audioLoading: false, audioMore: true, audioItems: [] })
    }
    if (state.audioLoading || (more && !state.audioMore)) return
    if (!core.canAct()) {
      state.audioError = state.error
      return
    }
    const isCurrent = loads.start()
    Object.assign(state, { audioLoading: true, audioError: noFailure })
    const ask = (page: number) => hooks.api.audio(core.owner(), page, searched)
    // Without `more`, no page counts as known and the reading begins at the front. After page 2,
    // `nextPage` is 3 and `pages` becomes 2, from which the next call with `more` goes on.
    const found = await readNextPage(core, ask, { known: more ? pages : 0, total })
    if (!isCurrent()) return
    state.audioLoading = false
    if ('kind' in found) {
      state.audioError = found
      return
    }
    // Entries that can't be parsed are dropped without failing the page.
    const added = found.entries.flatMap((entry) => parseAgentAudioItem(entry) ?? [])
    state.audioItems = uniqueBy([...(found.isAnew ? [] : state.audioItems), ...added], idOf)
    state.audioMore = found.more
    pages = found.nextPage - 1
    total = found.total
  }

  const isChosen = (resource: AgentResource) =>
    state.resources.some((chosen) => resourceKey(chosen) === resourceKey(resource))

  function toggleResource(resource: AgentResource) {
    if (busy() || state.uncertain) return
    // Read before the list changes, since `isChosen` looks at `state.resources` and the tracking
    // below needs the earlier answer.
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
    // Duplicates go before the cut, so they take up no places: six picks with one repeated still
    // give five recordings.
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
    // Counts those in `these` that `others` lacks. With A and B before and B and C picked, one is
    // reported as added and one as removed.
    const known = new Set(others.map(idOf))
    const resource_count = these.filter(({ id }) => !known.has(id)).length
    if (!resource_count) return
    core.track(event, { resource_type: 'audio', reference_method: 'picker', resource_count })
  }

  return { loadAudio, toggleResource, attachResource, setAudioResources }
}
