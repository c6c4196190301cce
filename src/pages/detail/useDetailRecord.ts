/*
 * Keeps the record of a detail page in step with the page's life, the login and the user's space.
 * Opening the page or coming back to a space only marks the record as due; it is entered once the
 * page is visible and, unless it is shared, the workspace is ready. A change of identity
 * invalidates the store at once and decides whether the record is due again or the page must say
 * why it is empty. Showing the page resumes and refreshes, hiding it pauses. The actions for the
 * page's buttons and menu work on the same store and state.
 */
import { computed, ref, watch } from 'vue'
import { openLogin } from '@/common/account/loginHost'
import { confirmOverwrite } from '@/common/confirmOverwrite'
import { currentLocale, translate } from '@/common/i18n'
import { selectHomeTexts } from '@/common/i18n/homeTexts'
import { leavePage } from '@/common/leavePage'
import { toHomeListItem, type HomeListItem } from '@/common/records/homeListItem'
import { captureWorkspaceContext, workspaceScopeKey } from '@/common/team/workspaceContext'
import { showAppWait } from '@/common/toast'
import { reminderSource } from '@/common/todos/calendarReminders'
import { trackPageView } from '@/common/tracking/tracking'
import { readRecordingItem } from '@/common/types/recording'
import {
  onPageHide,
  onPageLoad,
  onPageShow,
  onPageUnload,
  pageQuery,
} from '@/platform/pages/pageLife'
import { openPage } from '@/platform/pages/pages'
import { showDialog, type OpenDialog } from '@/platform/surfaces/dialog'
import { accessNotice } from '@/store/accessNotice'
import { isMissing } from '@/store/detail/answers'
import type { DetailHost } from '@/store/detail/detailHost'
import { createDetailStore } from '@/store/detail/detailRecordStore'
import { createTodoReminderBridge } from '@/store/detail/todoReminderBridge'
import { userInfo } from '@/store/userInfo'
import { isWorkspaceReady } from '@/store/workspaceSession'
import type { DetailSpace } from './useDetailSpace'

/** What to-dos with a reminder need of the page. */
interface ReminderPorts {
  closeTodoEditor: (id: string) => void
  /** Shows the way to the permission for the calendar. */
  calendarRefused: () => void
}

