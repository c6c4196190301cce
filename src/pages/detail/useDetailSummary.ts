/*
 * Turns what happens on the summary tab into calls on the record store, the tab's view and the
 * page router. Each handler starts its work without waiting, and longer flows check afterwards
 * that the outcome still matters before they touch the view. A second strand follows a citation to
 * one to-do: it holds the wanted id, asks for further pages of the list while the id is missing,
 * and yields an anchor once the search is decided. Both strands rest on the record's reactive
 * state and on the page's identity, whose change cleans up the view and normally drops the
 * citation.
 */
import { computed, shallowRef, watch, type Ref } from 'vue'
import { showLoginPopup } from '@/common/account/loginHost'
import { parseTodoCitationId } from '@/common/agent/citationAnchors'
import { showAppWait } from '@/common/toast'
import { fillIn } from '@/texts'
import { pageUrl } from '@/platform/pages/address'
import { onPageBackPress, pageQuery } from '@/platform/pages/pageLife'
import { openPage } from '@/platform/pages/pages'
import { appState } from '@/store/appStore'
import type { DetailHost } from '@/store/detail/detailHost'
import { userInfo } from '@/store/userInfo'
import type { SummaryEvents } from './components/summary/summaryState'
import type { TodoCitation } from './components/summary/useCitedTodo'
import type { DetailRecord } from './useDetailRecord'
import type { DetailSpace } from './useDetailSpace'
import type { DetailTabs } from './useDetailTabs'
import type DetailSummary from './views/detail-summary.vue'

/** Of what happens on the tab; the page itself sees to exports. */
type Handlers = {
  /**
   * The payload tuple of each event becomes the parameter list of its handler, so a changed event
   * signature shows up here as a type error.
   */
  [Name in Exclude<keyof SummaryEvents, 'export'>]: (...data: SummaryEvents[Name]) => void
}

const exampleButton = 12 + 48

