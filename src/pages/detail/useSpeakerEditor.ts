/*
 * Runs the editor in which a speaker gets a name, between the transcript, a store of candidates
 * and a stored draft. Opening prepares the edit, fills the store and then lays a restored draft
 * over it; typing keeps the draft up to date. The draft is dropped after a successful save or a
 * cancel, and otherwise outlives the editor. Losing the tab, another record, another identity or
 * the closing of the page closes the store.
 */
import { computed, watch } from 'vue'
import { currentLocale, translate } from '@/common/i18n'
import { selectSpeakerEditorTexts } from '@/common/i18n/speakerEditorTexts'
import type { TranscriptSentence } from '@/common/types/transcripts'
import { onPageUnload } from '@/platform/pages/pageLife'
import { showDialog } from '@/platform/surfaces/dialog'
import type { DetailHost } from '@/store/detail/detailHost'
import { createSpeakerCandidateStore } from '@/store/detail/speakerCandidates'
import { resumeDraft, type Draft } from '@/store/drafts'
import { fillIn } from '@/texts'
import type { DetailSpace } from './useDetailSpace'
import type { DetailTabs } from './useDetailTabs'
import type { DetailTranscript } from './useDetailTranscript'

/** Lets the user say who speaks. */
export function useSpeakerEditor(
  { identity, stillHere, copy: common, theme }: DetailSpace,
  { isKept }: DetailTabs,
  transcript: DetailTranscript,
  host: DetailHost,
) {
  const copy = computed(() => selectSpeakerEditorTexts(currentLocale()))
  const store = createSpeakerCandidateStore({
    ...host,
    failedText: () => transcript.copy.value.operationFailed,
  })
  const { state } = store
  // Belongs to the speaker opened last; each `open` that gets an edit replaces it.
  let draft: Draft<'name'> | undefined

  function open(sentence: TranscriptSentence) {
    if (!transcript.canEdit.value) return
    const target = transcript.target()
    const { speakerid } = sentence
    const edit = transcript.store.prepareSpeakerEdit(target, speakerid, sentence)
    // Speaker ids count from 0 but are shown from 1: an unnamed speaker with id 1 appears as
    // number 2.
    const name = edit?.name || `${translate('detail.transliteration.speaker')}${speakerid + 1}`
    if (!edit) return
    void store.open(target.id, edit, name)
    draft = resumeDraft(['speaker', target.id, String(speakerid)], { name })
    // Must follow `store.open`, which is given the current name; the restored text then takes its
    // place.
    if (draft.isRestored) store.setName(draft.texts.name)
  }

  function type(text: string) {
    store.setName(text)
    // Keeps the name as the store holds it, not the raw input, so the draft matches what would be
    // saved.
    draft?.keep({ name: state.name })
  }

  function cancel() {
    // While a save is under way its outcome is open, so closing then leaves the draft in place.
    if (!state.busy) draft?.drop()
    store.close()
  }

  /** What stands there for a speaker without a name is none to save. */
  function save() {
    // Surrounding spaces are no change: "Ann " against "Ann" goes to `cancel`. A chosen profile is
    // submitted even if the name is the same.
    const { name, originalName, selectedKey } = state
    if (selectedKey || name.trim() !== originalName) draft?.whenSure(() => void submit())
    else cancel()
  }

  async function submit() {
    // Held on to before the wait, because another speaker may be opened meanwhile and `draft`
    // would then be that one's.
    const saving = draft
    if (await store.submit()) saving?.drop()
  }

  /** One profile, or without a key all that were used lately. */
  async function askToRemove(key?: string) {
    // Without candidates there is nothing to remove and no dialog appears. The removal is prepared
    // first, so the number or name the user confirms comes from the same object that runs.
    const removal = store.prepareRemoval(key)
    const [first] = removal?.candidates ?? []
    if (!removal || !first) return
    const { removeTitle, removeConfirm, clearTitle, clearConfirm } = copy.value
    const isHere = stillHere()
    const { closed } = showDialog({
      title: key === undefined ? clearTitle : removeTitle,
      content:
        key === undefined
          ? fillIn(clearConfirm, { count: removal.candidates.length })
          : fillIn(removeConfirm, { name: first.name }),
      cancelText: common.value.cancel,
      confirmText: common.value.remove,
      confirmColor: theme.value.destructiveAction,
    })
    if ((await closed) === 'confirm' && isHere()) await removal.run()
  }

  // The watched value is false or the record's id, so both leaving the tab and a different record
  // close the editor.
  watch(
    () => isKept('transcript') && transcript.target().id,
    () => store.close(),
  )
  watch(identity, store.close, { flush: 'sync' })
  onPageUnload(store.close)

  return { state, store, copy, open, type, save, cancel, askToRemove }
}
