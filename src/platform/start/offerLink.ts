import { showAppWith } from '../appLife'
import { showDialog, type OpenDialog } from '../surfaces/dialog'
import { systemText } from '../systemTexts'
import { openLink } from './startNotes'

let latest: OpenDialog | undefined

/** Asks about a link that was opened in the tab where the app runs. A later link takes its place. */
export async function offerLink(link: string) {
  latest?.close()
  const { title, text, yes, no } = openLink
  latest = showDialog({
    title: systemText(title),
    content: systemText(text),
    confirmText: yes && systemText(yes),
    cancelText: no && systemText(no),
  })
  if ((await latest.closed) === 'confirm') showAppWith(link)
}
