import { nextTick } from 'vue'
import { pageUrl } from '@/platform/pages/address'
import { isTopPage, openPage, replacePage } from '@/platform/pages/pages'
import { getLaunchScheme } from '@/platform/plugins/ts-desktop'
import { appShell } from './appShellState'
import { readEntryLink, type WidgetAction } from './entryLinks'
import { checkOnboardingGate } from './onboardingGate'
import { openRecordingPage } from '../records/recordingEntry'
import { inviteToTeam } from '../team/teamJoin'
import { trackClick } from '../tracking/tracking'

/**
 * Reads the link that opened the app and leads to its page. The phone may hand it over a moment
 * late, so it is looked for up to four times before the app settles for none.
 */
export function readLaunchLink(attempt: number) {
  const taken = getLaunchScheme()
  const url = appShell.pendingLaunchUrl || taken
  appShell.pendingLaunchUrl = ''
  handleLaunchScheme(url)
  if (!url && attempt < 3) setTimeout(() => readLaunchLink(attempt + 1), 120)
  else void nextTick(() => checkOnboardingGate(true))
}

/** False for a link that means nothing to the app, and for one that it has just handled. */
export function handleLaunchScheme(url: string): boolean {
  const entry = url === appShell.lastHandledLink ? undefined : readEntryLink(url)
  if (!entry) return false
  appShell.lastHandledLink = url
  if (entry.kind === 'team-join') inviteToTeam(entry.token, entry.region)
  else if (entry.kind === 'widget') runWidgetAction(entry.action)
  else void openRecordFromLink(entry.id, true)
  return true
}

const widgetPages = { record: 'pages/recording/index', import: 'pages/export/index' }

function runWidgetAction(action: WidgetAction) {
  setTimeout(() => {
    if (isTopPage(widgetPages[action])) return
    if (action === 'record') {
      openRecordingPage()
      trackClick('录音小组件进入APP', { page_model: 1313 })
    } else {
      void openPage('/pages/export/index')
      trackClick('导入小组件进入APP', { page_model: 1314 })
    }
  }, 800)
}

/** The id must have passed `isRecordId`. */
export function openRecordFromLink(id: string, isShared: boolean) {
  const open = isTopPage('pages/detail/index') ? replacePage : openPage
  const type = isShared ? 'share' : undefined
  return open(pageUrl('/pages/detail/index', { record_id: id, type }))
}
