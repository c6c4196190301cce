import { ref, shallowReactive, shallowRef, useTemplateRef } from 'vue'
import { translate } from '@/common/i18n'
import {
  hasCalendarReminder,
  refreshTodoReminder,
  removeTodoReminder,
  setTodoReminder,
  type ReminderTodo,
} from '@/common/todos/calendarReminders'
import type { TodoEntry, TodoFailure } from '@/common/todos/todoAnswers'
import type { TodoFields } from '@/common/todos/todoApi'
import type UniAppAuthorize from '@/components/uni-appAuthorize/uni-appAuthorize.vue'
import type { TodoDraft } from '@/components/uni-todo-edit-popup/uni-todo-edit-popup.vue'
import type UniTodoEditPopup from '@/components/uni-todo-edit-popup/uni-todo-edit-popup.vue'
import { hideKeyboard } from '@/platform/keyboard'
import type { TodoStore, TodoWriteResult } from '@/store/todoStore'
import type { TodoMenuAction } from '@/components/todo-menu/todo-menu.vue'

export interface TodoActionsHost {
  store: TodoStore
  /** The user is on the tab, and requests may go out. */
  isUsable: () => boolean
  /** Another value is another user or space. */
  scope: () => unknown
  needsLogin: () => boolean
  login: () => void
  /** Tells the user what went wrong, in these words unless there are better ones. */
  fail: (failure: '' | TodoFailure, otherwise: 'saveFailed' | 'deleteFailed') => void
  created: (audioId: string) => void
}

/** What the editor was opened for. */
interface Editing {
  /** As the user saw it; undefined for a new one. */
  before?: TodoEntry
  audioId: string
}

