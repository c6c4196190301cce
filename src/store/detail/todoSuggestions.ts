/*
 * Keeps the to-dos suggested for a record and sends the user's answers to them. `take` pairs each
 * suggestion with the write info that came with it; resolving sends that info back as one batch or
 * one by one, and what was accepted moves into the to-dos. A versioned answer of unknown fate
 * stays in `unclear` and blocks new answers until a retry settles it or `reset` drops it.
 */
import {
  acceptTodoSuggestionBatch,
  writeTodoSuggestion,
  type SuggestionVersion,
} from '@/common/detail/detailApi'
import { isUnclear } from '@/common/failureText'
import type { RecordTodo, RecordTodoPage, TodoSuggestionWrite } from '@/common/detail/recordTodos'
import { mergeById } from '@/common/records/homeListItem'
import type { ApiResponse } from '@/common/request'
import { failure, success } from './answers'
import type { DetailCore } from './detailState'
import { sameSpace } from './detailWrites'

/** As many suggestions can be accepted at once. */
const maxTodoSuggestions = 100

const name = 'todo:suggestions'

/** An answer to suggestions, ready to be sent again just as it was. */
interface SuggestionAnswer {
  ids: string[]
  promoted: RecordTodo[]
  /**
   * Only a versioned answer is kept for another try.
   */
  isVersioned: boolean
  /**
   * The version is made outside this function, so each call repeats the same operation id.
   */
  send: () => Promise<ApiResponse>
}

/** The list that accepted suggestions go into. */
interface TodoList {
  recordId: () => string
  /** Reads it again. What was just accepted stays, though the service may not list it yet. */
  reload: (kept?: readonly RecordTodo[]) => Promise<void>
}

