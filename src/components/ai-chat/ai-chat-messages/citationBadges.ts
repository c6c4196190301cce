/*
 * Gives the citation markers in an answer their look, and finds the citations behind a tapped
 * marker. Both use the same key, citationLinkPrefix followed by the id of the citation.
 */
import { citationLinkPrefix } from '@/common/agent/agentCitations'
import type { AgentCitation } from '@/common/agent/agentRecords'
import type { WorkspaceTheme } from '@/common/workspaceTheme'
import { readGroup } from '@/components/uni-markdown/inlineGroup'

type Labels = Readonly<Record<string, string>>

/** How the markers of citations look in an answer, by the target of their link. */
export function citationBadgeStyles(
  citations: readonly AgentCitation[],
  labels: Labels,
  { muted, chatProcessSurface, divider }: WorkspaceTheme,
): Record<string, string> {
  const look = [
    'display:inline-block;height:16px;font-size:10px;line-height:14px;text-align:center;',
    'white-space:nowrap;text-decoration:none;border-radius:4px;padding:0 2px;margin:0 2px;',
    `color:${muted};background-color:${chatProcessSurface};border:1px solid ${divider};`,
  ].join('')
  return Object.fromEntries(
    citations.map(({ id, source }) => {
      const target = citationLinkPrefix + id
      const isWeb = source === 'web'
      // Reckons 6px a character and 6px more, at least 16px, and another 13px for the icon of a
      // web source. A label of three characters gets 24px, or 37px from the web.
      const width = Math.max(16, 6 * (labels[target]?.length ?? 0) + 6) + (isWeb ? 13 : 0)
      return [target, `${look}width:${width}px;${isWeb ? '--badge-icon:web-source;' : ''}`]
    }),
  )
}

/** A tapped link of an answer: the citation, with those that stand beside it in the paragraph. */
export function readCitationLink(link: string, citations: readonly AgentCitation[]) {
  const { target, group } = readGroup(link)
  const find = (address: unknown) => citations.find(({ id }) => address === citationLinkPrefix + id)
  const citation = find(target)
  if (!citation) return undefined
  // A group that lacks the tapped link is left aside, so the tapped citation is always among the
  // ids.
  const links = group.includes(target) ? group : [target]
  // Links without a known citation drop out here.
  const citationIds = links.flatMap((address) => find(address)?.id ?? [])
  return { citation, citationIds }
}
