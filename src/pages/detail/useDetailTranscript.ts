/*
 * Ties the transcript store to the life of the detail page: it loads or resumes while the
 * transcript tab is in front and suspends otherwise. One watcher on tab, visibility, record id and
 * transcript status drives this, and it also notices when a transcript has just been finished.
 * Around the store stand the chapter list, which follows the player, and an anchor for citations.
 * A change of identity or the closing of the page invalidates the store.
 */
import { computed, ref, shallowRef, watch, type Ref } from 'vue'
import { parseCitationAnchor, type CitationAnchor } from '@/common/agent/citationAnchors'
import { confirmOverwrite } from '@/common/confirmOverwrite'
import { currentLocale, translate } from '@/common/i18n'
import { selectTranscriptChaptersTexts } from '@/common/i18n/transcriptChaptersTexts'
import { showAppWait } from '@/common/toast'
import { trackClick } from '@/common/tracking/tracking'
import { whenReachable } from '@/common/whenReachable'
import { onPageBackPress, onPageHide, onPageUnload, pageQuery } from '@/platform/pages/pageLife'
import { showDialog } from '@/platform/surfaces/dialog'
import { isMissing } from '@/store/detail/answers'
import type { DetailHost } from '@/store/detail/detailHost'
import { transcriptResources } from '@/store/detail/transcriptState'
import { createTranscriptStore, type TranscriptTarget } from '@/store/detail/transcriptStore'
import { fillIn } from '@/texts'
import type { DetailPlayback } from './useDetailPlayback'
import type { DetailRecord } from './useDetailRecord'
import type { DetailSpace } from './useDetailSpace'
import type { DetailTabs } from './useDetailTabs'

