/*
 * Checks grouping, order and time texts of the history together, at a moment just after midnight,
 * where hours and calendar days disagree.
 */
import { expect, test } from 'vitest'
import { selectAgentTexts } from '@/common/agent/agentTexts'
import { historyRows } from './historyRows'

test('conversations stand under their age in days, not in hours', () => {
  const updated = [
    '2026-03-09 00:05:00',
    '',
    '2026-03-08 23:50:00',
    '2026-03-02 00:00:00',
    '2026-02-08 23:59:00',
    '2026-02-07 09:07:00',
    '2025-12-31 09:07:00',
    '2026-03-10 08:00:00',
  ]
  // The id is the position in the list above, so the expected keys show the sorting; the one
  // without a date comes last.
  const conversations = updated.map((updatedAt, at) => ({ id: String(at), title: '', updatedAt }))
  // 9 March, 00:10 local time, as months count from 0.
  const now = new Date(2026, 2, 9, 0, 10).getTime()
  const rows = historyRows(conversations, now, selectAgentTexts('en-US'))
  expect(rows.map(({ key, heading, time }) => [key, heading, time])).toEqual([
    ['7', 'Today', '08:00'],
    ['0', '', '00:05'],
    ['2', 'Last 7 days', '3/8 · 23:50'],
    ['3', '7+ days ago', '3/2 · 00:00'],
    ['4', '', '2/8 · 23:59'],
    ['5', '30+ days ago', '2/7 · 09:07'],
    ['6', '', '2025 / 12/31 · 09:07'],
    ['1', 'Earlier', ''],
  ])
})
