import type { AgentConversation } from '@/common/agent/agentRecords'
import type { AgentTexts } from '@/common/agent/agentTexts'
import { formatDate, parseTime } from '@/common/time'
import { fillIn } from '@/texts'

export interface HistoryRow {
  readonly key: string
  readonly conversation: AgentConversation
  /** How old it and those below it are; "" where the row above has said so. */
  readonly heading: string
  /** When it was last written in; "" when nobody knows. */
  readonly time: string
}

/** Newest first, as seen at the moment `now`. */
export function historyRows(
  conversations: readonly AgentConversation[],
  now: number,
  copy: AgentTexts,
): HistoryRow[] {
  const entries = conversations
    .map((conversation) => ({ conversation, at: parseTime(conversation.updatedAt) }))
    .toSorted((one, other) => (other.at ?? 0) - (one.at ?? 0))
    .map(({ conversation, at }) => {
      const days = at === null ? null : daysBetween(at, now)
      return { conversation, group: ageOf(days, copy), time: timeText(at, days, now, copy) }
    })
  return entries.map(({ conversation, group, time }, index) => ({
    key: conversation.id,
    conversation,
    heading: group === entries[index - 1]?.group ? '' : group,
    time,
  }))
}

/** Midnights between the two moments; a later one counts as today. */
function daysBetween(at: number, now: number): number {
  const days = [now, at].map((time) => {
    const date = new Date(time)
    return Date.UTC(date.getFullYear(), date.getMonth(), date.getDate()) / 86_400_000
  })
  return Math.max(0, (days[0] ?? 0) - (days[1] ?? 0))
}

function ageOf(days: number | null, copy: AgentTexts): string {
  if (days === null) return copy.historyUnknown
  if (days === 0) return copy.historyToday
  if (days < 7) return copy.historyRecent
  return days < 30 ? copy.historyWeekAgo : copy.historyMonthAgo
}

function timeText(at: number | null, days: number | null, now: number, copy: AgentTexts): string {
  if (at === null) return ''
  const clock = formatDate(at, 'HH:mm')
  if (days === 0) return clock
  const date = new Date(at)
  const day = fillIn(copy.historyDate, { month: date.getMonth() + 1, day: date.getDate() })
  const year = date.getFullYear()
  return `${year === new Date(now).getFullYear() ? '' : `${year} / `}${day} · ${clock}`
}
