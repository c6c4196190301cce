import { ref, watch, type Ref } from 'vue'
import { translate } from '@/common/i18n'
import type { HomeTexts } from '@/common/i18n/homeTexts'
import { showAppToast, showAppWait } from '@/common/toast'
import { usePageOnTop } from '@/platform/pages/pageLife'
import { closePages } from '@/platform/pages/pages'
import { showDialog } from '@/platform/surfaces/dialog'
import type { FolderFilesStore, FolderOpResult } from './folderFilesStore'

interface Folder {
  store: FolderFilesStore
  name: Ref<string>
  copy: Ref<HomeTexts>
}

/** What the user does to the folder, one thing at a time, with what they are told of it. */
export function useFolderOperations({ store, name, copy }: Folder) {
  const isBusy = ref(false)
  const isDeleted = ref(false)
  const isOnTop = usePageOnTop()

  // Whoever has opened another page meanwhile keeps it, and finds no deleted folder below it.
  watch([isDeleted, isOnTop], () => {
    if (isDeleted.value && isOnTop.value) void closePages()
  })

  /** True when it has gone well. The user hears why not, wherever they are by then. */
  async function attempt(operate: () => Promise<FolderOpResult | null>): Promise<boolean> {
    isBusy.value = true
    const result = await operate()
    isBusy.value = false
    if (result && result.code !== 200) showAppToast({ title: result.message })
    return result?.code === 200
  }

  async function removeFiles(ids: string[]): Promise<boolean> {
    if (!(await attempt(() => showAppWait(store.removeFiles(ids))))) return false
    store.removeVisibleFiles(ids)
    showAppToast({ title: translate('pages.batch.removeSuccess') })
    return true
  }

  /** A blank name is refused: the folder keeps its own. */
  async function rename(typed: string): Promise<boolean> {
    const newName = typed.trim()
    if (!newName) return false
    if (!(await attempt(() => store.renameFolder(newName)))) return false
    name.value = newName
    showAppToast({ title: translate('store.folder.renameSuccess') })
    return true
  }

  /** Nobody is asked on another page, where it would seem to be about something else. */
  async function deleteFolder() {
    const isEmpty = await attempt(() => showAppWait(store.checkFolderEmpty()))
    if (!isEmpty || !isOnTop.value) return
    const dialog = showDialog({
      title: translate('pages.folderDetail.deleteFolder'),
      content: copy.value.deleteFolderConfirm,
      cancelText: translate('app.cancelText'),
      confirmText: translate('app.confirmText'),
      confirmColor: '#FF3B30',
    })
    if ((await dialog.closed) !== 'confirm') return
    isDeleted.value = await attempt(() => showAppWait(store.deleteFolder()))
  }

  return { isBusy, removeFiles, rename, deleteFolder }
}
