import { computed, reactive, ref, shallowRef } from 'vue'
import { translate } from '@/common/i18n'
import { latestRun } from '@/common/latestRun'
import type { FolderChoice } from '@/common/records/folderChoices'
import { mergeById } from '@/common/records/homeListItem'
import { useRetryOnline } from '@/hooks/useRetryOnline'

type LoadPage = (page: number) => Promise<{ folders: FolderChoice[]; hasMore: boolean }>

/** The folders to choose from, as far as the user has looked. */
export function useFolderPages(loadPage: LoadPage) {
  const folders = shallowRef<FolderChoice[]>([])
  const isLoading = ref(false)
  const error = ref('')
  const loads = latestRun()
  let nextPage = 1
  let hasMore = true

  /** A failed page is asked for again. */
  async function loadMore() {
    if (isLoading.value || !hasMore) return
    const isCurrent = loads.start()
    isLoading.value = true
    error.value = ''
    const page = await loadPage(nextPage).catch(() => undefined)
    if (!isCurrent()) return
    isLoading.value = false
    if (!page) {
      error.value = translate('menu.checkNetworkText')
      return
    }
    folders.value = mergeById(folders.value, page.folders)
    hasMore = page.hasMore
    nextPage++
  }

  /** Somebody may have deleted some. What is shown stays until the others are there. */
  async function reload() {
    const isCurrent = loads.start()
    isLoading.value = false
    const page = await loadPage(1).catch(() => undefined)
    if (!page || !isCurrent()) return
    folders.value = page.folders
    hasMore = page.hasMore
    nextPage = 2
  }

  const failure = computed(() => (error.value ? 'failed' : ''))
  useRetryOnline(reactive({ error: failure }), loadMore)

  function forget() {
    loads.cancel()
    folders.value = []
    isLoading.value = false
    error.value = ''
    nextPage = 1
    hasMore = true
  }

  return { folders, isLoading, error, loadMore, reload, forget }
}
