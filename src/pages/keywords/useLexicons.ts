/*
 * Holds the lexicons of the current space and carries out what the user does to them. Writes go
 * through `attempt`, which tells of failures, and adding and changing also through `save`, which
 * reloads the list and gives the sheet its answer. `content` is the shared state: loads fill it, a
 * change of space clears it, and removing or choosing a default edits it at once. Because a
 * request can outlast the space it was made for, several steps compare `spaceIdentity()` from
 * before and after waiting.
 */
import { computed, shallowReactive, watch } from 'vue'
import { createContentLoad, freshContent } from '@/common/contentLoad'
import { writeFailure } from '@/common/failureText'
import {
  readLexicon,
  readLexicons,
  type HotWordScope,
  type Lexicon,
  type LexiconText,
} from '@/common/hotWords/hotWordsApi'
import {
  fetchLexicons,
  sendDefaultLexicon,
  sendLexiconChange,
  sendLexiconDeletion,
  sendNewLexicon,
} from '@/common/hotWords/lexiconWrites'
import { translate } from '@/common/i18n'
import { isJsonObject, jsonField } from '@/common/json'
import type { ApiResponse } from '@/common/request'
import { showAppToast } from '@/common/toast'
import { trackClick } from '@/common/tracking/tracking'
import { activeLexiconId, switchLexicon } from '@/store/recording/recordingHotWords'
import { recordingStatus } from '@/store/recording/recordingState'
import { spaceIdentity } from '@/store/spaceIdentity'
import { userInfo } from '@/store/userInfo'
import { teamSession } from '@/store/workspaceSession'

