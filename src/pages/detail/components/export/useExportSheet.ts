/*
 * Keeps what the user picks in the export sheet and turns it into an order for a file, an e-mail
 * or another app. `open` resets the state and then loads the translations in the background. Files
 * and e-mails go through `task`, and while that is busy the choices are frozen. An app is handed
 * its content only after this sheet has left the screen: `chooseApp` prepares the step and
 * `sheetLeft` takes it.
 */
import { computed, reactive } from 'vue'
import type { ConnectedApp } from '@/common/export/connectedApps'
import {
  buildExportContent,
  exportFormats,
  exportOptions,
  freshSelection,
  optionOfCard,
  type ExportFormat,
  type ExportSelection,
  type ExportTab,
} from '@/common/export/exportContent'
import type { DetailCard } from '@/common/detail/recordDetail'
import { fetchTranslationLanguages, fetchTranslationTasks } from '@/common/detail/transcriptApi'
import type { ExportCopy } from '@/common/i18n/exportSheetTexts'
import { latestRun } from '@/common/latestRun'
import { isConnected } from '@/platform/plugins/ts-networkInfo'
import { readLanguages, readTasks } from '@/store/detail/transcriptTranslation'
import { dropSavedText, resumeDraft, type Draft } from '@/store/drafts'
import { spaceIdentity } from '@/store/spaceIdentity'
import { useExportTask } from './useExportTask'

/** The record that leaves the app, and who takes it out. */
export interface ExportedRecord {
  /**
   * When it is empty, nothing can leave, and `mayLeave` reports a failure.
   */
  audioId: string
  title: string
  cards: readonly DetailCard[]
  /**
   * Offered as the address as long as no other is kept for this record.
   */
  defaultEmail: string
  loggedIn: boolean
}

interface ExportSheetState {
  visible: boolean
  /** A file goes to the phone or by e-mail; a document goes to an app. */
  mode: 'file' | 'apps'
  selection: ExportSelection
  format: ExportFormat
  email: string
  /** Into which the whole transcript is translated. */
  translations: { code: string; label: string }[]
  /** The meeting template from which the sheet was opened. */
  templateId: string
}

/**
 * Made anew each time, so no opening shares its selection or lists with an earlier one.
 */
const freshSheet = (): ExportSheetState => ({
  visible: false,
  mode: 'file',
  selection: freshSelection(),
  format: 'word',
  email: '',
  translations: [],
  templateId: '',
})

export const isEmailAddress = (text: string) => /^[^\s@]+@[^\s@]+\.[^\s@]+$/.test(text.trim())

