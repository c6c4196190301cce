/*
 * Shows on a single sheet where an answer has its facts from, and leads from there to a recording,
 * a to-do or a web page. A citation of a recording is resolved through the session into previews,
 * which takes time; web sources are known already and are listed at once. Both ways write to the
 * same reactive sheet, and loads tells which opening is the latest, so that late previews are
 * dropped. Closing keeps the content, and forgetSources clears it once the sheet is no longer
 * visible.
 */
import { reactive } from 'vue'
import type { AgentCitation } from '@/common/agent/agentRecords'
import { parseWebSourceUrl, type CitationAnchor } from '@/common/agent/citationAnchors'
import { latestRun } from '@/common/latestRun'
import { hideKeyboard } from '@/platform/keyboard'
import { pageUrl } from '@/platform/pages/address'
import { openPage } from '@/platform/pages/pages'
import type { CitationPreview } from '@/store/agent/agentSession'
import type { ChatGate, ChatView, CitationSelection } from '../chat'

interface Places {
  openLink: (url: string) => void
  /** Both are in the record that the page shows already. */
  locateTranscript: (anchor: CitationAnchor) => void
  locateTodo: (todoId: string) => void
}

interface PreviewEntry {
  citation: AgentCitation
  preview: CitationPreview
}

/**
 * Takes the place of a preview that could not be loaded. Not being ready, it can't be opened.
 */
const gone: CitationPreview = { status: 'unavailable', title: '', quote: '', audioPublicId: '' }

