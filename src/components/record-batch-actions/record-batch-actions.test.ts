/*
 * Taps both buttons of the bar, first with nothing selected and then with one record, and compares
 * the events that arrive. The list of taps runs on through both rounds.
 */
import { expect, test } from 'vitest'
import { page } from 'vitest/browser'
import { resolveWorkspaceTheme } from '@/common/workspaceTheme'
import { draw } from '@/testing/draw'
import { middleOf, tap } from '@/testing/touch'
import RecordBatchActions from './record-batch-actions.vue'

test('nothing can be removed before something is selected', async () => {
  const taps: string[] = []
  const redraw = draw(RecordBatchActions, {
    cancelText: 'Cancel',
    removeText: 'Remove',
    selectedCount: 0,
    bottom: 34,
    theme: resolveWorkspaceTheme('personal'),
    onCancel: () => taps.push('cancel'),
    onRemove: () => taps.push('remove'),
  })
  const tapBoth = async () => {
    // Remove is tapped first, so once Cancel has arrived, the tap before it has had its chance to
    // count.
    for (const name of ['Remove', 'Cancel']) {
      await tap(middleOf(page.getByRole('button', { name }).element()))
    }
  }
  await tapBoth()
  await expect.poll(() => taps).toEqual(['cancel'])

  redraw({ selectedCount: 1 })
  await tapBoth()
  await expect.poll(() => taps).toEqual(['cancel', 'remove', 'cancel'])
})
