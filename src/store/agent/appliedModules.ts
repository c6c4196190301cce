import { watch } from 'vue'
import { changedModules, type ChangedModule } from '@/common/agent/interactionRules'
import type { AgentSession } from './agentSession'

/** They have been written, or are about to be. */
const appliedStates = ['projecting', 'enqueue_pending', 'succeeded']

/**
 * Tells which parts of a record the assistant has changed with the user's consent, once for each change.
 * Receipts name the record by any of its ids.
 */
export function watchAppliedModules(
  { state }: AgentSession,
  recordIds: () => readonly (string | undefined)[],
  applied: (module: ChangedModule) => void,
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
      const isHere = kind === 'audio' && !more.length && recordIds().includes(recordId)
      return module && isHere ? { module, key: `${module}:${operationId}` } : []
    })
  }

  watch(
    newChanges,
    (changes) => {
      const fresh = changes.filter(({ key }) => !told.has(key))
      for (const { key } of fresh) told.add(key)
      for (const module of new Set(fresh.map((change) => change.module))) applied(module)
    },
    { immediate: true },
  )
}