/** The to-dos that the AI suggests for a record. They come with its own. */
export function createTodoSuggestions(
  { state, host, visit, write }: DetailCore,
  { recordId, reload }: TodoList,
) {
  // By suggestion id. `take` shows no suggestion that lacks an entry here.
  const writes = new Map<string, TodoSuggestionWrite>()
  /** Nobody knows whether the service has it. */
  let unclear: SuggestionAnswer | undefined

  function take(pages: readonly RecordTodoPage[], isAnew: boolean) {
    if (isAnew) writes.clear()
    for (const { items, suggestionWrites } of pages) {
      // What is listed as a to-do loses its entry, so a later page can withdraw what an earlier
      // one suggested.
      for (const { id } of items) writes.delete(id)
      for (const [id, info] of suggestionWrites) writes.set(id, info)
    }
    const found = pages.flatMap((page) => page.suggestions)
    const suggestions = mergeById(isAnew ? [] : state.todoSuggestions, found)
    state.todoSuggestions = suggestions.filter(({ id }) => writes.has(id))
  }

  const changedText = () => host.suggestionChangedText?.() ?? ''

  /** How many were accepted, or ignored: that goes one by one. */
  async function resolveTodoSuggestions(ids: string[], isAccepted: boolean): Promise<number> {
    // Ids "a", "a" make a set of 1 against a length of 2: nothing is sent.
    const isInOrder = new Set(ids).size === ids.length && ids.length <= maxTodoSuggestions
    if (!state.detail || unclear || !ids.length || !isInOrder) return 0
    if (!isAccepted && ids.length > 1) return 0
    // Looked up before the write begins, to be compared once it runs.
    const chosen = ids.map((id) => writes.get(id))
    const place = recordId()
    const isHere = visit()
    const isOurs = sameSpace(host.identity)
    const promoted: RecordTodo[] = []
    let count = 0

    const result = await write(name, 'todo', () => resolve(chosen), { name })
    if (isHere() && !unclear) void reload(promoted)
    return result?.code === 200 ? count : 0

    async function resolve(
      infos: (TodoSuggestionWrite | undefined)[],
    ): Promise<ApiResponse | null> {
      const known = infos.filter((info) => info !== undefined)
      // Compared by identity: info stored by `take` since the call means that the user answered
      // something older. After they have left, `writes` may belong to another record and isn't
      // asked.
      const isStale = ids.some((id, at) => !infos[at] || (isHere() && writes.get(id) !== infos[at]))
      if (isStale || !isOneVersion(known)) return failure(changedText())
      const revision = known[0]?.revision ?? ''
      const batchIds = known.flatMap(({ batchId }) => batchId ?? [])
      const formal = isAccepted ? known.map((info) => info.formal) : []
      // Several with a revision go as one batch. A single one, or several without revisions, take
      // the loop below.
      if (revision && ids.length > 1) {
        const version = newVersion(revision)
        const send = () => acceptTodoSuggestionBatch(place, batchIds, version)
        return sendOne({ ids, promoted: formal, isVersioned: true, send })
      }
      for (const [at, id] of ids.entries()) {
        // Asked before each request, since the earlier ones took time.
        if (!isOurs()) return null
        if (!host.online()) return failure()
        const version = revision ? newVersion(revision) : undefined
        const answer = await sendOne({
          ids: [id],
          promoted: formal.slice(at, at + 1),
          isVersioned: revision !== '',
          send: () => writeTodoSuggestion(id, isAccepted, version),
        })
        // The first answer that isn't a success ends the loop, and so does null for an unclear
        // one.
        if (answer?.code !== 200) return answer
      }
      return success
    }

    async function sendOne(answer: SuggestionAnswer) {
      const reply = await sendAnswer(answer)
      if (reply?.code === 200) {
        count += answer.ids.length
        promoted.push(...answer.promoted)
      }
      return reply
    }
  }

  /** Null when nobody knows whether it arrived: who is still here may send it again, unchanged. */
  async function sendAnswer(answer: SuggestionAnswer): Promise<ApiResponse | null> {
    const isHere = visit()
    // Set before the request leaves, so that no other answer can start while this one runs.
    if (answer.isVersioned && isHere()) keepUnclear(answer)
    const reply = await answer.send()
    // After the user has left, `unclear` may belong to another record, so it stays untouched.
    if (isHere()) {
      if (answer.isVersioned && isUnclear(reply)) return null
      keepUnclear(undefined)
    }
    if (reply.code === 409) return failure(changedText() || reply.message)
    if (reply.code !== 200 || !isHere()) return reply
    for (const id of answer.ids) writes.delete(id)
    state.todoSuggestions = state.todoSuggestions.filter(({ id }) => !answer.ids.includes(id))
    state.todos = mergeById(state.todos, answer.promoted)
    return reply
  }

  function keepUnclear(answer: SuggestionAnswer | undefined) {
    unclear = answer
    state.todoSuggestionRetry = answer !== undefined
  }

  // Sends the very same answer again. If it stays unclear, nothing is reloaded and the next retry
  // is still possible.
  async function retryTodoSuggestion() {
    const answer = unclear
    if (!answer) return
    const isHere = visit()
    const reply = await write(name, 'todo', () => sendAnswer(answer), { name })
    if (isHere() && !unclear) void reload(reply?.code === 200 ? answer.promoted : [])
  }

  function clear() {
    writes.clear()
    state.todoSuggestions = []
  }

  function reset() {
    clear()
    unclear = undefined
  }

  return {
    take,
    isSuggested: (id: string) => writes.has(id),
    resolveTodoSuggestions,
    retryTodoSuggestion,
    clear,
    reset,
  }
}

/** Several at once must have been made together, or all be older than versions. */
function isOneVersion(writes: readonly TodoSuggestionWrite[]): boolean {
  if (writes.length < 2 || writes.every(({ revision }) => !revision)) return true
  // Revisions "r", "r" with batch ids "a", "b" pass. Batch ids "a", "a", a null among them, or
  // revisions "r", "s" don't.
  const batchIds = new Set(writes.map(({ batchId }) => batchId))
  return (
    writes.every(({ revision }) => revision && revision === writes[0]?.revision) &&
    !batchIds.has(null) &&
    batchIds.size === writes.length
  )
}

const randomPart = () => Math.random().toString(36).slice(2)

/**
 * Each call makes a new operation id, so call it once per answer and not once per try.
 */
const newVersion = (base_revision: string): SuggestionVersion => ({
  operation_id: `app-todo-${Date.now()}-${randomPart()}-${randomPart()}`,
  base_revision,
})
