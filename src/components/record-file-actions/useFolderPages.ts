import { computed, reactive, ref, shallowRef } from 'vue'
import { translate } from '@/common/i18n'
import { latestRun } from '@/common/latestRun'
import type { FolderChoice } from '@/common/records/folderChoices'
import { mergeById } from '@/common/records/homeListItem'
import { readPages } from '@/common/readPages'
import { useRetryOnline } from '@/hooks/useRetryOnline'

type LoadPage = (
  page: number,
) => Promise<{ folders: FolderChoice[]; hasMore: boolean; total: number }>

/** The folders to choose from, as far as the user has looked. */
export function useFolderPages(loadPage: LoadPage) {
  const folders = shallowRef<FolderChoice[]>([])
  const isLoading = ref(false)
  const error = ref('')
  const loads = latestRun()
  let pages = 0
  let total: number | null = null
  let hasMore = true

  /** A failed page is asked for again. */
  async function loadMore() {
    if (isLoading.value || !hasMore) return
    isLoading.value = true
    error.value = ''
    const isLoaded = await load(pages + 1, pages)
    if (isLoaded === undefined) return
    isLoading.value = false
    if (!isLoaded) error.value = translate('menu.checkNetworkText')
  }

  /** Somebody may have deleted some. What is shown stays until the others are there. */
  async function reload() {
    isLoading.value = false
    await load(pages)
  }

  /** Whether the folders up to this page are there; undefined when nobody waits for them any more. */
  async function load(wanted: number, known = 0) {
    const isCurrent = loads.start()
    const found = await readPages(
      async (page) => {
        const read = await loadPage(page)
        return { ...read, more: read.hasMore }
      },
      { wanted, known, total },
    ).catch(() => undefined)
    if (!isCurrent()) return undefined
    if (!found) return false
    const added = found.pages.flatMap((page) => page.folders)
    folders.value = mergeById(found.isAnew ? [] : folders.value, added)
    pages = found.nextPage - 1
    ;({ total, more: hasMore } = found)
    return true
  }

  const failure = computed(() => (error.value ? 'failed' : ''))
  useRetryOnline(reactive({ error: failure }), loadMore)

  function forget() {
    loads.cancel()
    folders.value = []
    isLoading.value = false
    error.value = ''
    pages = 0
    hasMore = true
  }

  return { folders, isLoading, error, loadMore, reload, forget }
}
