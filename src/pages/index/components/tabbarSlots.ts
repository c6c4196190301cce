import type { WorkspaceTab } from '../homeState'

export type TabbarKey = WorkspaceTab | 'record'

/** In px. The record slot is wider than the others, which share the rest. */
const sidePadding = 16
const recordWidth = 99
const pillWidth = 68

const slots: readonly TabbarKey[] = ['home', 'ai', 'record', 'todos', 'mine']

function slotWidth(trackWidth: number) {
  return Math.max(0, (Math.max(0, trackWidth - 2 * sidePadding) - recordWidth) / 4)
}

/** The slot under a finger `x` px from the start of the track. A border belongs to the next slot. */
export function slotAt(x: number, trackWidth: number): TabbarKey {
  const width = slotWidth(trackWidth)
  const position = x - sidePadding
  if (position < width) return 'home'
  if (position < 2 * width) return 'ai'
  if (position < 2 * width + recordWidth) return 'record'
  return position < 3 * width + recordWidth ? 'todos' : 'mine'
}

/** Where the highlight starts that stands in the middle of a slot. */
export function pillLeft(slot: WorkspaceTab, trackWidth: number): number {
  const width = slotWidth(trackWidth)
  const index = slots.indexOf(slot)
  const start = index < 2 ? index * width : (index - 1) * width + recordWidth
  return sidePadding + start + (width - pillWidth) / 2
}
