/*
 * Reads on in a list that the service gives in pages. The caller says how to ask for a page and
 * how much of the list is known; readPages chooses the pages, and their entries come back as one
 * list. Nothing is kept between calls, so the caller adds the entries itself.
 */
import { noFailure, type AgentFailure } from '@/common/agent/agentRecords'
import { pageItemsOf } from '@/common/agent/agentValues'
import { countOrNull, jsonField } from '@/common/json'
import { readPages, type ListPage, type PagesRead } from '@/common/readPages'
import type { ApiResponse } from '@/common/request'
import type { SessionCore } from './sessionCore'

/** Entries of a full page. */
export const pageSize = 20

interface AgentPage extends ListPage {
  entries: unknown[]
}

type EntriesRead = Omit<PagesRead<AgentPage>, 'pages'> & Pick<AgentPage, 'entries'>

/** The page behind those that are known; or why it can't be read. */
export async function readNextPage(
  { failureOf }: Pick<SessionCore, 'failureOf'>,
  ask: (page: number) => Promise<ApiResponse>,
  { known, total }: { known: number; total: number | null },
): Promise<EntriesRead | AgentFailure> {
  // Reading ends with the bare word "failed", so the reason is kept out here for the return below.
  let failure = noFailure
  const found = await readPages<AgentPage, 'failed'>(
    async (page) => {
      const reply = await ask(page)
      const entries = reply.code === 200 ? pageItemsOf(reply.data) : null
      if (!entries) {
        // A reply of 200 without a list is a failure, too, but has no message of its own to pass
        // on.
        failure = failureOf(reply.code === 200 ? undefined : reply)
        return 'failed'
      }
      const counted = countOrNull(jsonField(jsonField(reply.data, 'pagination'), 'total'))
      return { entries, more: entries.length >= pageSize, total: counted }
    },
    { wanted: known + 1, known, total },
  )
  if (found === 'failed') return failure
  const { pages, ...rest } = found
  return { ...rest, entries: pages.flatMap(({ entries }) => entries) }
}
