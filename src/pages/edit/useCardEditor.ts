/*
 * Holds the state of a page that edits one card's text, from opening to leaving. The card comes
 * from a session in the store when the page's address has a key, and otherwise from the address
 * itself or the storage. Before a save, on each showing and whenever the user or space changes,
 * the card is checked against its owner, and the page is left if it no longer fits. `keep` puts a
 * draft into the session, while `save` and `close` both end by leaving the page.
 */
import { shallowRef, watch } from 'vue'
import { confirmOverwrite } from '@/common/confirmOverwrite'
import { translate } from '@/common/i18n'
import { jsonString, parseJson } from '@/common/json'
import { leavePage } from '@/common/leavePage'
import { showAppToast } from '@/common/toast'
import { trackClick, trackPageView } from '@/common/tracking/tracking'
import { onPageLoad, onPageShow, onPageUnload, pageQuery } from '@/platform/pages/pageLife'
import { readStorage, removeStorage } from '@/platform/storage'
import {
  getCardEditorSession,
  releaseCardEditorSession,
  saveCardFromEditor,
  type EditedCard,
} from '@/store/detail/cardEditorSession'
import { spaceIdentity } from '@/store/spaceIdentity'

/** The card that an editor page was opened with. It closes when the user or the space changes. */
export function useCardEditor(usualKind = '') {
  const query = pageQuery()
  const { editor_key: key = '' } = query
  const owner = spaceIdentity()
  const session = getCardEditorSession(key)
  // A key whose session is gone gives null, not a card made from the address, so `save` then does
  // nothing.
  const card = session ?? (key ? null : cardFrom(query, usualKind))
  const hasDraft = session !== null && session.draft !== null
  // `??` lets an empty draft win over the card's content: a user who had cleared the text finds it
  // cleared.
  const begunWith = session?.draft ?? card?.content ?? ''
  const isSaving = shallowRef(false)
  let isOpen = true

  // The session is compared as an object, so another session under the same key makes this page
  // invalid too.
  const isValid = () =>
    isOpen &&
    card !== null &&
    owner === spaceIdentity() &&
    (!key || getCardEditorSession(key) === session)

  function leaveIfInvalid() {
    if (isOpen && !isValid()) void leavePage()
  }

  onPageLoad(() => {
    if (card) trackPageView('卡片编辑页面', { page_model: 10000013 })
    if (hasDraft) showAppToast({ title: translate('editPage.restored') })
  })
  onPageShow(leaveIfInvalid)
  watch(spaceIdentity, leaveIfInvalid)
  onPageUnload(() => {
    // With this set first, a save that ends after the page has gone neither shows a toast nor
    // leaves a second page.
    isOpen = false
    releaseCardEditorSession(key)
  })

  /** If it fails, the user has been told why, and keeps the text. */
  async function save(text: string, [event, page_model]: readonly [string, number]) {
    if (isSaving.value || !card) return
    if (!isValid()) return leaveIfInvalid()
    isSaving.value = true
    const isSaved = await (session
      ? session.save(text)
      : saveCardFromEditor(card, text, confirmOverwrite))
    isSaving.value = false
    // The user or space may have changed during the wait, so the check is repeated before anything
    // is tracked or shown.
    if (!isValid()) return leaveIfInvalid()
    if (!isSaved) return
    trackClick(event, { page_model })
    showAppToast({ title: translate('store.detail.updateSuccess') })
    await leavePage()
  }

  /** What is being saved may still fail: only then is it left for the next time. */
  function close() {
    if (!isSaving.value) session?.keep(null)
    void leavePage()
  }

  const keep = (text: string) => session?.keep(text)

  return { card, begunWith, isSaving, keep, save, close }
}

/** A long text comes through the storage, and only once. */
function cardFrom(query: Record<string, string>, usualKind: string): EditedCard {
  const { id = '', record_id: audioId = '', kind = usualKind, content_key: place } = query
  if (!place) return { id, audioId, kind, content: query.value ?? '' }
  const kept = readStorage(place)
  const content = typeof kept === 'string' ? (jsonString(parseJson(kept), 'content') ?? '') : ''
  removeStorage(place)
  return { id, audioId, kind, content }
}
