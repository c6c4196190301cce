/*
 * Feeds interaction rows into a reactive state and collects what `watchAppliedModules` reports, to
 * pin down which receipts count as a change and that none is reported twice.
 */
import { expect, onTestFinished, test } from 'vitest'
import { effectScope, nextTick, reactive } from 'vue'
import { freshInteractions } from '@/common/agent/agentInteractions'
import { sampleInteraction } from '@/testing/agentSamples'
import type { AgentSession } from './agentSession'
import { watchAppliedModules } from './appliedModules'

const applied = (operationId: string, resourceRef: string, execution = 'succeeded') =>
  sampleInteraction({
    id: operationId,
    execution,
    receipt: { operationId, resourceRef, previousRevision: '', revision: '' },
  })

test('each change of a record is told once', async () => {
  const interactions = reactive(freshInteractions())
  const session = { state: { interactions } } as unknown as AgentSession
  const told: string[] = []
  const scope = effectScope()
  onTestFinished(() => scope.stop())
  scope.run(() =>
    watchAppliedModules(session, (module, recordId) => told.push(`${recordId} ${module}`)),
  )
  // Rows pile up under one task, as in a running chat. The watcher runs only after the tick, and
  // `splice(0)` empties the list, so each check sees just the news of its own call.
  const hear = async (...rows: ReturnType<typeof applied>[]) => {
    interactions.rows.task1 = [...(interactions.rows.task1 ?? []), ...rows]
    await nextTick()
    return told.splice(0)
  }
  const summary = 'audio:aud_1:summary'
  // Two operations on one summary arriving together give a single report.
  expect(await hear(applied('1', summary, 'projecting'), applied('2', summary))).toEqual([
    'aud_1 summary',
  ])
  // Operation 1 has been told already, so only the title is new.
  expect(await hear(applied('1', summary), applied('3', 'audio:7:title'))).toEqual(['7 title'])
  // Each row breaks one rule: state, kind, number of parts, module name.
  expect(
    await hear(
      applied('4', summary, 'failed'),
      applied('5', 'folder:aud_1:summary'),
      applied('6', `${summary}:more`),
      applied('7', 'audio:aud_1:sound'),
    ),
  ).toEqual([])
})
