import { nextTick, onBeforeUnmount, watch, type Ref } from 'vue'

/** Names a to-do of the record; "" stands for all of them. */
export interface TodoCitation {
  todoId: string
}

/** In ms; what stands above the to-do may still be growing. */
const patience = 500

/** Brings the to-do into view that somebody was led to, until the user scrolls. */
export function useCitedTodo(
  scroller: Readonly<Ref<HTMLElement | null>>,
  citation: () => TodoCitation | null,
) {
  let followed: TodoCitation | null = null
  let frame = 0
  let deadline = 0

  watch(
    citation,
    async (cited) => {
      letGo()
      await nextTick()
      if (cited !== citation()) return
      followed = cited
      follow()
    },
    { immediate: true },
  )
  onBeforeUnmount(letGo)

  /** Also once the summary above is drawn. */
  function follow() {
    deadline = performance.now() + patience
    if (followed && !frame) frame = requestAnimationFrame(step)
  }

  function letGo() {
    cancelAnimationFrame(frame)
    frame = 0
    followed = null
  }

  function step() {
    frame = 0
    if (!followed || followed !== citation()) return
    if (isInView(followed)) return
    if (performance.now() < deadline) frame = requestAnimationFrame(step)
  }

  /** Moves towards it first. */
  function isInView({ todoId }: TodoCitation): boolean {
    const container = scroller.value
    const id = todoId ? `summary-todo-${todoId}` : 'summary-todos'
    const target = [...(container?.querySelectorAll('[id]') ?? [])].find((other) => other.id === id)
    if (!container?.clientHeight || !target) return false
    const place = target.getBoundingClientRect()
    const room = container.getBoundingClientRect()
    if (!place.height) return false

    const end = Math.max(0, container.scrollHeight - container.clientHeight)
    const wanted = Math.min(end, Math.max(0, container.scrollTop + place.top - room.top))
    if (Math.abs(wanted - container.scrollTop) > 1) {
      container.scrollTop = wanted
      return false
    }
    return place.top < room.bottom && place.bottom > room.top
  }

  return { follow, letGo }
}
