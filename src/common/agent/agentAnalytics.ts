/*
 * Turns what happens in the assistant into tracking events. trackAgentEvent looks up the event's
 * number and name in the table, has typeOf choose its type, adds the space and the source, and
 * passes it all to track. buildInteractionTrackProps prepares the properties of an event about an
 * interaction, with more detail when a part of a recording would change. The ids of interactions
 * already shown are kept at module level, so every caller shares them.
 */
import { teamSession } from '@/store/workspaceSession'
import { track, type TrackingEvent } from '../tracking/tracking'
import type { AgentInteraction } from './agentInteractions'

/** Numbers and names of what is told about the use of the assistant. */
const agentEventTable = {
  taskResult: [1375, 'Agent任务结束'],
  entry: [1376, 'Agent入口点击'],
  pageView: [1377, 'Agent页面浏览'],
  newConversation: [1378, 'Agent新建会话点击'],
  conversationCreated: [1379, 'Agent会话创建成功'],
  conversationOpened: [1380, 'Agent打开历史会话'],
  conversationRenamed: [1381, 'Agent会话重命名'],
  conversationDeleted: [1382, 'Agent会话删除'],
  historyToggle: [1383, 'Agent历史列表操作'],
  suggestion: [1384, 'Agent建议问题选择'],
  submit: [1385, 'Agent提交问题'],
  taskCreated: [1386, 'Agent任务创建结果'],
  stop: [1387, 'Agent停止任务'],
  stopResult: [1388, 'Agent停止请求结果'],
  regenerate: [1389, 'Agent重新生成'],
  timeline: [1390, 'Agent任务过程查看'],
  connectionState: [1391, 'Agent任务连接异常'],
  resourcePicker: [1392, 'Agent打开资源选择'],
  referenceAdded: [1393, 'Agent添加引用'],
  referenceRemoved: [1394, 'Agent移除引用'],
  referenceLimited: [1395, 'Agent引用受限'],
  uploadStarted: [1396, 'Agent上传开始'],
  uploadResult: [1397, 'Agent上传结果'],
  uploadRemoved: [1398, 'Agent移除上传文件'],
  answerCopied: [1399, 'Agent回答复制'],
  feedback: [1400, 'Agent回答反馈'],
  citationView: [1401, 'Agent来源查看'],
  citationJump: [1402, 'Agent来源跳转'],
  filePanel: [1403, 'Agent文件面板操作'],
  artifactPreview: [1404, 'Agent产物预览'],
  artifactDownload: [1405, 'Agent产物下载'],
  recordingOpen: [1407, 'Agent打开引用录音'],
  interactionShown: [1408, 'Agent交互卡片展示'],
  interactionEdit: [1409, 'Agent交互内容编辑'],
  interactionAction: [1410, 'Agent交互操作'],
  interactionResult: [1411, 'Agent交互操作结果'],
  executionResult: [1412, 'Agent内容执行结果'],
  interactionView: [1413, 'Agent交互详情查看'],
  setting: [1414, 'Agent输入设置变更'],
  voiceStart: [1415, 'Agent语音输入开始'],
  voiceEnd: [1416, 'Agent语音输入结束'],
} as const

export type AgentEvent = keyof typeof agentEventTable

/** They tell what came of something, not what the user did. */
const agentResultEvents = new Set<AgentEvent>([
  'taskResult',
  'taskCreated',
  'uploadResult',
  'interactionResult',
  'executionResult',
])

/** Where the assistant was used: its own tab or that of a recording, and the way there. */
export type AgentEventSource = 'agent' | 'home' | 'recording' | 'detail'

/**
 * Nothing here takes an id out again, so an interaction that is drawn anew counts once for as long
 * as the module stays loaded.
 */
const shownInteractionIds = new Set<string>()

export function trackAgentEvent(
  source: AgentEventSource,
  event: AgentEvent,
  properties: Record<string, unknown> = {},
) {
  const { interaction_id } = properties
  // Without a string id there is nothing to compare, so such an event is sent each time.
  if (event === 'interactionShown' && typeof interaction_id === 'string') {
    if (shownInteractionIds.has(interaction_id)) return
    shownInteractionIds.add(interaction_id)
  }
  const [code, eventName] = agentEventTable[event]
  const workspace_type = teamSession.teamId ? 'team' : 'personal'
  // Only undefined is dropped; false, 0, "" and null are sent. An undefined source thus can't
  // cover the one set below.
  const given = Object.entries(properties).filter(([, value]) => value !== undefined)
  // Later entries win: the caller's properties may replace workspace_type and source, but
  // page_model is the table's number in any case.
  track({
    eventType: typeOf(event),
    eventName,
    properties: { workspace_type, source, ...Object.fromEntries(given), page_model: code },
  })
}

function typeOf(event: AgentEvent): TrackingEvent['eventType'] {
  if (event === 'pageView') return 'page_view'
  return agentResultEvents.has(event) ? 'user_action' : 'button_click'
}

/** What every event about one interaction tells. */
export function buildInteractionTrackProps(interaction: AgentInteraction) {
  const { taskId, id, capability, kind } = interaction
  return {
    task_id: taskId,
    interaction_id: id,
    interaction_type: capability || (kind === 'docs' ? 'docs_sync' : kind),
    ...changeProperties(interaction),
  }
}

function changeProperties(interaction: AgentInteraction) {
  const { capability, resourceRef, operation, operationId, receipt } = interaction
  const isSummary = capability === 'system_summary_apply'
  if (!isSummary && capability !== 'system_module_apply') return {}
  const [, module = 'unknown'] = recordModule.exec(resourceRef) ?? []
  return {
    module_type: isSummary ? 'summary' : module,
    operation: operation || (isSummary ? 'replace_content' : 'unknown'),
    operation_id: operationId ?? receipt?.operationId,
  }
}

const recordModule = /^audio:[^:]+:(summary|transcript|todos|mindmap|notes|comments)$/
