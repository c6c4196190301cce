import { latestTime, type AgentConversation } from '../data/agentConversations.ts'
import { agentFile } from '../data/agentFiles.ts'
import type { AgentTask, TaskResource } from '../data/agentTasks.ts'
import { records } from '../data/records.ts'
import type { World } from '../world.ts'
import { progressAt } from '../data/agentProgress.ts'

export function conversationItem(conversation: AgentConversation) {
  const { id, record, title, createdAt } = conversation
  return {
    conversation_id: id,
    title,
    context_type: record ? 'single_audio' : 'global',
    context_public_ref: record,
    created_at: timeText(createdAt),
    last_message_at: timeText(latestTime(conversation)),
  }
}

/** The question, and once all is over what was answered. */
export function messageItems(world: World, task: AgentTask) {
  const { startedAt, feedback, work, resources } = task
  const { answer, finishedAt, status } = progressAt(task)
  const known = { task_id: task.id }
  const question = {
    ...known,
    message_id: questionId(task),
    role: 'user',
    content: task.question,
    created_at: timeText(startedAt),
    message_type: 'question',
    feedback: 0,
    attachments_json: resources.map((resource) => resourceItem(world, resource)),
    suggested_questions: [],
  }
  if (finishedAt === undefined || !answer) return [question]
  return [
    question,
    {
      ...known,
      message_id: questionId(task).replace('msg', 'ans'),
      role: 'assistant',
      content: answer,
      created_at: timeText(finishedAt),
      message_type: 'task_result',
      feedback,
      attachments_json: [],
      suggested_questions: status === 'success' ? (work?.questions ?? []) : [],
    },
  ]
}

export function questionId({ id }: AgentTask) {
  return id.replace('tsk', 'msg')
}

/** Something that a question refers to, as all lists show it. */
export function resourceItem(world: World, { kind, id, title, isPrimary }: TaskResource) {
  const known = { type: kind, resource_type: kind, ref: id, public_id: id, title }
  if (kind === 'audio') {
    const record = records(world).get(id)
    const times = record && { created_at: timeText(record.createdAt), duration: record.duration }
    return { ...known, is_primary: isPrimary, ...times }
  }
  return { ...known, ...fileItem(agentFile(world, id)) }
}

export function fileItem(file: ReturnType<typeof agentFile>) {
  if (!file) return {}
  const { id, name, type, size, createdAt } = file
  return {
    artifact_public_id: id,
    file_name: name,
    mime_type: type,
    file_size: size,
    version: 1,
    created_at: timeText(createdAt),
  }
}

export function timeText(time: number) {
  return new Date(time).toISOString()
}
