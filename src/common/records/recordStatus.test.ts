/*
 * Checks in a table what each kind of record shows in a given state, and whether it counts as
 * busy. `text` returns the last part of a translation key, so the rows name keys and depend on no
 * language.
 */
import { expect, test } from 'vitest'
import { translate } from '../i18n'
import type { HomeListItem } from './homeListItem'
import { isRecordBusy, presentRecordStatus } from './recordStatus'

const text = ((key: string) => key.split('.').at(-1)) as typeof translate

/**
 * Loading and error share one column, as no state shows both.
 */
type Shown = [text: string, action: string, look: '' | 'loading' | 'error', isBusy: boolean]

// For a local record that is waiting, progress alone decides: 0 offers to sync, 1 shows it
// underway and busy. A shared record shows nothing, even when it has failed.
test.each<[kind: HomeListItem['kind'], status: string, progress: number, shown: Shown]>([
  ['local', 'waiting', 0, ['syncCloud', 'sync', '', false]],
  ['local', 'waiting', 1, ['syncing', '', 'loading', true]],
  ['local', 'warning', 0, ['syncCloud', 'sync', '', false]],
  ['local', 'upload', 0, ['syncing', '', 'loading', true]],
  ['local', 'error', 40, ['syncFailed', 'retry', 'error', false]],
  ['local', 'failed', 0, ['processFailed', '', 'error', false]],
  ['local', 'recording', 0, ['recording', '', '', true]],
  ['local', 'paused', 0, ['recording', '', '', true]],
  ['local', 'transformation', 0, ['processing', '', 'loading', true]],
  ['local', 'create_pending', 0, ['processing', '', 'loading', true]],
  ['online', 'pending', 0, ['processing', '', 'loading', true]],
  ['online', 'in_progress', 0, ['processing', '', 'loading', true]],
  ['online', 'failed', 0, ['processFailed', '', 'error', false]],
  ['online', 'success', 0, ['', '', '', false]],
  ['shared', 'failed', 0, ['', '', '', false]],
])('a record that is %s, %s and at %i %% shows %j', (kind, taskStatus, transferProgress, shown) => {
  // With an empty phase, a busy online record falls back to the general "processing".
  const item = { kind, taskStatus, transferProgress, taskPhase: '' }
  const { statusText, statusAction, statusLoading, statusError } = presentRecordStatus(item, {
    text,
  })
  const look = statusLoading ? 'loading' : statusError ? 'error' : ''
  expect([statusText, statusAction, look, isRecordBusy(item)]).toEqual(shown)
})

test('the service says in its own words what it does', () => {
  // The phase replaces the translated text only while the status counts as in progress.
  const item = { kind: 'online', taskStatus: 'processing', taskPhase: 'Listening' } as const
  expect(presentRecordStatus(item, { text }).statusText).toBe('Listening')
})