/** Everything that people do with a to-do. The template holds the editor and the permission dialog. */
export function useTodoActions(host: TodoActionsHost) {
  const editor = useTemplateRef<InstanceType<typeof UniTodoEditPopup>>('editor')
  const authorize = useTemplateRef<InstanceType<typeof UniAppAuthorize>>('authorize')
  const { store } = host
  const isFree = () => host.isUsable() && !store.state.busy

  function find(id: string) {
    for (const group of store.state.groups) {
      const entry = group.items.find((item) => item.id === id)
      if (entry) return { entry, group }
    }
    return undefined
  }

  function tell(result: TodoWriteResult, otherwise: 'saveFailed' | 'deleteFailed') {
    if (result === 'failed') host.fail(store.state.writeError, otherwise)
  }

  // Ticks

  /**
   * To-dos as the user has ticked them, until the service has confirmed it: they show at once, and
   * several can follow each other. Another period may be shown by then.
   */
  const ticks = shallowReactive(new Map<string, TodoEntry>())
  let isTicking = false

  async function tick(todo: TodoEntry) {
    if (!host.isUsable() || (store.state.busy && !isTicking)) return
    const { done } = ticks.get(todo.id) ?? todo
    ticks.set(todo.id, { ...todo, done: !done })
    if (isTicking) return
    isTicking = true
    const owner = host.scope()
    for (let [next] = ticks.values(); next && owner === host.scope(); [next] = ticks.values()) {
      await confirmTick(next)
    }
    isTicking = false
  }

  async function confirmTick(wanted: TodoEntry) {
    const { id, done } = wanted
    const isChanged = find(id)?.entry.done !== done
    const result = isChanged ? await store.toggle(id, !done, wanted) : 'saved'
    tell(result, 'saveFailed')
    // The list of another period may have been read before the tick: it is sent once more.
    if (result === 'stale') return
    // Unless the user has changed their mind meanwhile.
    if (result !== 'saved' || ticks.get(id) === wanted) ticks.delete(id)
  }

  // The editor

  const editing = shallowRef<Editing>()

  function openEditor({ before, audioId }: Editing, mode: TodoDraft['mode']) {
    if (host.needsLogin()) return host.login()
    if (!isFree()) return
    hideKeyboard()
    editing.value = { before, audioId }
    store.state.writeError = ''
    editor.value?.open({
      mode,
      title: before?.title ?? '',
      content: before?.description ?? '',
      deadline: before?.deadline ?? '',
      todoId: before?.id ?? '',
      dialogTitle: translate(before ? 'detail.todo.editTitle' : 'detail.todo.createTitle'),
      pickerOnly: mode === 'deadline' || mode === 'calendarDeadline',
      enableReminder: before !== undefined && hasCalendarReminder(before.id),
    })
  }

  const add = (audioId = '') => openEditor({ audioId }, 'create')

  function edit(id: string, mode: TodoDraft['mode'] = 'edit') {
    const found = find(id)
    if (found) openEditor({ before: found.entry, audioId: found.group.audioId }, mode)
  }

  async function submit(draft: TodoDraft) {
    const { before, audioId } = editing.value ?? {}
    if (audioId === undefined || !isFree() || draft.todoId !== (before?.id ?? '')) return
    const typed = { title: draft.title.trim(), content: draft.content, deadline: draft.deadline }
    const fields = before ? changedFields(before, typed) : typed
    const wantsReminder = draft.mode === 'calendarDeadline' || draft.enableReminder
    const result = await store.save(before?.id ?? '', audioId, fields, wantsReminder, before)
    tell(result, 'saveFailed')
    // Deleted on another phone: the editor of another space or period has been closed.
    if (result === 'stale' && editing.value) host.fail('', 'saveFailed')
    if (result !== 'saved') return
    closeEditor()
    if (!before) host.created(audioId)
  }

  function closeEditor() {
    if (!editing.value) return
    editing.value = undefined
    hideKeyboard()
    editor.value?.close()
  }

  // The menu

  const isMenuOpen = ref(false)
  const menuTodo = shallowRef<TodoEntry>()
  let chosen: TodoMenuAction | undefined

  function openMenu(id: string) {
    const found = find(id)
    if (!found || isMenuOpen.value || !isFree()) return
    chosen = undefined
    menuTodo.value = found.entry
    isMenuOpen.value = true
  }

  /** Once the sheet has gone: two at a time would cover each other. */
  async function runChosen() {
    const action = chosen
    const found = menuTodo.value && find(menuTodo.value.id)
    chosen = menuTodo.value = undefined
    if (!action || !found || !isFree()) return
    const { entry, group } = found
    if (action === 'delete') tell(await store.remove(entry.id), 'deleteFailed')
    else if (action !== 'calendar') edit(entry.id, action)
    else if (hasCalendarReminder(entry.id) || entry.deadline) {
      syncReminder(entry, entry, group.title, !hasCalendarReminder(entry.id))
    } else edit(entry.id, 'calendarDeadline')
  }

  /** For a user who leaves, or whose space does. */
  function closeSheets() {
    isMenuOpen.value = false
    chosen = undefined
    closeEditor()
  }

  // The phone's calendar

  /** Keeps the reminder in step with its to-do. `wish` is what the user asked for, if they were asked. */
  function syncReminder(
    before: TodoEntry | null,
    after: TodoEntry | null,
    sourceTitle: string,
    wish?: boolean,
  ) {
    if (!after) {
      if (before) void removeTodoReminder(reminderTodo(before))
      return
    }
    if (wish === undefined) {
      if (before) void refreshTodoReminder(reminderTodo(before), reminderTodo(after), sourceTitle)
      return
    }
    if (!host.isUsable() || isInStep(before, after, wish)) return
    closeEditor()
    const owner = host.scope()
    const from = before && reminderTodo(before)
    void setTodoReminder(from, reminderTodo(after), sourceTitle, wish, () => {
      if (host.isUsable() && owner === host.scope()) {
        authorize.value?.showPermissionDenied('calendar')
      }
    })
  }

  return {
    ticks,
    tick,
    editing,
    add,
    edit,
    submit,
    closeEditor,
    isMenuOpen,
    menuTodo,
    openMenu,
    choose: (action: TodoMenuAction) => (chosen = action),
    runChosen,
    closeSheets,
    syncReminder,
  }
}

/** Compared with what the user saw, not with what another phone may have written since. */
function changedFields(before: TodoEntry, typed: TodoFields): Partial<TodoFields> {
  return {
    ...(typed.title !== before.title.trim() && { title: typed.title }),
    ...(typed.content !== before.description && { content: typed.content }),
    ...(typed.deadline !== before.deadline && { deadline: typed.deadline }),
  }
}

/** An edit that concerns neither the event nor the wish for one leaves the calendar alone. */
function isInStep(before: TodoEntry | null, after: TodoEntry, wish: boolean) {
  return (
    before?.title === after.title &&
    before.deadline === after.deadline &&
    wish === hasCalendarReminder(after.id)
  )
}

function reminderTodo({ id, title, deadline, done }: TodoEntry): ReminderTodo {
  return { id, title, deadline, status: done ? 'done' : 'in_progress' }
}
