/*
 * Keeps one reactive invitation that can be requested, copied and cleared. Each request starts a
 * run, and its answer counts only while that run is the latest, so clearing makes a request on its
 * way harmless. Meanwhile busy shuts out both a second request and copying.
 */
import { reactive } from 'vue'
import { currentLocale } from '@/common/i18n'
import { latestRun } from '@/common/latestRun'
import { spaceErrorMessage } from '@/common/team/spaceErrorMessage'
import { buildInviteShareText, selectSpaceSheetTexts } from '@/common/team/spaceSheetTexts'
import { emptyInvitation, inviteMembers } from '@/common/team/teamInvite'
import { showAppToast } from '@/common/toast'
import { writeClipboard } from '@/platform/clipboard'
import { storedUserToken, teamSession } from '@/store/workspaceSession'

/** The link to the current team, as the sheet shows it. */
export function useInvitationLink() {
  const link = reactive({ invitation: emptyInvitation(), busy: false, error: '' })
  const runs = latestRun()

  /** A link that is still on its way changes nothing any more. */
  function clear(teamName = '') {
    runs.cancel()
    Object.assign(link, { invitation: emptyInvitation(teamName), busy: false, error: '' })
  }

  async function request(regenerate: boolean) {
    if (link.busy) return
    const isLatest = runs.start()
    const { teamName } = teamSession
    // The old url goes before the request is sent, so a link about to be replaced can't be copied,
    // not even when the request fails.
    const invitation = { ...link.invitation, teamName, url: '' }
    Object.assign(link, { invitation, busy: true, error: '' })
    try {
      const fresh = await inviteMembers(regenerate)
      if (isLatest()) link.invitation = fresh
    } catch (reason) {
      if (isLatest()) link.error = spaceErrorMessage(reason)
    }
    // A cancelled run leaves busy alone, because by then it may belong to a newer request.
    if (isLatest()) link.busy = false
  }

  async function copy() {
    const { teamName, url } = link.invitation
    if (link.busy || !url || !storedUserToken()) return
    const locale = currentLocale()
    const isCopied = await writeClipboard(buildInviteShareText(locale, teamName, url))
    const { copied, failed } = selectSpaceSheetTexts(locale)
    showAppToast({ title: isCopied ? copied : failed })
  }

  return { link, request, copy, clear }
}
