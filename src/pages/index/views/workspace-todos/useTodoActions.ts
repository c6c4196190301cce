import { computed, ref, shallowReactive, shallowRef, watch, type Ref } from 'vue'
import { translate } from '@/common/i18n'
import { showAppWait } from '@/common/toast'
import {
  followTodos,
  hasCalendarReminder,
  refreshTodoReminder,
  reminderSource,
  removeTodoReminder,
  setTodoReminder,
  type ReminderSource,
  type ReminderTodo,
} from '@/common/todos/calendarReminders'
import type { TodoEntry } from '@/common/todos/todoAnswers'
import type { TodoFields } from '@/common/todos/todoApi'
import type UniAppAuthorize from '@/components/uni-appAuthorize/uni-appAuthorize.vue'
import type { BegunTodo, TodoDraft } from '@/components/uni-todo-edit-popup/uni-todo-edit-popup.vue'
import type UniTodoEditPopup from '@/components/uni-todo-edit-popup/uni-todo-edit-popup.vue'
import { hideKeyboard } from '@/platform/keyboard'
import { newInSpace } from '@/store/drafts'
import type { TodoStore } from '@/store/todoStore'
import type { TodoMenuAction } from '@/components/todo-menu/todo-menu.vue'

interface TodoActionsHost {
  store: TodoStore
  /** The user is on the tab, and requests may go out. */
  isUsable: () => boolean
  /** Another value is another user or space. */
  scope: () => unknown
  needsLogin: () => boolean
  login: () => void
  created: (audioId: string) => void
  editor: Readonly<Ref<InstanceType<typeof UniTodoEditPopup> | null>>
  authorize: Readonly<Ref<InstanceType<typeof UniAppAuthorize> | null>>
}

/** What the editor was opened for. */
interface Editing {
  /** As the user saw it; undefined for a new one. */
  before?: TodoEntry
  audioId: string
}

/** Everything that people do with a to-do. */
export function useTodoActions(host: TodoActionsHost) {
  const { store, editor, authorize } = host
  const { find } = store

  // Ticks

  /** To-dos as the user has ticked them, until the service has answered: they show at once. */
  const ticks = shallowReactive(new Map<string, TodoEntry>())

  async function tick(todo: TodoEntry) {
    if (!host.isUsable()) return
    const { done } = ticks.get(todo.id) ?? todo
    const wanted = { ...todo, done: !done }
    ticks.set(todo.id, wanted)
    await store.toggle(todo.id, done)
    // Unless the user has changed their mind meanwhile.
    if (ticks.get(todo.id) === wanted) ticks.delete(todo.id)
  }

  // The editor

  const editing = shallowRef<Editing>()
  /** Ids of to-dos; "" for a new one. */
  const saving = shallowReactive(new Set<string>())
  const isSaving = computed(() => !!editing.value && saving.has(editing.value.before?.id ?? ''))

  function openEditor({ before, audioId }: Editing, mode: TodoDraft['mode']) {
    if (host.needsLogin()) return host.login()
    if (!host.isUsable()) return
    hideKeyboard()
    editing.value = { before, audioId }
    const options = {
      mode,
      title: before?.title ?? '',
      content: before?.description ?? '',
      deadline: before?.deadline ?? '',
      todoId: before?.id ?? '',
      dialogTitle: translate(before ? 'detail.todo.editTitle' : 'detail.todo.createTitle'),
      pickerOnly: mode === 'deadline' || mode === 'calendarDeadline',
      enableReminder: before !== undefined && hasCalendarReminder(before.id),
    }
    const place = audioId ? ['new todo', audioId] : newInSpace('todo')
    editor.value?.open(options, before ? ['todo', before.id] : place)
  }

  const add = (audioId = '') => openEditor({ audioId }, 'create')

  function edit(id: string, mode: TodoDraft['mode'] = 'edit') {
    const found = find(id)
    if (found) openEditor({ before: found.entry, audioId: found.group.audioId }, mode)
  }

  async function submit(
    draft: TodoDraft,
    { content: description, ...texts }: BegunTodo,
    saved: () => void,
  ) {
    const edited = editing.value
    const { before: shown, audioId = '' } = edited ?? {}
    if (!edited || isSaving.value || draft.todoId !== (shown?.id ?? '')) return
    const before = shown && { ...shown, ...texts, description }
    const typed = { title: draft.title.trim(), content: draft.content, deadline: draft.deadline }
    const fields = before ? changedFields(before, typed) : typed
    const wantsReminder = draft.mode === 'calendarDeadline' || draft.enableReminder
    const id = before?.id ?? ''
    saving.add(id)
    const result = await store.save(id, audioId, fields, wantsReminder, before)
    saving.delete(id)
    if (result !== 'saved') return
    saved()
    if (editing.value === edited) closeEditor()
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
  let chosen: Exclude<TodoMenuAction, 'delete'> | undefined

  function openMenu(id: string) {
    const found = find(id)
    if (!found || isMenuOpen.value || !host.isUsable()) return
    chosen = undefined
    menuTodo.value = found.entry
    isMenuOpen.value = true
  }

  function choose(action: TodoMenuAction) {
    if (action === 'delete') void showAppWait(store.remove(menuTodo.value?.id ?? ''))
    else chosen = action
  }

  /** Once the sheet has gone: two at a time would cover each other. */
  function runChosen() {
    const action = chosen
    const found = menuTodo.value && find(menuTodo.value.id)
    chosen = menuTodo.value = undefined
    if (!action || !found || !host.isUsable()) return
    const { entry, group } = found
    if (action !== 'calendar') edit(entry.id, action)
    else if (hasCalendarReminder(entry.id) || entry.deadline) {
      const source = reminderSource(group.audioId, group.title)
      syncReminder(entry, entry, source, !hasCalendarReminder(entry.id))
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
    source: ReminderSource,
    wish?: boolean,
  ) {
    if (!after) {
      if (before) void removeTodoReminder(reminderTodo(before))
      return
    }
    if (wish === undefined) {
      if (before) void refreshTodoReminder(reminderTodo(before), reminderTodo(after), source)
      return
    }
    if (isInStep(before, after, wish)) return
    // The system may ask for the permission. By then, the user may be writing another to-do.
    if (before?.id === editing.value?.before?.id) closeEditor()
    const owner = host.scope()
    const from = before && reminderTodo(before)
    void setTodoReminder(from, reminderTodo(after), source, wish, () => {
      if (host.isUsable() && owner === host.scope()) {
        authorize.value?.showPermissionDenied('calendar')
      }
    })
  }

  watch(
    () => store.state.groups,
    (groups) => {
      for (const { items, audioId, title } of groups) {
        void followTodos(items.map(reminderTodo), reminderSource(audioId, title))
      }
    },
  )

  return {
    ticks,
    tick,
    isSaving,
    add,
    edit,
    submit,
    closeEditor,
    isMenuOpen,
    menuTodo,
    openMenu,
    choose,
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