/** What the user chooses in the export sheet, and what it does. */
export function useExportSheet(
  record: ExportedRecord,
  copy: () => ExportCopy,
  notify: (text: string) => void,
  openApp: (provider: ConnectedApp, recordId: string, content: string) => void,
) {
  const state = reactive(freshSheet())
  const task = useExportTask(copy, notify)
  // Shared by loading the translations and by the handover to an app; whichever starts later ends
  // the other.
  const openings = latestRun(spaceIdentity)
  /** The sheet of an app opens once this one has left. */
  let next: (() => void) | undefined
  let address: Draft<'text'> | undefined

  const options = computed(() => exportOptions(record.cards, state.templateId, copy()))
  const formats = computed(() => exportFormats(state.selection.tab))

  /** `kind` is that of the card, or of the tab, from which it is opened. */
  function open(mode: ExportSheetState['mode'], kind: string, cardId = '') {
    // Ends what the last opening left behind, a running task or a waiting handover, before the
    // state is replaced.
    close()
    const templateId = kind === '36' ? cardId : ''
    Object.assign(state, freshSheet(), { mode, templateId })
    if (mode === 'file') {
      address = resumeDraft(addressFor(record.audioId), { text: record.defaultEmail.trim() })
      state.email = address.texts.text
    }
    // A card is preselected only if it is among the options; otherwise the fresh selection stands.
    const key = optionOfCard(kind, cardId)
    if (kind === 'transcript' || kind === 'transliterate') state.selection.tab = 'transcript'
    else if (options.value.some((option) => option.key === key))
      state.selection.selectedKeys = [key]
    state.visible = true
    void loadTranslations()
  }

  function close() {
    openings.cancel()
    next = undefined
    state.visible = false
    task.cancel()
  }

  async function loadTranslations() {
    // Started even when nothing will be loaded, so an answer for an earlier opening can't fill
    // this list.
    const isCurrent = openings.start()
    if (!record.loggedIn || !record.audioId || !isConnected()) return
    const [tasks, languages] = await Promise.all([
      fetchTranslationTasks(record.audioId),
      fetchTranslationLanguages('flash'),
    ])
    if (!isCurrent()) return
    const finished = (readTasks(tasks.data) ?? [])
      .filter(({ status }) => status === 'success')
      .map(({ language }) => language)
    // Keeps languages that have a label and a finished translation: with "en" done and "fr" still
    // running, only "en" is offered. The first one left is then selected.
    state.translations = readLanguages(languages.data).filter(
      ({ code, label }) => label && finished.includes(code),
    )
    state.selection.translationLanguage = state.translations[0]?.code ?? ''
  }

  /** While something leaves the app, it stays as it was chosen. */
  function choose(change: Partial<ExportSelection>) {
    if (!task.isBusy.value) Object.assign(state.selection, change)
  }

  function switchTab(tab: ExportTab) {
    if (task.isBusy.value) return
    choose({ tab, selectedKeys: ['summary'] })
    // The formats depend on the tab, so the format chosen on the other one isn't carried over.
    state.format = 'word'
  }

  function toggleContent(key: string) {
    const { selectedKeys } = state.selection
    // A new key goes to the end: "summary" and then "a" gives both in that order, and toggling
    // "summary" again leaves "a".
    const others = selectedKeys.filter((other) => other !== key)
    choose({ selectedKeys: selectedKeys.includes(key) ? others : [...others, key] })
  }

  /** Whether the record can leave now. If not, the user is told. */
  function mayLeave(): boolean {
    const { login, offline, failed } = copy()
    // A second tap during a running task ends here without a toast.
    if (task.isBusy.value) return false
    // The first obstacle wins, so somebody signed out and offline is asked to sign in and gets a
    // single toast.
    const obstacle =
      (!record.loggedIn && login) || (!isConnected() && offline) || (!record.audioId && failed)
    if (obstacle) notify(obstacle)
    return !obstacle
  }

  /** "" when there is nothing to send, which the user is told. */
  function contentFor(purpose: 'file' | 'thirdparty'): string {
    const { selection } = state
    // Cards may have changed since the choice was made, so keys that are no longer offered are
    // left out.
    const isOffered = (key: string) => options.value.some((option) => option.key === key)
    const selectedKeys = selection.selectedKeys.filter(isOffered)
    const content = buildExportContent({ ...selection, selectedKeys }, purpose)
    const { selectLanguage, selectContent } = copy()
    if (!content) notify(selection.tab === 'transcript' ? selectLanguage : selectContent)
    return content
  }

  function orderFile() {
    // The order matters: a hidden sheet stays silent, and the content is only looked at once the
    // record may leave, so there is one toast at most.
    const content = state.visible && mayLeave() && contentFor('file')
    return content && { audio_public_id: record.audioId, content, format: state.format }
  }

  async function download() {
    const order = orderFile()
    if (order && (await task.download(order, record.title))) close()
  }

  function writeEmail(text: string) {
    if (task.isBusy.value) return
    state.email = text
    // Kept with each change, so the address survives closing the sheet without being sent.
    address?.keep({ text })
  }

  async function sendEmail() {
    const order = orderFile()
    if (!order) return
    const { email } = state
    if (!isEmailAddress(email)) return notify(copy().invalidEmail)
    // The text is passed as it was typed, since that is how the draft was saved; the service gets
    // it trimmed. The record is taken from the order, as the sheet may show another one by then.
    const sent = () => dropSavedText(addressFor(order.audio_public_id), email)
    if (await task.sendEmail(order, email.trim(), sent)) close()
  }

  function chooseApp(provider: ConnectedApp) {
    const content = state.visible && mayLeave() && contentFor('thirdparty')
    if (!content) return
    const { audioId } = record
    const isCurrent = openings.start()
    // Record and content are fixed now; if the sheet is closed or opened again before it has left,
    // the run is over and no app opens.
    next = () => isCurrent() && openApp(provider, audioId, content)
    // Not `close`, which would throw away the step just prepared.
    state.visible = false
  }

  function sheetLeft() {
    next?.()
    // Cleared, so the sheet's next leaving doesn't open the app again.
    next = undefined
  }

  return {
    state,
    isBusy: task.isBusy,
    options,
    formats,
    open,
    close,
    choose,
    switchTab,
    toggleContent,
    download,
    writeEmail,
    sendEmail,
    chooseApp,
    sheetLeft,
    mayLeave,
  }
}

export type ExportSheet = ReturnType<typeof useExportSheet>

/**
 * Reading and dropping the draft must use the same key, or a sent address would come back at the
 * next opening.
 */
const addressFor = (recordId: string) => ['export address', recordId]
