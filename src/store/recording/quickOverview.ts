import { reactive } from 'vue'
import { hostFor } from '@/common/hosts'
import { currentLocale } from '@/common/i18n'
import { trackClick } from '@/common/tracking/tracking'
import { openEventStream } from '@/platform/http/eventStream'
import { logFor } from '@/platform/log'
import { updateRecord } from '../listStore'
import { storedUserToken } from '../workspaceSession'
import { uploadRecording } from './recordingEnd'
import { currentRecording } from './recordingState'

const { error } = logFor('store/recording/quickOverview')

/** The first overview of a recording that has just ended, as the service writes it. */
export const quickOverview = reactive({
  /** Markdown. */
  text: '',
  /**
   * Once it ends with a text, the record is on its way to the service. It has that text when it is whole:
   * else the service writes another one.
   */
  isGenerating: false,
})

// In ms
const redrawPeriod = 200
const patience = { start: 20000, idle: 30000, whole: 120000 }

/** The one that is summed up. */
let recording = currentRecording.value
let leaveStream = () => {}
let received = ''
let redrawTimer = 0
let startTimer = 0
let idleTimer = 0
let wholeTimer = 0

export function startQuickOverview() {
  leaveStream()
  recording = currentRecording.value
  begin()
  const query = new URLSearchParams({
    transcript_oss_key: recording.overviewOssKey,
    user_notes: recording.userNotes,
    language: currentLocale(),
  })
  let isOpen = false
  leaveStream = openEventStream({
    url: `${hostFor('api')}api/generate-notes?${query}`,
    header: { Authorization: `Bearer ${storedUserToken()}` },
    onOpen: () => (isOpen = true),
    onEvent: ({ type, data }) => {
      if (type === 'start') begin()
      else if (type === 'content') add(unescaped(data))
      else if (type === 'error') fail('sse_error_message')
      else if (endings.includes(type)) finish()
    },
    onError: (failure) => {
      error('速览 SSE 连接失败:', failure)
      fail(isOpen ? 'sse_error' : 'connect_failed')
    },
    onClose: () => fail('sse_error'),
  })
  trackClick('生成速览开始', { page_model: 26 })
}

const endings = ['complete', 'saved', 'done', 'end']

/** Events have one line, whose ends may be trimmed on the way. */
function unescaped(data: string) {
  return data.replace(/\\[ntrs]/g, (escape) => escapes[escape] ?? escape)
}

const escapes: Record<string, string> = { '\\n': '\n', '\\t': '\t', '\\r': '\r', '\\s': ' ' }

/** The service may begin again in the middle. */
function begin() {
  stopTimers()
  received = quickOverview.text = ''
  quickOverview.isGenerating = true
  startTimer = setTimeout(() => received || fail('start_timeout'), patience.start)
  wholeTimer = setTimeout(
    () => (received ? finish(false) : fail('hard_timeout_empty')),
    patience.whole,
  )
}

function add(piece: string) {
  received += piece
  redrawTimer ||= setTimeout(redraw, redrawPeriod)
  clearTimeout(idleTimer)
  // Some services forget to say that they are done, but a network that has gone is as silent.
  idleTimer = setTimeout(finish, patience.idle, false)
}

function redraw() {
  clearTimeout(redrawTimer)
  redrawTimer = 0
  // A list item of which only the bullet has come would be drawn as something else.
  quickOverview.text = received.replace(/(^|\n)[^\S\n]*[-*+•][^\S\n]*$/, '')
}

function finish(isWhole = true) {
  end(isWhole)
  trackClick('生成速览结束', { page_model: 27 })
}

/** What has arrived stays on the screen. */
function fail(reason: string) {
  end(false)
  trackClick('生成速览失败', { page_model: 28, reason })
}

function end(isWhole: boolean) {
  stopQuickOverview()
  if (!quickOverview.text) return
  if (isWhole) save()
  void uploadRecording('overview', recording)
}

function save() {
  updateRecord(recording.recordId, { ai_notes: quickOverview.text }).catch((failure: unknown) =>
    error('保存速览失败:', failure),
  )
}

/** Nobody waits for the rest any more. */
export function stopQuickOverview() {
  leaveStream()
  stopTimers()
  redraw()
  quickOverview.isGenerating = false
}

function stopTimers() {
  for (const timer of [startTimer, idleTimer, wholeTimer]) clearTimeout(timer)
}