/** The transcript of the record: read while its tab is in front. */
export function useDetailTranscript(
  { recordId, isShared, isVisible, identity, stillHere }: DetailSpace,
  { store: detailStore, state, isDue }: DetailRecord,
  { tab, isOn, switchTab }: DetailTabs,
  { currentTime, sourceMatches }: DetailPlayback,
  host: DetailHost,
  view: Readonly<Ref<{ jumpToChapter: (ms: number) => void } | null>>,
) {
  const copy = computed(() => selectTranscriptChaptersTexts(currentLocale()))
  const store = createTranscriptStore({
    ...host,
    changed: () => void detailStore.refresh(),
    speakerChanged: detailStore.syncSpeakerNames,
    confirmOverwrite,
  })

  const detailId = computed(() => state.detail?.id ?? '')
  // A function and not a value, so each call reads the record as it is now. A shared record is
  // addressed by the id from the page's query, the others by the id of the loaded detail, which is
  // "" until there is one.
  const target = (): TranscriptTarget => ({
    id: isShared ? recordId : detailId.value,
    share: isShared,
    language: state.detail?.translationLanguage,
  })
  const transcriptStatus = computed(() => state.detail?.transcriptStatus ?? '')
  // One failure is enough to forbid editing: either the task as a whole or the transcript may have
  // failed.
  const canEdit = computed(
    () =>
      !isShared &&
      detailId.value !== '' &&
      ![state.detail?.taskStatus, transcriptStatus.value].includes('failed'),
  )
  const isInFront = () => isOn('transcript') && detailId.value !== ''

  /** How far the record was when its transcript was last asked for, or has been since. */
  let readAt = ''

  // Example: the status goes from "processing" to "success" while the tab is in front. `readAt`
  // holds "processing", so `hasCome` is true and a store that has already been used is refreshed
  // before it resumes. On a first visit the store is idle, and resuming alone is enough.
  watch([tab, isVisible, detailId, transcriptStatus], async () => {
    // It may become another one while the user is elsewhere.
    if (transcriptStatus.value !== 'success') readAt = transcriptStatus.value
    if (!isInFront()) {
      store.suspend()
      return
    }
    const hasCome = transcriptStatus.value === 'success' && readAt !== 'success'
    // Noted before the waits below, so that a second run of this watcher does not take the same
    // success for a new one.
    readAt = transcriptStatus.value
    if (hasCome && store.state.status !== 'idle') store.refreshAfterAgentWrite(target())
    await store.resume(target())
    // The tab may have been left while the store resumed, so this asks again before loading more.
    if (isInFront()) await store.loadTranslationLanguages()
  })

  async function reload() {
    if (!isInFront()) return
    await store.load(target())
    await store.loadTranslationLanguages()
  }

  async function retryResources() {
    // Does nothing while resources are still loading, so repeated taps do not start the same
    // requests side by side.
    if (isInFront() && !store.state.loadingResources) await store.retryResources(target())
  }

  // When what the transcript needs is missing, it is loaded afresh; otherwise the store just
  // resumes, and only if the tab is in front.
  whenReachable(() => {
    if (isMissing(store.state.status)) void reload()
    else if (isInFront()) void store.resume(target())
  })

  /** What could not be loaded beside the sentences, in one line. */
  const missingText = computed(() => {
    const { resources, resourcesFailed } = copy.value
    const missing = transcriptResources.filter((one) => store.state.resourceErrors[one])
    const names = missing.map((one) => resources[one])
    const separator = currentLocale() === 'en-US' ? ', ' : '、'
    return names.length ? fillIn(resourcesFailed, { names: names.join(separator) }) : ''
  })

  /** Telling the speakers apart begins the translations anew. */
  async function submitSpeakerTask() {
    const plan = store.prepareSpeaker(target())
    if (plan.kind === 'confirm') {
      // Taken before the dialog opens: a confirmation given after the identity changed or the page
      // was hidden starts nothing.
      const isHere = stillHere()
      const { closed } = showDialog({
        content: translate('detail.translation.speakerDistinguishResetTranslation'),
        cancelText: translate('app.cancelText'),
        confirmText: translate('app.confirmText'),
      })
      if ((await closed) !== 'confirm' || !isHere()) return
    }
    if (plan.kind !== 'blocked') await showAppWait(plan.submit())
  }

  // Chapters. The one that is heard is the one that is marked.

  const areChaptersOpen = ref(false)
  const selectedStart = ref<number | null>(null)

  // Chapter starts are in milliseconds, the player's time in seconds. With chapters at 0, 60000
  // and 120000, a time of 75.5 gives 75500 and marks the one at 60000. This relies on chapters
  // being sorted by start. Before the first start the mark stays as it was.
  watch(currentTime, (time) => {
    if (!sourceMatches.value) return
    const heard = state.detail?.chapters.findLast(({ startMs }) => startMs <= time * 1000)
    if (heard) selectedStart.value = heard.startMs
  })

  function selectChapter(startMs: number) {
    if (!isInFront()) return
    selectedStart.value = startMs
    areChaptersOpen.value = false
    view.value?.jumpToChapter(startMs)
    trackClick('章节点击跳转', { page_model: 118 })
  }

  // Tells whether the list was open, which the back press handler passes on: true when this press
  // has closed something.
  function closeChapters(): boolean {
    const wasOpen = areChaptersOpen.value
    areChaptersOpen.value = false
    return wasOpen
  }
  onPageBackPress(closeChapters)

  // A citation leads to a place in the transcript.

  const { module, t, sentence, channel } = pageQuery()
  const isCited = module === 'transcript' && !isShared
  const anchor = shallowRef(isCited ? parseCitationAnchor(t, sentence, channel) : null)
  // Done before the watcher below is set up, so this first switch cannot trigger it and the anchor
  // from the address survives.
  if (isCited) switchTab('transcript')
  watch([tab, identity], ([now, owner], [, ownerBefore]) => {
    const isDropped = owner !== ownerBefore && !isDue.value
    if (now !== 'transcript' || isDropped) anchor.value = null
  })

  /** The assistant has led the user there. */
  function locate(place: CitationAnchor) {
    switchTab('transcript')
    // A copy, so that a second citation of the same place still counts as a change of the shallow
    // ref.
    anchor.value = { ...place }
  }

  onPageHide(closeChapters)
  onPageUnload(store.invalidate)
  // Synchronous, so no code that runs after the change of identity meets chapters or sentences of
  // the previous one.
  watch(
    identity,
    () => {
      closeChapters()
      selectedStart.value = null
      store.invalidate()
    },
    { flush: 'sync' },
  )

  return {
    store,
    state: store.state,
    copy,
    target,
    canEdit,
    anchor,
    locate,
    reload,
    retryResources,
    missingText,
    submitSpeakerTask,
    areChaptersOpen,
    selectedStart,
    selectChapter,
  }
}

export type DetailTranscript = ReturnType<typeof useDetailTranscript>
