/*
 * Connects the store of comments to the detail page. The comments are loaded when their tab or
 * sheet is first seen for a record, caught up with when seen again, and given up when the identity
 * changes. One key made of identity and record decides both whether the loaded comments still fit
 * and whether the moment a comment asked for still counts. A seek from a comment goes through the
 * transcript's tab to the player.
 */
import { computed, nextTick, ref, shallowRef, watch, type Ref } from 'vue'
import { currentLocale, translate } from '@/common/i18n'
import { selectDetailCommentsCopy } from '@/common/i18n/detailCommentsTexts'
import { showAppWait } from '@/common/toast'
import { onPageUnload } from '@/platform/pages/pageLife'
import type { DetailHost } from '@/store/detail/detailHost'
import { createMarksStore } from '@/store/detail/marksStore'
import { userInfo } from '@/store/userInfo'
import { effectiveAuthToken, teamSession } from '@/store/workspaceSession'
import type UniMarksDetail from './components/uni-marks-detail.vue'
import type { DetailPlayback } from './useDetailPlayback'
import type { DetailRecord } from './useDetailRecord'
import type { DetailSpace } from './useDetailSpace'
import type { DetailTabs } from './useDetailTabs'
import type { DetailTranscript } from './useDetailTranscript'

type Done = (isSaved: boolean) => void

/** The comments of the record, in their tab and in the sheet over the player. */
export function useDetailComments(
  { recordId, isShared, isVisible, isOnTop, identity, stillHere }: DetailSpace,
  { store, state, reload }: DetailRecord,
  { tab, switches, isOn, switchTab }: DetailTabs,
  transcript: DetailTranscript,
  playback: DetailPlayback,
  host: DetailHost,
  sheet: Readonly<Ref<InstanceType<typeof UniMarksDetail> | null>>,
) {
  const marks = createMarksStore({
    ...host,
    userId: () => userInfo.user_id,
    teamToken: () => (teamSession.teamId ? effectiveAuthToken() : ''),
    // In whole milliseconds, so 12.3456 seconds become 12345. Null tells that nothing is being
    // heard in the transcript, and so there is no moment to attach a comment to.
    playbackTime: () =>
      isOn('transcript') && playback.playing.value
        ? Math.trunc(playback.currentTime.value * 1000)
        : null,
    playbackRequiredText: () => translate('mask.pleasePlay'),
  })
  const isMarksOpen = ref(false)
  const detailId = computed(() => state.detail?.id ?? '')
  // Until the detail has come, the id the page was opened with stands in for it.
  const contextKey = computed(() => `${identity()}:${detailId.value || recordId}`)

  /** Whose comments were loaded last. */
  let entered = ''

  watch([tab, isMarksOpen, detailId, () => state.status, isVisible], () => {
    if (!isVisible.value || (tab.value !== 'comments' && !isMarksOpen.value)) return
    // There is no id to load by yet, so the comments show the record's own status. That status is
    // watched too, so they follow it until the detail arrives.
    if (!detailId.value) {
      marks.state.status = state.status
      return
    }
    if (entered === contextKey.value) return void marks.catchUp()
    // Noted before the answer comes, so that another change while it loads catches up instead of
    // entering a second time.
    entered = contextKey.value
    void marks.enter(isShared ? recordId : detailId.value, isShared)
  })
  // Runs within the change itself. Emptying `entered` makes the next look at the comments load
  // them anew, even if the user returns to the same identity and the key is the same again.
  watch(
    identity,
    () => {
      sheet.value?.close()
      entered = ''
      marks.invalidate()
    },
    { flush: 'sync' },
  )
  watch(isOnTop, () => sheet.value?.close())
  onPageUnload(marks.invalidate)

  /** Where a comment has sent the player. */
  const heard = shallowRef<{ context: string; ms: number }>()
  // The moment is kept while the sound is paused and counts again when it plays on. After a change
  // of identity or record the keys differ, and it is null.
  const playingTime = computed(() => {
    const isHeard = heard.value?.context === contextKey.value && playback.playing.value
    return isHeard ? (heard.value?.ms ?? null) : null
  })

  /** `module` is the part of the record that the assistant has changed. */
  function changedByAssistant(module: string) {
    if (module === 'transcript') transcript.store.refreshAfterAgentWrite(transcript.target())
    else if (module === 'comments') void marks.refreshAfterAgentWrite()
    else void store.refreshAfterAgentWrite(module)
  }

  /** The player belongs to the transcript, so that is where it plays. */
  async function seekFromComment(ms: number) {
    // Zero is a valid moment, the very start; negative numbers and NaN are dropped.
    if (!isVisible.value || !state.detail || !Number.isFinite(ms) || ms < 0) return
    const isHere = stillHere()
    switchTab('transcript')
    // Takes a number of its own after the switch. If the count moves on during the wait below, the
    // user has gone elsewhere and the seek is dropped.
    const change = ++switches.value
    // Lets the transcript's tab be rendered before the player and the list are told to move.
    await nextTick()
    if (!isHere() || change !== switches.value || !isOn('transcript')) return
    if (state.detail?.audioUrl) {
      heard.value = { context: contextKey.value, ms }
      playback.seek(ms / 1000)
    } else host.notify(selectDetailCommentsCopy(currentLocale()).audioUnavailable)
  }

  /** Until the comments are loaded, the transcript knows those on a moment. */
  const commentCount = computed(() => {
    const { status, items } = marks.state
    // Comments that are already here are counted even while the status says something else, so the
    // number doesn't jump back during a reload.
    if (status !== 'ready' && !items.length) return transcript.state.marks.length
    // A comment counts with its replies: two comments, one with three replies, make 1 + 3 + 1 = 5.
    return items.reduce((count, { replies }) => count + 1 + replies.length, 0)
  })

  return {
    marks,
    commentCount,
    openMarksSheet: () => sheet.value?.open(),
    isMarksOpen,
    contextKey,
    playingTime,
    seekFromComment,
    changedByAssistant,
    // Without a detail the comments can't be loaded on their own, so the whole record is tried
    // again.
    refreshComments(more = false) {
      if (state.detail) void marks.refresh(more)
      else reload()
    },
    createComment: async (text: string, parentId: string | null, done: Done) =>
      done(await marks.create(text, parentId)),
    createTimedMark: async (text: string, done: Done) => done(await marks.createTimed(text)),
    editComment: async (id: string, text: string, done: Done) => done(await marks.edit(id, text)),
    removeComment: async (id: string, done: Done) => done(await showAppWait(marks.remove(id))),
  }
}
