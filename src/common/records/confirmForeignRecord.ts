import { showDialog } from '@/platform/surfaces/dialog'
import { translate } from '../i18n'

/** Phones are lent: whether the user means a recording that waits here for somebody else. */
export async function confirmForeignRecord(action: 'delete' | 'submit'): Promise<boolean> {
  const isDeletion = action === 'delete'
  const { closed } = showDialog({
    title: translate('components.recordItem.foreignTitle'),
    content: translate(
      isDeletion ? 'components.recordItem.foreignDelete' : 'components.recordItem.foreignSubmit',
    ),
    cancelText: translate('app.cancelText'),
    confirmText: translate(isDeletion ? 'menu.delete' : 'components.recordItem.syncCloud'),
    confirmColor: isDeletion ? '#FF3B30' : undefined,
  })
  return (await closed) === 'confirm'
}
