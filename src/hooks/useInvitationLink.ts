/*
 * Holds one invitation link as reactive state, which `request`, `copy` and `clear` share. A
 * request empties the old link, asks for a fresh one and then writes either the invitation or an
 * error text. Its run is checked after each wait, so that a cleared sheet hears nothing more of
 * it.
 */
import { reactive } from 'vue'
import { currentLocale } from '@/common/i18n'
import { latestRun } from '@/common/latestRun'
import { spaceErrorMessage } from '@/common/team/spaceErrorMessage'
import { buildInviteShareText, selectSpaceSheetTexts } from '@/common/team/spaceSheetTexts'
import { createTeamInviteLink, emptyInvitation } from '@/common/team/teamInvite'
import { showAppToast } from '@/common/toast'
import { writeClipboard } from '@/platform/clipboard'
import { storedUserToken, teamSession } from '@/store/workspaceSession'

type Explain = (reason: unknown, regenerate: boolean) => string | Promise<string>

/** The link to the current team, as a sheet shows it. `explain` says why there is none. */
export function useInvitationLink(explain: Explain = (reason) => spaceErrorMessage(reason)) {
  const link = reactive({ invitation: emptyInvitation(), busy: false, error: '' })
  const runs = latestRun()

  /** A link that is still on its way changes nothing any more. */
  function clear(teamName = '') {
    runs.cancel()
    // `busy` has to be reset here: the cancelled request skips its own last step, and a `busy`
    // left on would block later requests and copies.
    Object.assign(link, { invitation: emptyInvitation(teamName), busy: false, error: '' })
  }

  async function request(regenerate: boolean) {
    if (link.busy) return
    const isLatest = runs.start()
    const invitation = emptyInvitation(teamSession.teamName)
    Object.assign(link, { invitation, busy: true, error: '' })
    try {
      const fresh = await createTeamInviteLink(regenerate)
      if (isLatest()) link.invitation = fresh
    } catch (reason) {
      const error = isLatest() ? await explain(reason, regenerate) : ''
      // The explanation may take time of its own, so the run is checked again before its text is
      // shown.
      if (isLatest()) link.error = error
    }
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
