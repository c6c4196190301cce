import { shallowReactive } from 'vue'
import {
  deleteRecordAudioFile,
  fetchRecordDetail,
  retryRecordTranscript,
} from '@/common/detail/detailApi'
import {
  isInProgressStatus,
  parseRecordDetail,
  type RecordDetail,
} from '@/common/detail/recordDetail'
import { latestRun } from '@/common/latestRun'
import { markAudioRead } from '@/common/records/recordActionApi'
import type { DetailHost } from './detailHost'

export type DetailStatus =
  'idle' | 'loading' | 'ready' | 'unauthorized' | 'forbidden' | 'offline' | 'error'

const pollInterval = 5000

const fresh = () => ({
  status: 'idle' as DetailStatus,
  detail: null as RecordDetail | null,
  refreshing: false,
  /** Of the last load that failed. */
  error: '',
  /** Names the write that runs. */
  busy: '',
})

/** Follows one record while the service works on it. */
export function createDetailStore(host: DetailHost) {
  const state = shallowReactive(fresh())
  const runs = latestRun(host.identity)
  let recordId = ''
  let isShared = false
  let isPaused = false
  let isUnread = false
  let pollTimer = -1

  function statusOf(code: number): DetailStatus {
    if (!host.online()) return 'offline'
    if (code === 401) return 'unauthorized'
    return code === 403 || code === 404 ? 'forbidden' : 'error'
  }

  async function enter(id: string, shared: boolean, markRead = false) {
    invalidate()
    isUnread = markRead && !shared
    recordId = id
    isShared = shared
    await refresh()
  }

  async function refresh() {
    if (!recordId || state.refreshing) return
    if (!isShared && !host.loggedIn()) state.status = 'unauthorized'
    else if (!host.online()) state.status = 'offline'
    else await load()
  }

  async function load() {
    const isCurrent = runs.start()
    state.refreshing = true
    if (!state.detail) state.status = 'loading'
    const { code, data, message } = await fetchRecordDetail(recordId, isShared)
    if (!isCurrent()) return
    const detail = code === 200 ? parseRecordDetail(data) : null
    state.refreshing = false
    if (detail) Object.assign(state, { detail, status: 'ready', error: '' })
    else Object.assign(state, { status: statusOf(code), error: message || host.failedText() })
    poll()
    if (!detail || !isUnread) return
    const isRead = (await markAudioRead(detail.publicId)).code === 200
    if (isRead && isCurrent()) isUnread = false
  }

  function poll() {
    clearTimeout(pollTimer)
    const { detail } = state
    if (isPaused || !detail) return
    const statuses = [detail.taskStatus, ...detail.cards.map(({ status }) => status)]
    if (!statuses.some(isInProgressStatus)) return
    pollTimer = setTimeout(() => void refresh().then(poll), pollInterval)
  }

  async function retry(): Promise<boolean> {
    if (!state.detail?.canRetry || state.busy) return false
    state.busy = 'retry'
    const { code, message } = await retryRecordTranscript(state.detail.id)
    state.busy = ''
    if (code !== 200) host.notify(message || host.failedText())
    else await refresh()
    return code === 200
  }

  let toSilence = ''

  function prepareAudioDeletion(): boolean {
    if (isShared || !state.detail || state.busy) return false
    toSilence = state.detail.id
    return true
  }

  async function deleteAudio(): Promise<boolean> {
    if (!toSilence || toSilence !== state.detail?.id || state.busy) return false
    if (!(await host.authorize('deleteAudioFile'))) return false
    state.busy = 'delete-audio'
    const { code, message } = await deleteRecordAudioFile(toSilence)
    state.busy = ''
    if (code !== 200) host.notify(message || host.failedText())
    else await refresh()
    return code === 200
  }

  function cancelAudioDeletion() {
    toSilence = ''
  }

  function pause() {
    isPaused = true
    clearTimeout(pollTimer)
  }

  function resume() {
    isPaused = false
    poll()
  }

  function invalidate() {
    runs.cancel()
    clearTimeout(pollTimer)
    Object.assign(state, fresh())
  }

  return {
    state,
    enter,
    refresh,
    retry,
    prepareAudioDeletion,
    deleteAudio,
    cancelAudioDeletion,
    pause,
    resume,
    invalidate,
  }
}
