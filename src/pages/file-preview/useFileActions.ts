/*
 * Opens, saves or shares the previewed file by way of a local copy. `run` fetches that copy
 * through the preview's entry, passes its path to the chosen action and explains a failure by
 * toast. Both waits are followed by a look at whether the file is still the user's to see, and
 * nothing is shown once it isn't.
 */
import { ref } from 'vue'
import type { AgentTexts } from '@/common/agent/agentTexts'
import { translate } from '@/common/i18n'
import { fileBaseName } from '@/common/paths'
import { showAppToast } from '@/common/toast'
import { shareExportedFile } from '@/hooks/shareExportedFile'
import { viewDocument } from '@/platform/documentViewer'
import { savePreviewFile } from '@/platform/plugins/voxiny-file-export'
import type { FilePreview } from './useFilePreview'

export type FileAction = 'open' | 'save' | 'share'

/** What can be done with the file as a whole, one thing at a time. */
export function useFileActions(preview: FilePreview, copy: () => AgentTexts) {
  const running = ref<FileAction>()

  async function run(action: FileAction) {
    const entry = preview.entry.value
    if (!entry || running.value || !preview.isCurrent()) return
    running.value = action
    // The text follows the step: if fetching fails while sharing, the user reads of a failed
    // download, and only later of a failed sharing.
    let failureText = copy().filePreviewDownloadFailed
    try {
      const path = await entry.getLocalFile()
      if (!preview.isCurrent()) return
      failureText = failureTextOf(action)
      const isDone = await actions[action](path)
      // An action that answers false takes the same way as one that rejects, and `explain` falls
      // back to `failureText` for it.
      if (!isDone) throw new Error(`${action} failed`)
    } catch (failure) {
      if (preview.isCurrent()) showAppToast({ title: preview.explain(failure, failureText) })
    } finally {
      // This also runs after the early return above, so the next action is never blocked.
      running.value = undefined
    }
  }

  const actions: Record<FileAction, (path: string) => Promise<boolean>> = {
    open: viewDocument,
    async save(path) {
      const end = await savePreviewFile(path, fileBaseName(path))
      if (end === 'saved' && preview.isCurrent()) {
        showAppToast({ title: copy().filePreviewSaved, icon: 'success' })
      }
      return end === 'saved'
    },
    // Turns the callback, which reports failure, into a promise that reports success.
    share: (path) =>
      new Promise((resolve) => void shareExportedFile(path, (failed) => resolve(!failed))),
  }

  function failureTextOf(action: FileAction): string {
    if (action === 'open') return copy().filePreviewOpenFailed
    if (action === 'share') return translate('components.convert.shareFailed')
    return copy().filePreviewDownloadFailed
  }

  return { running, run }
}
