import { showAppWith } from '../appLife'
import { showDialog } from '../surfaces/dialog'
import { systemText } from '../systemTexts'
import { openLink } from './startNotes'

/** Asks about a link that was opened in the tab where the app runs. */
export async function offerLink(link: string) {
  const { title, text, yes, no } = openLink
  const { closed } = showDialog({
    title: systemText(title),
    content: systemText(text),
    confirmText: yes && systemText(yes),
    cancelText: no && systemText(no),
  })
  if ((await closed) === 'confirm') showAppWith(link)
}
