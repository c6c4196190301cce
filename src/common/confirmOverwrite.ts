import { showDialog } from '@/platform/surfaces/dialog'
import { translate } from './i18n'

/** Somebody else changed a text meanwhile: whether the user's own takes its place. */
export async function confirmOverwrite(theirs: string): Promise<boolean> {
  const { closed } = showDialog({
    title: translate('detail.overwrite.title'),
    content: theirs.trim() || translate('detail.overwrite.empty'),
    cancelText: translate('detail.overwrite.keep'),
    confirmText: translate('detail.overwrite.replace'),
  })
  return (await closed) === 'confirm'
}
