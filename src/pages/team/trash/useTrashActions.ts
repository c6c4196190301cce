/*
 * Leads the user through an action on the bin: a check of their rights, a question, the work, and
 * a toast about the outcome. The controller does the work and keeps its errors in the shared
 * state, while the question kept here holds only what the dialog shows. A start must succeed
 * before there is anything to confirm, because confirming uses the ids that the controller stored
 * while preparing.
 */
import { computed, reactive } from 'vue'
import { translate } from '@/common/i18n'
import { authorizeTeamAction, explainTeamDenial } from '@/common/team/teamAccess'
import type { TeamOperation } from '@/common/team/teamAccessTexts'
import { selectTrashTexts } from '@/common/team/teamTrashTexts'
import { showAppToast } from '@/common/toast'
import { spaceIdentity } from '@/store/spaceIdentity'
import { fillIn } from '@/texts'
import { operationOf, type TrashAction, type TrashError, type TrashResult } from './binRun'
import type { createTeamTrashController, TeamTrashState } from './trashController'

/** Of the choice where files go that are restored into no folder. */
export const root = '0'

/** What the user does with deleted files: asked first, then done, then told. */
export function useTrashActions(
  state: TeamTrashState,
  controller: ReturnType<typeof createTeamTrashController>,
) {
  const question = reactive({
    /** What is asked; stays while the question closes. */
    action: 'restore' as TrashAction,
    count: 0,
    isOpen: false,
    /** Where restored files go. */
    destination: root,
  })
  // Covers the wait for authorization, during which the controller's own flags are not set yet.
  let isStarting = false

  const errorText = computed(() => textOf(state.actionError, state.actionWords))

  async function start(action: TrashAction, ids: readonly string[] = []) {
    const isPossible = action === 'clear' ? state.total > 0 : ids.length > 0
    if (isStarting || state.busy || state.preparing || !isPossible) return
    isStarting = true
    const isReady = await ask(action, ids)
    isStarting = false
    if (isReady) return
    await tellError(operationOf(action))
  }

  // True means that nothing is left to tell, not that the question opened: a denial or a change of
  // space also ends here.
  async function ask(action: TrashAction, ids: readonly string[]): Promise<boolean> {
    const owner = spaceIdentity()
    const isAllowed = await authorizeTeamAction(operationOf(action))
    if (!isAllowed || owner !== spaceIdentity()) return true
    if (!(await controller.prepare(action, ids))) return false
    // Counted from the confirmation, since clearing starts without ids and duplicates are dropped.
    const count = state.confirmation?.ids.length ?? 0
    Object.assign(question, { action, count, isOpen: true, destination: root })
    return true
  }

  async function tellError(operation: TeamOperation) {
    // Read before the wait, during which the state may change.
    const title = errorText.value
    const isExplained = state.actionError === 'forbidden' && (await explainTeamDenial(operation))
    if (title && !isExplained) showAppToast({ title })
  }

  async function confirm() {
    // The question holds ids as text, but the controller gets the folder's own id, which may be a
    // number.
    const folder = state.folders.find(({ id }) => String(id) === question.destination)
    if (!folder && question.destination !== root) return
    const result = await controller.confirm(folder?.id)
    // Null leaves the question open, so that the error can be read there and the user can try
    // again.
    if (!result) return
    question.isOpen = false
    const title = resultText(result)
    if (title) showAppToast({ title })
  }

  async function createFolder(name: string): Promise<boolean> {
    const isCreated = await controller.createFolder(name)
    // The folder list is being loaded again, so the choice falls back to no folder.
    if (isCreated) question.destination = root
    else await tellError('createFolder')
    return isCreated
  }

  return { question, errorText, start, confirm, createFolder }
}

function textOf(error: TrashError, words = ''): string {
  if (!error) return ''
  return error === 'unclear' ? translate('menu.unclear') : words || selectTrashTexts()[error]
}

/** "" when the user knows it already. */
function resultText({ action, succeeded, failed, error, words }: TrashResult): string {
  const copy = selectTrashTexts()
  // An error decides the text only if nothing succeeded. With 3 done and 2 failed, the partial
  // text names both numbers.
  if (!succeeded && error) return error === 'forbidden' ? '' : textOf(error)
  if (!succeeded && words) return words
  if (failed) return fillIn(copy.partial, { success: succeeded, failed })
  return fillIn(action === 'restore' ? copy.restored : copy.purged, { count: succeeded })
}