/** The lexicons of the current space, and what the user does to them. */
export function useLexicons(isFromRecording: boolean) {
  const scope = computed<HotWordScope>(() => (teamSession.teamId ? 'team' : 'personal'))
  // Vue tracks just the top-level fields here. A change to the list must replace `value`; setting
  // a field of a lexicon inside it would redraw nothing.
  const content = shallowReactive(freshContent<Lexicon[]>([]))
  /** The default one leads. */
  const lexicons = computed(() =>
    content.value.toSorted((a, b) => Number(b.is_default) - Number(a.is_default)),
  )
  /** Of the running recording; 0 elsewhere. */
  const inUseId = computed(() => (isFromRecording ? activeLexiconId.value : 0))

  const { load, cancel, clear } = createContentLoad(content, {
    identity: spaceIdentity,
    fetch: () => fetchLexicons(scope.value),
    // Null marks data that isn't an object as unreadable, so that it isn't taken for an empty
    // list.
    read: (data) => (isJsonObject(data) ? readLexicons(data) : null),
    content: 'lexicon',
  })

  // Without this, lexicons of the space just left would stay on show in the next one.
  watch(spaceIdentity, clear)

  /** The answer to what was done. If it wasn't, the user has been told. */
  async function attempt(writing: Promise<ApiResponse | null>, failure: string) {
    const answer = await writing
    // A null answer goes back without a toast from here; callers take it as not done.
    if (!answer || answer.code === 200) return answer
    const isGone = answer.code === 404
    const title = isGone
      ? translate('keywords.toast.alreadyDeleted')
      : writeFailure(answer, failure)
    showAppToast({ title })
    // A 404 means that the list on show is out of date.
    if (isGone) void load()
    return null
  }

  /** For the sheet in which the user writes: it stays open until the lexicon is saved. */
  async function save(write: () => Promise<boolean>): Promise<boolean> {
    const owner = spaceIdentity()
    const isSaved = await write()
    // Whoever has moved to another space meanwhile gets false, and the new space isn't reloaded on
    // behalf of the old one.
    if (owner !== spaceIdentity()) return false
    // Runs after failures too, since the list may have changed elsewhere. It isn't awaited, so the
    // caller may go on before the list is new.
    void load()
    return isSaved
  }

  const add = (text: LexiconText) =>
    save(async () => {
      // Read before anything is sent, so that the new lexicon can't be among those counted.
      const isFirst = lexicons.value.length === 0
      const writing = sendNewLexicon(text, content.value, scope.value)
      const answer = await attempt(writing, translate('keywords.toast.addFailed'))
      if (!answer) return false
      // An id of 0 makes `useFirst` look the lexicon up by its title.
      if (isFirst) await useFirst(readLexicon(jsonField(answer.data, 'item')).id, text.title)
      trackClick('词库-添加热词', { page_model: 1251 })
      showAppToast({ title: translate('keywords.toast.addSuccess') })
      return true
    })

  /** Who has only one lexicon wants it used, also by the recording that runs. */
  async function useFirst(knownId: number, title: string) {
    // Looking up the id may take a request, and the space can change during it.
    const owner = spaceIdentity()
    const id = knownId || (await findId(title))
    if (!id || owner !== spaceIdentity()) return
    // Ends quietly: the lexicon has been added all the same, and `add` goes on to say so.
    if ((await sendDefaultLexicon(id, scope.value))?.code !== 200) return
    noteDefault(id)
    if (!isFromRecording) return
    await switchLexicon(id)
    // `switchLexicon` may return without having switched, so the active id decides whether a
    // switch is tracked.
    if (activeLexiconId.value === id) trackClick('词库-切换热词', { page_model: 1254 })
  }

  // Asks the service, because `content` isn't reloaded until `save` has finished writing. Without
  // a lexicon of that title the first one is taken, and 0 if there are none.
  async function findId(title: string): Promise<number> {
    const all = readLexicons((await fetchLexicons(scope.value)).data)
    return (all.find((lexicon) => lexicon.title === title) ?? all[0])?.id ?? 0
  }

  // `begun` is the lexicon as the user began to edit it, which lets the change be compared with
  // what others wrote since.
  const change = (begun: Lexicon, text: LexiconText) =>
    save(async () => {
      const writing = sendLexiconChange(begun, text, scope.value)
      if (!(await attempt(writing, translate('keywords.toast.updateFailed')))) return false
      trackClick('词库-添加热词', { page_model: 1252 })
      const isRecording = ['recording', 'paused'].includes(recordingStatus.value)
      // `inUseId` is 0 unless the user came from a recording, so the toast about the next
      // recording needs both: a recording that runs or is paused, and this very lexicon in use by
      // it.
      const isLater = isRecording && begun.id === inUseId.value
      showAppToast({
        title: isLater
          ? translate('keywords.toast.updateDefaultNextRecording')
          : translate('keywords.toast.updateSuccess'),
      })
      return true
    })

  async function remove({ id }: Lexicon) {
    const writing = sendLexiconDeletion(id, scope.value)
    if (!(await attempt(writing, translate('keywords.toast.deleteFailed')))) return
    trackClick('词库-添加热词', { page_model: 1253 })
    showAppToast({ title: translate('keywords.toast.deleteSuccess') })
    // Takes the row away at once; the reload then brings the state of the service.
    content.value = content.value.filter((lexicon) => lexicon.id !== id)
    void load()
  }

  async function makeDefault({ id }: Lexicon) {
    const writing = sendDefaultLexicon(id, scope.value)
    if (!(await attempt(writing, translate('keywords.toast.setDefaultFailed')))) return
    noteDefault(id)
    // Makes new objects, as `content` is shallow, and leaves one default: with ids 4 and 7,
    // choosing 7 gives false and true, and `lexicons` puts 7 first.
    content.value = content.value.map((lexicon) => ({ ...lexicon, is_default: lexicon.id === id }))
    showAppToast({ title: translate('keywords.toast.setDefaultSuccess') })
  }

  /** The next personal recording looks there for it. */
  function noteDefault(id: number) {
    // A team's default leaves the user's own untouched.
    if (scope.value === 'personal') userInfo.default_hot_word_lexicon_id = id
  }

  /** The running recording goes on with this one. */
  async function use({ id }: Lexicon) {
    const owner = spaceIdentity()
    await switchLexicon(id)
    // Says nothing if the space has changed or another lexicon is active by now.
    if (owner !== spaceIdentity() || activeLexiconId.value !== id) return
    showAppToast({ title: translate('keywords.toast.switchSuccess') })
    trackClick('词库-切换热词', { page_model: 1254 })
  }

  const operations = { load, stopLoading: cancel, add, change, remove, makeDefault, use }
  return { scope, content, lexicons, inUseId, ...operations }
}
