import { watch } from 'vue'
import { spaceIdentity } from '@/store/spaceIdentity'
import { accountRevision } from '@/store/userInfo'

/** Runs `reload` when people or teams may have other names than what is shown, in the same space. */
export function useAccountChanges(reload: () => void) {
  watch([accountRevision, spaceIdentity], ([, space], [, before]) => {
    if (space === before) reload()
  })
}
