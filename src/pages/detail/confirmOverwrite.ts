import { translate } from '@/common/i18n'
import { showDialog } from '@/platform/surfaces/dialog'

const shownLength = 200

/** Somebody else changed a text meanwhile: whether the user's own takes its place. */
export async function confirmOverwrite(theirs: string): Promise<boolean> {
  const content = theirs.length > shownLength ? `${theirs.slice(0, shownLength)}…` : theirs
  const { closed } = showDialog({
    title: translate('detail.overwrite.title'),
    content,
    cancelText: translate('detail.overwrite.keep'),
    confirmText: translate('detail.overwrite.replace'),
  })
  return (await closed) === 'confirm'
}
