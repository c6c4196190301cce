/*
 * Keeps the list of conversations in the session state and moves the session between them. Opening
 * another one or starting anew first puts aside or carries over the unsent question, then resets
 * the core, then fills the state, so the order matters. Renaming and deleting go through
 * `core.write`, and the list here changes only after the service has answered 200. The list, its
 * page count and its total belong together: `loadHistory` sets them, `forget` corrects the count,
 * and a reset without lists clears it.
 */
import { parseAgentConversation } from '@/common/agent/agentMessages'
import { noFailure } from '@/common/agent/agentRecords'
import { idOf, pageItemsOf, uniqueBy } from '@/common/agent/agentValues'
import { latestRun } from '@/common/latestRun'
import { translate } from '@/common/i18n'
import { notWritten, written } from '@/common/lookup'
import { asDeletion } from '@/common/team/spaceWork'
import { showAppToast } from '@/common/toast'
import { pageSize, readNextPage } from './agentPages'
import type { ConversationPlace } from './conversationPlace'
import type { SessionCore } from './sessionCore'
import type { SessionRecovery } from './sessionRecovery'
import type { UnsentQuestions } from './unsentQuestions'

/** The conversations that the user has had here. */
export function createSessionConversations(
  core: SessionCore,
  place: ConversationPlace,
  { recover }: SessionRecovery,
  unsent: UnsentQuestions,
) {
  const { state, context, hooks } = core
  const loads = latestRun(core.moment)
  let pages = 0
  /** What the service counted when they were read. */
  let total: number | null = null
  // When the lists survive a reset, the count must survive too, or the next page asked for would
  // be one that is already shown.
  core.whenReset((keepLists) => {
    if (!keepLists) pages = 0
  })

  /** What the user is writing goes along. What is on its way arrives all the same. */
  function newConversation() {
    // Read before the reset, which gives the state fresh fields. With nothing written here, what
    // was left under the empty id is taken instead.
    const question = unsent.written()
    core.reset(true)
    place.wantNew()
    Object.assign(state, question ?? unsent.take(''))
  }

  async function selectConversation(conversationId: string) {
    const chosen = state.conversations.find(({ id }) => id === conversationId)
    if (!chosen) return
    if (conversationId !== state.conversationId) {
      const question = unsent.written()
      // The question stays with the conversation it was written in, and `take` brings it back when
      // that one is opened again.
      if (question) unsent.leave(state.conversationId, question)
      core.reset(true)
      const { title } = chosen
      Object.assign(state, { ...unsent.take(conversationId), conversationId, title })
      if (context.kind === 'global') state.historyMessagesStatus = 'loading'
    }
    // Only after the reset: it raises the generation, so a visit begun earlier would count as over
    // at once.
    const isHere = core.visit()
    await recover()
    if (!isHere()) return
    // A question whose answer got lost had arrived after all.
    const asked = state.messages.findLast(({ role }) => role === 'user')
    // The same text in the last question and in the draft means that it was sent, so leaving it
    // would invite sending it twice.
    if (asked?.content.trim() === state.draft.trim()) state.draft = ''
  }

  async function loadHistory(more = false) {
    core.syncOwner()
    if (state.historyLoading || (more && !state.historyMore)) return
    // `canAct` has put its reason into `state.error`; the list shows the same one.
    if (!core.canAct()) {
      state.historyError = state.error
      return
    }
    const isCurrent = loads.start()
    Object.assign(state, { historyLoading: true, historyError: noFailure })
    const ask = (page: number) => hooks.api.conversations(core.owner(), context, page)
    // Zero known pages start the list from the beginning, while `pages` goes on behind what has
    // been read.
    const found = await readNextPage(core, ask, { known: more ? pages : 0, total })
    if (!isCurrent()) return
    state.historyLoading = false
    if ('kind' in found) {
      state.historyError = found
      return
    }
    const added = found.entries.flatMap((entry) => parseAgentConversation(entry) ?? [])
    // `isAnew` decides here and not `more`, as reading on may also end in a fresh list. Entries
    // that moved between two pages would come twice without `uniqueBy`.
    state.conversations = uniqueBy([...(found.isAnew ? [] : state.conversations), ...added], idOf)
    state.historyMore = found.more
    pages = found.nextPage - 1
    total = found.total
  }

  // Without a title it deletes, with one it renames. A title of blanks trims to an empty string
  // and is refused, so it can't be mistaken for a deletion.
  async function manageConversation(conversationId: string, title?: string): Promise<boolean> {
    const name = title?.trim()
    if (name === '' || !core.canAct()) return false
    const owner = core.owner()
    Object.assign(state, { historyBusy: true, historyError: noFailure })
    const find = async () => {
      const found = await findConversation(conversationId)
      // One comparison serves both: after a deletion `findConversation` gives an object without a
      // title, and `undefined === undefined` counts as written. Null stays null, as nothing is
      // known then.
      return found && (found.title === name ? written() : notWritten)
    }
    const reply = await core.write({ name: `agentConversation:${conversationId}`, find }, () =>
      name === undefined
        ? asDeletion(hooks.api.remove(owner, conversationId))
        : hooks.api.rename(owner, conversationId, name),
    )
    // Somebody else is signed in by now, so the state is no longer this call's to change.
    if (owner.key !== hooks.owner().key) return false
    state.historyBusy = false
    if (reply?.code !== 200) {
      state.historyError = core.failureOf(reply ?? undefined)
      return false
    }
    // A list that is on its way may be older.
    loads.cancel()
    // The cancelled run returns before it clears this flag, and a flag left standing would block
    // later loads.
    state.historyLoading = false
    const event = name === undefined ? 'conversationDeleted' : 'conversationRenamed'
    core.track(event, { conversation_id: conversationId })
    if (name === undefined) forget(conversationId)
    else rename(conversationId, name)
    return true
  }

  /** As the service has it now, without a title when it is gone. Null when that can't be read. */
  async function findConversation(conversationId: string): Promise<{ title?: string } | null> {
    // Goes through the pages until the conversation turns up or a page has fewer than `pageSize`
    // entries, which makes it the last.
    for (let page = 1; ; page++) {
      const reply = await hooks.api.conversations(core.owner(), context, page)
      const entries = pageItemsOf(reply.data)
      if (!entries) return null
      const found = entries.map(parseAgentConversation).find((one) => one?.id === conversationId)
      if (found || entries.length < pageSize) return found ?? {}
    }
  }

  // Gives undefined both when the conversation is gone and when the list can't be read.
  // `isAwaited` decides only whether the title is shown here; the caller gets the text either way.
  async function lookAtTitle(conversationId: string, isAwaited: () => boolean) {
    const title = (await findConversation(conversationId))?.title
    if (title === undefined) return undefined
    if (isAwaited()) rename(conversationId, title)
    return { text: title }
  }

  function rename(conversationId: string, title: string) {
    state.conversations = state.conversations.map((entry) =>
      entry.id === conversationId ? { ...entry, title } : entry,
    )
    if (conversationId === state.conversationId) state.title = title
  }

  // With three pages read, `pages` falls to 2 and the third is read again; repeats drop out in
  // `loadHistory`. If the open conversation goes, a new one starts and keeps what is being
  // written.
  function forget(conversationId: string) {
    state.conversations = state.conversations.filter(({ id }) => id !== conversationId)
    // Later entries have moved up: the next page is the one that they were moved to.
    pages = Math.max(0, pages - 1)
    if (conversationId === state.conversationId) newConversation()
  }

  /** Another phone may have deleted the open conversation. */
  async function leaveDeleted() {
    // Visit and id are both taken before waiting, so a user who has moved on meanwhile loses
    // nothing.
    const isHere = core.visit()
    const { conversationId } = state
    if (!(await place.isDeleted()) || !isHere()) return
    forget(conversationId)
    showAppToast({ title: translate('store.conversation.alreadyDeleted') })
  }

  return {
    newConversation,
    selectConversation,
    leaveDeleted,
    loadHistory,
    lookAtTitle,
    manageConversation,
  }
}
