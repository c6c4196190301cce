import { showCancellable } from '@/platform/surfaces/loading'
import { showDialog } from '@/platform/surfaces/dialog'
import { newestTeamId, storedUserToken, teamSession, workspaceBoot } from '@/store/workspaceSession'
import { currentLocale, translate } from '../i18n'
import { selectHomeTexts } from '../i18n/homeTexts'
import { until } from '../until'
import { showSpaceError } from './spaceErrorMessage'
import { selectSpaceTexts } from './spaceSelectorTexts'
import { giveUpEntry, loadTeams, selectSpace, teamSpaces } from './teamSpaces'

/**
 * For a notification about something in a space of the user's, "" being their own: whether they are
 * there now. Who is elsewhere is asked before they leave that. What opens sees to a missing login.
 */
export async function goToSpace(teamId: string): Promise<boolean> {
  // A tap may have started the app.
  await until(() => workspaceBoot.status !== 'loading')
  const wanted = newestTeamId(teamId)
  if (!storedUserToken() || wanted === teamSession.teamId) return true
  const { closed } = showDialog({
    content: selectSpaceTexts(currentLocale()).elsewhere,
    confirmText: selectHomeTexts(currentLocale()).spaces,
  })
  return (await closed) === 'confirm' && enter(wanted)
}

async function enter(teamId: string): Promise<boolean> {
  let isWanted = true
  const hideSign = showCancellable(translate('public.requestLoading'), () => {
    isWanted = false
    hideSign()
    giveUpEntry()
  })
  try {
    const isKnown = teamId === '' || teamSpaces.teams.some(({ id }) => id === teamId)
    if (!isKnown) await loadTeams()
    if (isWanted) await selectSpace(teamId)
    return isWanted
  } catch (reason) {
    showSpaceError(reason)
    return false
  } finally {
    hideSign()
  }
}
