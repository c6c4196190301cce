/*
 * Chooses the texts and the button for a collection without entries. A failure goes before
 * everything else; otherwise the tab gives the texts, and its state decides on a button. Nothing
 * is carried out here: the caller acts on `action`.
 */
import type { HomeTexts } from '@/common/i18n/homeTexts'
import type { CollectionStatus, HomeTab } from '../../homeState'

interface EmptyNote {
  title: string
  description: string
  /** Of its button; "" for none. */
  buttonText: string
  action: '' | 'login' | 'refresh' | 'createFolder' | 'loadMore'
}

/** What stands in the place of a collection without entries. */
export function emptyNote(
  tab: HomeTab,
  status: CollectionStatus,
  isLoggedIn: boolean,
  copy: HomeTexts,
): EmptyNote {
  const failure = failureText(status, copy)
  if (failure) {
    // The same missing login leads to "login" on the favourites, but to "refresh" on the "all"
    // tab.
    const wantsLogin = tab !== 'all' && status.error === 'login'
    return {
      title: failure,
      description: '',
      buttonText: wantsLogin ? copy.login : copy.retry,
      action: wantsLogin ? 'login' : 'refresh',
    }
  }
  const [title, description] = emptyTexts(tab, copy)
  const note = { title, description, buttonText: '', action: '' } as const
  // The order counts from here: "all" gets no button, and folders still to be loaded are offered
  // before a new one.
  if (tab === 'all') return note
  if (status.hasMore) return { ...note, buttonText: copy.loadMore, action: 'loadMore' }
  if (tab !== 'folders' || !isLoggedIn) return note
  return { ...note, buttonText: copy.createFolder, action: 'createFolder' }
}

/**
 * Gives "" when there is no error, which `emptyNote` takes as no failure.
 */
export function failureText({ error }: CollectionStatus, copy: HomeTexts): string {
  const texts = {
    '': '',
    login: copy.loginRequired,
    forbidden: copy.noPermission,
    offline: copy.offline,
    failed: copy.loadFilesFailed,
  }
  return texts[error]
}

function emptyTexts(tab: HomeTab, copy: HomeTexts): [title: string, description: string] {
  switch (tab) {
    case 'all':
      return [copy.emptyFiles, copy.emptyFilesHint]
    case 'folders':
      return [copy.emptyFolders, copy.emptyFoldersHint]
    case 'favorites':
      return [copy.emptyFavorites, copy.emptyFavoritesHint]
    case 'shared':
      return [copy.emptyShared, copy.emptySharedHint]
  }
}
