import { logFor } from '@/platform/log'
import { request } from '@/platform/http/request'
import { isConnected } from '@/platform/plugins/ts-networkInfo'
import { trackingTopic } from './trackingSettings'

/** What the log service keeps of an event: texts by their names. */
export type TrackingLog = Record<string, string | undefined>

const { warn, error } = logFor('common/trackingQueue', '[Tracking]')

const maxQueueSize = 100
const batchSize = 20
const flushInterval = 1300
const requestTimeout = 10_000
const firstPause = 5000
const longestPause = 60_000

const queue: TrackingLog[] = []
let timer = 0
let isSending = false
/** How long sending waits after the last failure, in ms; 0 after a success. */
let pause = 0

/** Sends the log with the next batch. Logs that wait when the app ends are lost. */
export function queueLog(log: TrackingLog) {
  if (queue.length >= maxQueueSize) {
    warn('队列已满，丢弃最早的日志')
    queue.shift()
  }
  queue.push(log)
  if (isSending) return
  if (queue.length >= batchSize && !pause) void sendBatch()
  else timer ||= setTimeout(sendBatch, flushInterval)
}

async function sendBatch() {
  clearTimeout(timer)
  isSending = true
  const batch = queue.splice(0, batchSize)
  const problem = isConnected() ? await refusalOf(batch) : 'network_offline'
  isSending = false
  pause = problem ? Math.min(pause * 2 || firstPause, longestPause) : 0
  if (problem) {
    queue.unshift(...batch)
    warn(`暂停日志发送 ${pause}ms: ${problem}`)
  }
  timer = queue.length ? setTimeout(sendBatch, pause || flushInterval) : 0
}

/** Why the log service did not take the logs. */
async function refusalOf(logs: TrackingLog[]): Promise<'no_topic' | 'send_failed' | undefined> {
  const topic = trackingTopic()
  // The remote configuration may still name one.
  if (!topic) return 'no_topic'
  const body = JSON.stringify({ Logs: logs, Source: 'app' })
  const ids = new URLSearchParams({ ProjectId: topic.projectId, TopicId: topic.topicId })
  const answer = await request({
    url: `${topic.endpoint}/WebTracks?${ids}`,
    method: 'POST',
    data: body,
    header: {
      'Content-Type': 'application/json',
      'x-tls-bodyrawsize': String(body.length),
      'X-Date': '',
      Authorization: '',
    },
    timeout: requestTimeout,
    // The status says it all. Waiting for a slow body could send the same logs twice.
    headersOnly: true,
  })
  if (answer.answered && answer.statusCode === 200) return undefined
  error('日志发送失败:', answer.answered ? `请求失败: ${answer.statusCode}` : answer.errMsg)
  return 'send_failed'
}
