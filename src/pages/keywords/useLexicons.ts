import { computed, ref, shallowRef, watch } from 'vue'
import {
  createLexicon,
  deleteLexicon,
  listLexicons,
  readLexicon,
  setDefaultLexicon,
  updateLexicon,
  type HotWordScope,
  type Lexicon,
  type LexiconText,
} from '@/common/hotWords/hotWordsApi'
import { failureText } from '@/common/failureText'
import { translate } from '@/common/i18n'
import { jsonField, listOf } from '@/common/json'
import { latestRun } from '@/common/latestRun'
import type { ApiResponse } from '@/common/request'
import { showAppToast } from '@/common/toast'
import { trackClick } from '@/common/tracking/tracking'
import { activeLexiconId, switchLexicon } from '@/store/recording/recordingHotWords'
import { recordingStatus } from '@/store/recording/recordingState'
import { spaceIdentity } from '@/store/spaceIdentity'
import { userInfo } from '@/store/userInfo'
import { teamSession } from '@/store/workspaceSession'

const readLexicons = listOf(readLexicon)

/** The lexicons of the current space, and what the user does to them. */
export function useLexicons(isFromRecording: boolean) {
  const scope = computed<HotWordScope>(() => (teamSession.teamId ? 'team' : 'personal'))
  const known = shallowRef<Lexicon[]>([])
  /** The default one leads. */
  const lexicons = computed(() =>
    known.value.toSorted((a, b) => Number(b.is_default) - Number(a.is_default)),
  )
  /** "loading" only until the first answer: later ones come into the list that is there. */
  const state = ref<'loading' | 'ready' | 'failed'>('loading')
  const isSaving = ref(false)
  /** Of the running recording; 0 elsewhere. */
  const inUseId = computed(() => (isFromRecording ? activeLexiconId.value : 0))

  const loads = latestRun(spaceIdentity)

  async function load() {
    const isCurrent = loads.start()
    if (state.value === 'failed') state.value = 'loading'
    const answer = await listLexicons(1, 100, scope.value)
    if (!isCurrent()) return
    const isLoaded = answer.code === 200 && answer.data !== null
    if (!isLoaded) tellFailure(answer, translate('keywords.toast.fetchFailed'))
    known.value = readLexicons(jsonField(answer.data, 'list'))
    state.value = isLoaded ? 'ready' : 'failed'
  }

  watch(spaceIdentity, () => {
    loads.cancel()
    known.value = []
    state.value = 'loading'
    isSaving.value = false
  })

  /** The answer, unless the user is in another space by now. */
  async function ask(request: Promise<ApiResponse>): Promise<ApiResponse | undefined> {
    const owner = spaceIdentity()
    const answer = await request
    return owner === spaceIdentity() ? answer : undefined
  }

  /** Whether it was done. The user hears of a failure. */
  async function attempt(request: Promise<ApiResponse>, failure: string): Promise<boolean> {
    const answer = await ask(request)
    if (answer && answer.code !== 200) tellFailure(answer, failure)
    return answer?.code === 200
  }

  /** A change of one lexicon at a time. False when it was not made. */
  async function save(change: () => Promise<boolean>): Promise<boolean> {
    if (isSaving.value) return false
    const owner = spaceIdentity()
    isSaving.value = true
    const isSaved = await change()
    if (owner !== spaceIdentity()) return false
    isSaving.value = false
    if (isSaved) void load()
    return isSaved
  }

  const add = (text: LexiconText) =>
    save(async () => {
      const isFirst = lexicons.value.length === 0
      const answer = await ask(createLexicon(text, scope.value))
      if (!answer) return false
      if (answer.code !== 200 || answer.data === null) {
        tellFailure(answer, translate('keywords.toast.addFailed'))
        return false
      }
      if (isFirst) await useFirst(readLexicon(jsonField(answer.data, 'item')).id, text.title)
      trackClick('词库-添加热词', { page_model: 1251 })
      showAppToast({ title: translate('keywords.toast.addSuccess') })
      return true
    })

  /** Who has only one lexicon wants it used, also by the recording that runs. */
  async function useFirst(knownId: number, title: string) {
    const id = knownId || (await findId(title))
    if (!id || (await ask(setDefaultLexicon(id, scope.value)))?.code !== 200) return
    noteDefault(id)
    if (!isFromRecording) return
    await switchLexicon(id)
    if (activeLexiconId.value === id) trackClick('词库-切换热词', { page_model: 1254 })
  }

  async function findId(title: string): Promise<number> {
    const answer = await ask(listLexicons(1, 100, scope.value))
    const all = readLexicons(jsonField(answer?.data, 'list'))
    return (all.find((lexicon) => lexicon.title === title) ?? all[0])?.id ?? 0
  }

  const change = (id: number, text: LexiconText) =>
    save(async () => {
      const request = updateLexicon(id, text, scope.value)
      if (!(await attempt(request, translate('keywords.toast.updateFailed')))) return false
      trackClick('词库-添加热词', { page_model: 1252 })
      const isRecording = ['recording', 'paused'].includes(recordingStatus.value)
      const isLater = isRecording && id === inUseId.value
      showAppToast({
        title: isLater
          ? translate('keywords.toast.updateDefaultNextRecording')
          : translate('keywords.toast.updateSuccess'),
      })
      return true
    })

  const remove = ({ id }: Lexicon) =>
    save(async () => {
      const request = deleteLexicon(id, scope.value)
      if (!(await attempt(request, translate('keywords.toast.deleteFailed')))) return false
      trackClick('词库-添加热词', { page_model: 1253 })
      showAppToast({ title: translate('keywords.toast.deleteSuccess') })
      return true
    })

  async function makeDefault({ id }: Lexicon) {
    const request = setDefaultLexicon(id, scope.value)
    if (!(await attempt(request, translate('keywords.toast.setDefaultFailed')))) return
    noteDefault(id)
    known.value = known.value.map((lexicon) => ({ ...lexicon, is_default: lexicon.id === id }))
    showAppToast({ title: translate('keywords.toast.setDefaultSuccess') })
  }

  /** The next personal recording looks there for it. */
  function noteDefault(id: number) {
    if (scope.value === 'personal') userInfo.default_hot_word_lexicon_id = id
  }

  /** The running recording goes on with this one. */
  async function use({ id }: Lexicon) {
    const owner = spaceIdentity()
    await switchLexicon(id)
    if (owner !== spaceIdentity() || activeLexiconId.value !== id) return
    showAppToast({ title: translate('keywords.toast.switchSuccess') })
    trackClick('词库-切换热词', { page_model: 1254 })
  }

  const operations = { load, stopLoading: loads.cancel, add, change, remove, makeDefault, use }
  return { scope, lexicons, state, isSaving, inUseId, ...operations }
}

function tellFailure(answer: ApiResponse, failure: string) {
  showAppToast({ title: failureText(answer) || failure })
}
