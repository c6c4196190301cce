import { watch } from 'vue'
import { changedModules, type ChangedModule } from '@/common/agent/interactionRules'
import type { AgentSession } from './agentSession'

/** They have been written, or are about to be. */
const appliedStates = ['projecting', 'enqueue_pending', 'succeeded']

/**
 * Tells which parts of records the assistant has changed with the user's consent, once for each change.
 * Receipts name a record by any of its ids.
 */
export function watchAppliedModules(
  { state }: AgentSession,
  applied: (module: ChangedModule, recordId: string) => void,
) {
  const told = new Set<string>()

  function newChanges() {
    const changes = Object.values(state.interactions.rows)
      .flat()
      .flatMap(({ execution, receipt }) =>
        receipt?.operationId && appliedStates.includes(execution) ? receipt : [],
      )
    return changes.flatMap(({ resourceRef, operationId }) => {
      const [kind, recordId, name, ...more] = resourceRef.split(':')
      const module = changedModules.find((known) => known === name)
      const isKnown = kind === 'audio' && recordId && module && !more.length
      return isKnown ? { module, recordId, resourceRef, key: `${module}:${operationId}` } : []
    })
  }

  watch(
    newChanges,
    (changes) => {
      const fresh = changes.filter(({ key }) => !told.has(key))
      for (const { key } of fresh) told.add(key)
      const places = new Map(fresh.map((change) => [change.resourceRef, change]))
      for (const { module, recordId } of places.values()) applied(module, recordId)
    },
    { immediate: true },
  )
}
