/*
 * Handles the menu of a received share: `choose` notes which one is meant, and `manage` and
 * `remove` then act on it, so it has to be called before them. After a removal, the lists and the
 * count of unread shares are brought up to date.
 */
import type { Ref } from 'vue'
import { translate } from '@/common/i18n'
import { createReceivedShareRemover } from '@/common/sharing/receivedShareRemover'
import { showAppToast } from '@/common/toast'
import { pageUrl } from '@/platform/pages/address'
import { isConnected } from '@/platform/plugins/ts-networkInfo'
import { userInfo } from '@/store/userInfo'
import type { WorkspaceIdentity } from '../homeState'
import type { useHomeFeed } from '../useHomeFeed'

interface Home {
  feed: ReturnType<typeof useHomeFeed>
  identity: Ref<WorkspaceIdentity>
  navigateOnce: (url: string) => Promise<void>
}

/** What the user does with a record that somebody has shared with them. */
export function createReceivedShares({ feed, identity, navigateOnce }: Home) {
  /** Of the share whose menu was opened last. */
  let shareId = ''

  const remover = createReceivedShareRemover({
    // A function rather than a value, so the remover can ask for the space as it is at that
    // moment.
    identity: () => identity.value.key,
    loggedIn: () => userInfo.isLogin && userInfo.user_id !== '',
    online: isConnected,
    notify: (title) => showAppToast({ title }),
    changed(ids) {
      // The entries go at once; the loads that follow are not waited for.
      feed.loader.removeShared(ids)
      void feed.loader.load('shared', true)
      void feed.unreadShares.refresh()
      showAppToast({ title: translate('components.convert.removeSuccess') })
    },
  })

  return {
    choose: (id: string) => void (shareId = id),
    manage() {
      const query = { share_public_id: shareId, space_type: identity.value.type }
      void navigateOnce(pageUrl('/pages/share/index', query))
    },
    remove: () => remover.remove([shareId]),
    invalidate: remover.invalidate,
  }
}