/** Runs what the user does on the summary tab. */
export function useDetailSummary(
  { isShared, isVisible, copy, identity, authorize, stillHere }: DetailSpace,
  { store, state, isDue, reload, retryTask, reminders }: DetailRecord,
  { tab, isOn, switchTab, locks }: DetailTabs,
  { notify }: DetailHost,
  view: Readonly<Ref<InstanceType<typeof DetailSummary> | null>>,
) {
  // The editor closes only when the save yields true; on false it stays open with what the user
  // wrote. The view is looked up after the wait, as it may be gone by then.
  async function closeAfter(key: string, saved: Promise<boolean>) {
    if (await saved) view.value?.closeEditor(key)
  }

  // The order matters: a refused save returns before `saved()` runs, so neither the caller's
  // callback nor the closing of the editor happens for a text that was not stored.
  async function saveTodo(...[id, edit, begun, saved]: SummaryEvents['saveTodo']) {
    if (!(await store.saveTodo(id, edit, begun))) return
    saved()
    view.value?.closeTodoEditor(id)
  }

  async function openEditor(cardKey: string) {
    const session = store.prepareCardEditor(cardKey)
    if (!session) return
    const { key, id, audioId, kind } = session
    const path = kind === 'speaker_summary' ? '/pages/edit/speaker' : '/pages/edit/edit'
    const query = { editor_key: key, id, kind, record_id: audioId }
    // The session was prepared before the page opened. If the page does not open, nobody else
    // would end that session, so it is released here.
    if (!(await openPage(pageUrl(path, query)))) store.releaseEditor()
  }

  async function resolveSuggestions(ids: string[], isAccepted: boolean) {
    const count = await store.resolveTodoSuggestions(ids, isAccepted)
    if (isAccepted && count) notify(fillIn(copy.value.suggestionsAccepted, { n: count }))
  }

  async function exportView(kind: string, format: string) {
    // Taken before the permission is asked for. The answer can come after the user has left or
    // changed identity, and then nothing is exported.
    const isHere = stillHere()
    const isAllowed = await authorize('export')
    if (isAllowed && isHere() && isOn('summary')) view.value?.exportVisualization(kind, format)
  }

  const handlers: Handlers = {
    reload,
    reloadTodos: (more) => void store.refreshTodos(more),
    selectCard(key, isForced) {
      if (key === '36') void store.loadTemplates()
      void store.selectCard(key, isForced)
    },
    retryTask: () => void retryTask(),
    saveCard: (key, ...text) => void closeAfter(key, store.saveCard(key, ...text)),
    editCard: (key) => void openEditor(key),
    saveTodo: (...edit) => void saveTodo(...edit),
    toggleTodo: (id) => void store.toggleTodo(id),
    deleteTodo: (id) => void showAppWait(store.deleteTodo(id)),
    pinTodo: (id) => void store.pinTodo(id),
    calendarTodo: reminders.toggle,
    resolveTodoSuggestions: (ids, isAccepted) => void resolveSuggestions(ids, isAccepted),
    retryTodoSuggestion: () => void store.retryTodoSuggestion(),
    deleteCard: (key) => void closeAfter(key, store.deleteCard(key)),
    generate: (key, templateId) => void store.generateCard(key, templateId),
    loadTemplates: () => void store.loadTemplates(),
    exportMindmap: (format) => void exportView('35', format),
    fullscreenChange: (isOnScreen) => (locks.mindMap = isOnScreen),
  }

  function cleanUp() {
    view.value?.cleanupWebviews()
  }
  // Runs synchronously, so the web views are cleaned up in the same step in which the identity
  // changes and not after the next render.
  watch(identity, cleanUp, { flush: 'sync' })
  onPageBackPress(() => {
    // Read before leaving full screen, because `fullscreenChange` writes the same lock. The
    // handler must report the state as it was when back was pressed.
    const wasOnScreen = locks.mindMap
    if (wasOnScreen) view.value?.exitMindmapFullscreen()
    return wasOnScreen
  })

  // The to-do that a citation led to may stand on a later page of the list.

  const { module, todo } = pageQuery()
  const cited = shallowRef<TodoCitation | null>(
    module === 'todos' && !isShared ? { todoId: parseTodoCitationId(todo) } : null,
  )
  // A citation ends when the user leaves the tab or the identity changes. While `isDue` is set, a
  // change of identity alone does not drop it.
  watch([tab, identity], ([now, owner], [, ownerBefore]) => {
    const isDropped = owner !== ownerBefore && !isDue.value
    if (now !== 'summary' || isDropped) cited.value = null
  })

  /** The assistant has led the user there; "" stands for all to-dos. */
  function locateTodo(todoId: string) {
    switchTab('summary')
    void store.selectCard('summary')
    // A new object each time, so a shallow ref reports a change even when the same to-do is cited
    // twice in a row.
    cited.value = { todoId }
  }

  // An empty id counts as known, since there is no single to-do to look for. Suggestions are
  // searched as well as the to-dos themselves.
  const isKnown = computed(() => {
    const id = cited.value?.todoId
    return !id || [...state.todos, ...state.todoSuggestions].some((one) => one.id === id)
  })
  const isLoading = computed(() => state.refreshing || state.todosLoading)
  const mayFollow = computed(() => state.todosHasMore && !state.todosError)
  // Null means "not decided yet". For a to-do on the third page this stays null while pages one
  // and two are in, then gives its id. If the list ends or fails without it, the anchor falls back
  // to "", which stands for all to-dos.
  const todoAnchor = computed<TodoCitation | null>(() => {
    if (!cited.value || state.status !== 'ready') return null
    if (isKnown.value) return cited.value
    return isLoading.value || mayFollow.value ? null : { todoId: '' }
  })
  // Works as a loop without being one: loading turns the condition false, and when a page has come
  // without the to-do it turns true again and asks for the next. An error or the end of the list
  // stops it through `mayFollow`.
  watch(
    () =>
      !isKnown.value &&
      isOn('summary') &&
      state.status === 'ready' &&
      !isLoading.value &&
      mayFollow.value,
    (isMissing) => isMissing && void store.refreshTodos(true),
  )

  // Without an account, the examples show what the app does.

  const isExample = computed(
    () => !userInfo.isLogin && state.detail?.source === 'example' && !locks.mindMap,
  )

  return {
    handlers,
    exportView,
    closeTodoEditor: (id: string) => view.value?.closeTodoEditor(id),
    todoAnchor,
    locateTodo,
    isExample,
    footerInset: computed(() => (isExample.value ? appState.areaBottom + exampleButton : 0)),
    // Checked at the time of the tap, since a login or full screen may have ended the example
    // meanwhile.
    startExample() {
      if (!isVisible.value || !isExample.value) return
      showLoginPopup('/pages/index/index', 'reLaunch', 'pages/detail/index')
    },
  }
}
