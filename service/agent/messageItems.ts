import { latestTime, type AgentConversation } from '../data/agentConversations.ts'
import { agentFile } from '../data/agentFiles.ts'
import { isAnswered, progressAt } from '../data/agentProgress.ts'
import { worksOf, type AgentTask, type TaskResource } from '../data/agentTasks.ts'
import { records } from '../data/records.ts'
import type { World } from '../world.ts'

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

/** Gives the messages of a task. A page has few of those of a long conversation. */
export function messagesOf(task: AgentTask): ((world: World) => object)[] {
  const question = (world: World) => questionItem(world, task)
  return isAnswered(task) ? [question, (world) => answerItem(world, task)] : [question]
}

function questionItem(world: World, task: AgentTask) {
  return {
    message_id: questionId(task),
    task_id: task.id,
    role: 'user',
    content: task.question,
    created_at: timeText(task.startedAt),
    message_type: 'question',
    feedback: 0,
    attachments_json: task.resources.map((resource) => resourceItem(world, resource)),
    suggested_questions: [],
  }
}

function answerItem(world: World, task: AgentTask) {
  const { answer, finishedAt = task.startedAt, status } = progressAt(task)
  return {
    message_id: questionId(task).replace('msg', 'ans'),
    task_id: task.id,
    role: 'assistant',
    content: answer,
    created_at: timeText(finishedAt),
    message_type: 'task_result',
    feedback: task.feedback,
    attachments_json: artifactItems(world, task),
    suggested_questions: status === 'success' ? worksOf(task).at(-1)?.questions : [],
  }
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
  const { id, name, type, size, createdAt, artifactType } = file
  return {
    ...(artifactType && { artifact_type: artifactType }),
    ...(artifactType === 'chart' && { content_type: artifactType }),
    artifact_public_id: id,
    file_name: name,
    mime_type: type,
    file_size: size,
    version: 1,
    created_at: timeText(createdAt),
  }
}

/** The files that a task has made so far. */
export function artifactItems(world: World, task: AgentTask, progress = progressAt(task)) {
  let last = 0
  return worksOf(task).flatMap(({ steps, files = [] }) => {
    last += steps.length
    const isMade = steps.length === 0 || progress.steps[last - 1]?.finishedAt !== undefined
    return isMade
      ? files.flatMap((id) => {
          const file = agentFile(world, id)
          return file ? { type: 'artifact', title: file.name, ...fileItem(file) } : []
        })
      : []
  })
}

export function timeText(time: number) {
  return new Date(time).toISOString()
}