/** Where answers have their facts from: shown on a sheet, and opened from there. */
export function createAnswerSources(view: ChatView, { isUp, watchChat }: ChatGate, places: Places) {
  const sheet = reactive({
    visible: false,
    loading: false,
    /** Of the web; shown when no citation is selected. */
    sources: [] as readonly AgentCitation[],
    selection: null as CitationSelection | null,
    previews: [] as readonly PreviewEntry[],
  })
  const loads = latestRun()

  // The selection is checked against what the session knows of that message by now: id, task and
  // source all have to match, or nothing opens. A retry runs the same way but isn't tracked as
  // another view.
  async function openCitation(selection: CitationSelection, isRetry = false) {
    const { messageId, citation, citationIds } = selection
    if (!isUp()) return
    const known = view.session.messageCitations(messageId)
    const find = (id: string) =>
      known.find(
        (one) => one.id === id && one.taskId === citation.taskId && one.source === citation.source,
      )
    if (!find(citation.id)) return
    // The whole group is shown if it holds the chosen citation, each one once: b out of a, b, a
    // gives a and b. If the group lacks it, the chosen one stands alone.
    const ids = citationIds.includes(citation.id) ? [...new Set(citationIds)] : [citation.id]
    if (citation.source === 'web') return showWebSources(messageId, ids)

    hideKeyboard()
    // Both checks are set up before the wait. isLatest fails after a newer opening or a close,
    // isHere after a change of account, conversation or session, or when the chat is no longer up.
    const isLatest = loads.start()
    const isHere = watchChat()
    if (!isRetry) trackView(citation, 'preview')
    // Emptied at once, so the previews of an earlier selection don't stand under the new one while
    // it loads.
    Object.assign(sheet, { visible: true, loading: true, sources: [], selection, previews: [] })
    const group = ids.map(find).filter((one) => one !== undefined)
    // Previews keep the order of the group, however fast each one loads. As resolve turns a
    // failure into gone, one bad source doesn't cost the others.
    const previews = await Promise.all(
      group.map(async (one) => ({ citation: one, preview: await resolve(messageId, one) })),
    )
    if (isLatest() && isHere()) Object.assign(sheet, { previews, loading: false })
  }

  async function resolve(messageId: string, citation: AgentCitation): Promise<CitationPreview> {
    try {
      // The await is needed: a promise returned as it is would reject outside this try.
      return await view.session.resolveCitation({ messageId, citation })
    } catch {
      return gone
    }
  }

  /** All of the answer, or only some. */
  function showWebSources(messageId: string, ids?: readonly string[]) {
    const sources = view.session
      .messageCitations(messageId)
      .filter(({ id, source }) => source === 'web' && (ids?.includes(id) ?? true))
    const [first] = sources
    if (!isUp() || !first) return
    trackView(first, 'panel')
    hideKeyboard()
    // A preview load that is still running would otherwise put its result on this sheet.
    loads.cancel()
    // Without a selection the sheet lists sources, and retrySources does nothing.
    Object.assign(sheet, { visible: true, loading: false, sources, selection: null, previews: [] })
  }

  const kindOf = ({ source, module }: AgentCitation) =>
    source === 'web' ? 'web' : module || 'recording'

  function trackView(citation: AgentCitation, view_type: 'preview' | 'panel') {
    // The panel shows several sources, so no single id is given there; the first one only stands
    // for the task and the kind.
    view.session.track('citationView', {
      task_id: citation.taskId,
      citation_id: view_type === 'preview' ? citation.id : undefined,
      citation_type: kindOf(citation),
      view_type,
    })
  }

  function trackJump(citation: AgentCitation, destination_type: 'inline' | 'detail' | 'web') {
    view.session.track('citationJump', {
      task_id: citation.taskId,
      citation_id: citation.id,
      citation_type: kindOf(citation),
      destination_type,
    })
  }

  function closeSources() {
    loads.cancel()
    Object.assign(sheet, { visible: false, loading: false })
  }

  function forgetSources() {
    // If the sheet was opened again in the meantime, its new content stays.
    if (!sheet.visible) Object.assign(sheet, { sources: [], selection: null, previews: [] })
  }

  // Goes to the cited place on this page if the recording is already open here, and to the detail
  // page otherwise. Only a ready preview that names a recording leads anywhere.
  function openCitationRecording(citationId: string) {
    const entry = sheet.previews.find(({ citation }) => citation.id === citationId)
    if (!isUp() || entry?.preview.status !== 'ready' || !entry.preview.audioPublicId) return
    const { citation, preview } = entry
    const { module } = citation
    // Other modules have no place to scroll to, so their citations open the detail page even if
    // the recording is the current one.
    const hasPlace = module === 'todos' || module === 'transcript'
    const isInline = hasPlace && preview.audioPublicId === view.currentAudioId
    trackJump(citation, isInline ? 'inline' : 'detail')
    closeSources()
    const { todoId = '' } = preview
    const anchor = anchorOf(citation, preview)
    if (isInline) {
      if (module === 'todos') places.locateTodo(todoId)
      else places.locateTranscript(anchor)
      return
    }
    const place =
      module === 'todos'
        ? { module, ...(todoId && { todo: todoId }) }
        : module === 'transcript'
          ? { module, ...queryOf(anchor) }
          : {}
    void openPage(pageUrl('/pages/detail/index', { record_id: preview.audioPublicId, ...place }))
  }

  function openWebSource(citation: AgentCitation) {
    if (!isUp() || !parseWebSourceUrl(citation.url)) return
    trackJump(citation, 'web')
    places.openLink(citation.url)
  }

  return {
    sheet,
    openCitation,
    showWebSources,
    retrySources: () => sheet.selection && void openCitation(sheet.selection, true),
    closeSources,
    forgetSources,
    openCitationRecording,
    openWebSource,
  }
}

/** What the source says of its place by now is newer than what the answer says. */
function anchorOf(citation: AgentCitation, { transcriptAnchor }: CitationPreview): CitationAnchor {
  // The later spread wins: 1000 ms in the citation and 2500 in the preview give 2500. Without a
  // transcriptAnchor the citation's own values stay.
  const { timeMs, sentenceId, channelId } = { ...citation, ...transcriptAnchor }
  return {
    ...(timeMs !== undefined && { timeMs }),
    ...(sentenceId !== undefined && { sentenceId }),
    ...(channelId !== undefined && { channelId }),
  }
}

function queryOf({ timeMs, sentenceId, channelId }: CitationAnchor): Record<string, string> {
  // A time of 0 is a real place and is kept, as only undefined is filtered out below. 1234.7
  // becomes "1234".
  const places = { t: timeMs && Math.trunc(timeMs), sentence: sentenceId, channel: channelId }
  const known = Object.entries(places).filter(([, value]) => value !== undefined)
  return Object.fromEntries(known.map(([name, value]) => [name, String(value)]))
}