/** The record of the page: when it is loaded, followed and dropped. */
export function useDetailRecord(space: DetailSpace, host: DetailHost, ports: ReminderPorts) {
  const { recordId, isShared, identity, isOpen, isVisible, stillHere, returnUrl } = space
  const { theme, copy } = space
  // `state` and `source` are declared further down. They may be read inside these functions, but
  // calling one before those lines have run would throw.
  const reminders = createTodoReminderBridge({
    identity,
    active: () => isOpen.value && isVisible.value,
    todos: () => state.todos,
    source: () => source,
    writable: () => !isShared && isVisible.value,
    denied: ports.calendarRefused,
    beforePermission: ports.closeTodoEditor,
  })
  const store = createDetailStore({
    ...host,
    suggestionChangedText: () => copy.value.suggestionChanged,
    syncTodoReminder: reminders.sync,
    confirmOverwrite,
  })
  const { state } = store

  /** Reminders name the record, also when the page has closed since. */
  let source = reminderSource()
  // Runs at once, so a reminder written right after the record arrives already names it. When the
  // detail goes away, the last source stays.
  watch(
    () => state.detail,
    (detail) => (source = detail ? reminderSource(detail.id, detail.title) : source),
    { flush: 'sync' },
  )

  watch([() => state.todos, () => state.detail?.title], reminders.follow)

  // It is loaded once the user's space is known, and again when they come back to that space.

  const isUnread = pageQuery().is_read === '0'
  // Names the user together with the space, and is empty when nobody is logged in. Compared with
  // `enteredBy`, it tells whether the one who entered has come back.
  const account = () => (userInfo.isLogin ? workspaceScopeKey(captureWorkspaceContext()) : '')
  let enteredBy = ''
  /** The record will be loaded for who looks at it now: the page stays where it is. */
  const isDue = ref(false)
  // Lets whoever logs in next load the record, even if the account isn't the one that entered
  // before.
  const isLoginAsked = ref(false)
  const mayEnter = () => isDue.value && isVisible.value && (isShared || isWorkspaceReady())

  // `enter` clears `isDue`, which turns this condition false again, so a later mark can start
  // another round.
  watch(mayEnter, (may) => may && void enter(), { flush: 'post' })

  async function enter() {
    // Cleared before the wait, so that a change of identity during the load can make the record
    // due again without being overwritten.
    isDue.value = false
    isLoginAsked.value = false
    enteredBy = account()
    // Taken before the wait, to tell afterwards whether the page still belongs to the same visit.
    const isHere = stillHere()
    const mayKnow = isShared || userInfo.isLogin
    await store.enter(recordId, isShared, isUnread)
    // That of a team is only for its members.
    if (isShared && isHere() && state.status === 'unauthorized') return requestLogin()
    // Who is shut out of the team is told so, and led elsewhere.
    const hasFailed = () =>
      isHere() &&
      !state.detail &&
      !accessNotice.current?.blocking &&
      ['error', 'forbidden', 'unauthorized'].includes(state.status)
    // Someone who opened a record of their own without a login isn't told of a failure here; the
    // status on the page has to do.
    if (!mayKnow || !hasFailed()) return
    const { closed, close } = showDialog({
      content: translate('detail.queryFailedBackHome'),
      confirmText: translate('app.confirmText'),
      cancelText: '',
    })
    // Asks again with every change: if the record arrives after all, or access is blocked by a
    // notice, the question closes by itself.
    const stop = watch(() => hasFailed(), close)
    // The failure is checked once more, because it may have passed while the dialog stood open.
    if ((await closed) === 'confirm' && hasFailed()) await leavePage()
    stop()
  }

  onPageLoad(() => {
    // Only marks it. The load itself waits until `mayEnter` holds. Without an id there is nothing
    // to wait for, and the page is refused straight away.
    if (recordId) isDue.value = true
    else state.status = 'forbidden'
    trackPageView('详情页面', { page_model: 10000005 })
  })
  onPageShow(() => {
    store.resume()
    // On the first show there is no detail yet and `enter` does the loading; a refresh is for
    // coming back to a record that is already here.
    if (!state.detail) return
    void store.refresh()
    void store.catchUpTodos()
  })
  onPageHide(store.pause)
  onPageUnload(() => {
    store.pause()
    store.invalidate()
  })
  // Must run within the change, so that the store is invalidated before anything else acts for the
  // new identity.
  watch(
    identity,
    () => {
      store.invalidate()
      if (recordId) {
        // Say a user enters in space A and moves to B: the accounts differ, so nothing is due and
        // the record is forbidden. Back in A the account equals `enteredBy`, and it is loaded
        // again. `||=` keeps a load that was due already.
        isDue.value ||= account() !== '' && (isLoginAsked.value || account() === enteredBy)
      }
      if (!isDue.value) state.status = userInfo.isLogin ? 'forbidden' : 'unauthorized'
    },
    { flush: 'sync' },
  )

  // A shared record is the same for everybody, but this one didn't come for want of a login.
  watch(
    () => userInfo.isLogin,
    (isLogin) => (isDue.value ||= isLogin && isShared && state.status === 'unauthorized'),
  )

  function requestLogin() {
    // Only noted when nobody is logged in. A member of the wrong team who is sent to the login
    // doesn't open the record to the next account by this.
    isLoginAsked.value ||= !userInfo.isLogin
    openLogin(returnUrl)
  }

  function reload() {
    // The login comes first, since asking again without it would be refused again. A record that
    // is here is refreshed in place; one that never came is entered from the start.
    if (state.status === 'unauthorized') requestLogin()
    else if (state.detail) void store.refresh()
    else if (recordId) void store.enter(recordId, isShared, isUnread)
  }

  /** What was missing for want of a network comes with it. */
  function loadMissing() {
    // Each part is asked for only if its own load failed, so what has arrived isn't loaded twice.
    if (isMissing(state.status)) reload()
    if (state.todosError) void store.refreshTodos()
    if (state.templatesError) void store.loadTemplates()
    if (state.cardError) void store.selectCard(state.selectedKey, true)
  }

  /** As the menu of a record knows it. */
  const fileItem = computed<HomeListItem | undefined>(() => {
    const { detail } = state
    // A shared record, or one without a public id, gets no item for the menu.
    if (!detail?.publicId || isShared) return undefined
    // Puts the detail back into the field names of a listed record, so the same reader and
    // converter serve both.
    const record = readRecordingItem({
      public_id: detail.publicId,
      name: detail.title,
      source: detail.source,
      duration: detail.durationSeconds,
      file_url: detail.audioUrl,
      list_status: detail.taskStatus,
      is_collect: detail.favorite,
    })
    // Shared records were turned away above, so what is left may be managed.
    return { ...toHomeListItem(record, selectHomeTexts(currentLocale())), canManage: true }
  })

  async function retryTask() {
    if (state.detail?.canRetry) await store.retry()
    else await openPage('/pages/qa/qa')
  }

  function changed(_item: unknown, { action }: { action: string }) {
    // Nothing is left to show after a deletion; any other action may have changed the record, so
    // it is read again.
    if (action === 'delete') void leavePage()
    else void store.refresh()
  }

  // Set only while the question is open, which also keeps a second one from opening over it.
  let deletion: OpenDialog | undefined
  const closeDeletion = () => deletion?.close()
  onPageHide(closeDeletion)
  // The question was about the record of the last user or space, so it must not be answered for
  // the next.
  watch(identity, closeDeletion, { flush: 'sync' })

  async function askToDeleteAudio() {
    // The order matters: the deletion isn't prepared while a question is open. Once prepared, it
    // is either carried out or cancelled below.
    if (deletion || !store.prepareAudioDeletion()) return
    deletion = showDialog({
      title: translate('menu.deleteAudioFile'),
      content: translate('menu.deleteAudioFileText'),
      cancelText: copy.value.cancel,
      confirmText: copy.value.remove,
      confirmColor: theme.value.destructiveAction,
    })
    const end = await deletion.closed
    // Freed before the deletion starts, so hiding the page from here on no longer reaches for a
    // dialog that has ended.
    deletion = undefined
    if (end === 'confirm') await showAppWait(store.deleteAudio())
    else store.cancelAudioDeletion()
  }

  return {
    store,
    state,
    isDue,
    reminders,
    requestLogin,
    reload,
    loadMissing,
    retryTask,
    fileItem,
    changed,
    askToDeleteAudio,
  }
}

export type DetailRecord = ReturnType<typeof useDetailRecord>
