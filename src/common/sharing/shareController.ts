import { audioSharing } from './audioSharing'
import { linkSharing } from './linkSharing'
import { personSharing } from './personSharing'
import { createShareSheet, type ShareServices } from './shareSheet'
import type { ShareSheetState } from './shareSheetState'

/** A sheet shows a record's link, or the people with whom it can be shared. */
export type ShareMode = 'link' | 'recipients'

/** All that users can do in a share sheet. Each record needs an opening of its own. */
export function createShareController(state: ShareSheetState, services: ShareServices) {
  const sheet = createShareSheet(state, services)
  const { load: loadLink, copy, shareToPlatform } = linkSharing(sheet, state, services)
  const { open: openPeople, load: loadPeople, ...people } = personSharing(sheet, state, services)
  let isDisposed = false

  async function open(recordId: string, filename = '', mode: ShareMode = 'link') {
    if (isDisposed || !recordId.trim()) return
    if (sheet.open(recordId, filename)) return mode === 'link' ? loadLink() : openPeople()
    services.platform.toast(`components.convert.${mode === 'link' ? 'linkFailed' : 'shareFailed'}`)
  }

  return {
    open,
    close: sheet.close,
    /** Its component is gone. */
    dispose() {
      isDisposed = true
      sheet.close()
    },
    /** Loads what could not be loaded. */
    async retry() {
      if (state.linkError) await loadLink()
      if (state.recentError) await loadPeople()
    },
    copy,
    shareToPlatform,
    ...people,
    ...audioSharing(sheet, state, services),
    /** "" when the sheet can't act any more. */
    friendRecordId: () => sheet.begin()?.recordId ?? '',
  }
}
