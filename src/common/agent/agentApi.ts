/*
 * Builds the assistant's requests and sends them for one owner. Each entry of AgentApi puts
 * together a path and data, and passes them to authorisedAgentRequest, mostly by way of get or
 * post. That function checks the token and the owner before it calls apiRequest. Entries that
 * depend on a recording's public id check it first and answer with noRecording if it is unusable.
 * Refusals made here have the shape of a service reply, so callers handle both in the same way.
 */
import { isAgentOwnerCurrent, type AgentOwner } from '@/store/agent/agentOwner'
import type { AgentContext } from '@/store/agent/agentSession'
import { effectiveAuthToken } from '@/store/workspaceSession'
import { idInPath } from '../ids'
import { apiRequest, type ApiRequestOptions, type ApiResponse } from '../request'
import type { AgentResourceKind } from './agentRecords'
import { toAudioPublicId } from './agentValues'

/** A question as the service takes it. */
export interface AgentTaskBody {
  /** Of a running recording, which has no conversation of its own before the first question. */
  recording_session_id?: string
  conversation_id?: string
  input_text: string
  /**
   * May be empty. If one entry fails isReadable, send holds back the whole question.
   */
  resources: readonly (AudioReference | FileReference)[]
  mode: 'agent'
  model_code?: string
  options: {
    thinking_strength: 'fast' | 'deep'
    locale: string
    module_context: true
    web_search_enabled: boolean
  }
}

/**
 * Names a recording by resource_public_ref, where a file has resource_ref. isReadable tells the
 * two apart by that field.
 */
export interface AudioReference {
  resource_type: 'audio'
  resource_public_ref: string
  title: string
  is_primary: boolean
}

export interface FileReference {
  resource_type: Exclude<AgentResourceKind, 'audio'>
  resource_ref: string
  title: string
}

/**
 * Every request of the assistant goes out here, with the token that the space has by then. For an
 * owner who is no longer there nothing is sent, nor sent again.
 */
export async function authorisedAgentRequest(
  owner: AgentOwner,
  request: ApiRequestOptions,
): Promise<ApiResponse> {
  // A function rather than a value, because the owner can change while the request is under way.
  // apiRequest gets it too and can ask again later.
  const isWanted = () => isAgentOwnerCurrent(owner)
  // toAgentFailure turns code 401 into "login". The empty message leaves the wording to the
  // screens.
  if (!effectiveAuthToken() || !isWanted()) return { code: 401, message: '', data: null }
  return apiRequest({ ...request, isWanted })
}

/**
 * One object shared by all refusals below, so nobody may change it.
 */
const noRecording: ApiResponse = { code: 422, message: 'Missing audio public ID', data: null }

const get = (owner: AgentOwner, url: string, data?: object) =>
  authorisedAgentRequest(owner, { url, method: 'GET', data })
/**
 * Without data an empty object is the body, as cancel does it.
 */
const post = (owner: AgentOwner, url: string, data: object = {}) =>
  authorisedAgentRequest(owner, { url, method: 'POST', data })

/**
 * Ids go through idInPath wherever they become part of a path. A new endpoint should use these
 * helpers or call it itself.
 */
const task = (taskId: string) => `api/agent/tasks/${idInPath(taskId)}`
const conversation = (id: string) => `api/agent/conversations/${idInPath(id)}`
const artifact = (id: string) => `api/agent/artifacts/${idInPath(id)}`
const interaction = (taskId: string, id: string) => `${task(taskId)}/interactions/${idInPath(id)}`

/** The assistant's endpoints. A session can be given a table of its own that wraps some of them. */
export const AgentApi = {
  citation: (owner: AgentOwner, taskId: string, citationId: string) =>
    get(owner, `${task(taskId)}/citations/${idInPath(citationId)}`),
  citationTodo: (owner: AgentOwner, audioPublicId: string, todoId: string) =>
    get(owner, `api/agent/recordings/${idInPath(audioPublicId)}/modules/todos`, {
      todo_id: todoId,
    }),
  // An undefined or empty `before` is left out altogether, which asks for the first 30 rows
  // without a cursor.
  interactions: (owner: AgentOwner, taskId: string, before?: string) =>
    get(owner, `${task(taskId)}/interactions`, { limit: 30, ...(before && { before }) }),
  replyInteraction: (owner: AgentOwner, taskId: string, interactionId: string, reply: object) =>
    post(owner, `${interaction(taskId, interactionId)}/reply`, reply),
  confirmLegacy: (owner: AgentOwner, taskId: string, confirmationId: string, action: string) =>
    post(owner, `${task(taskId)}/confirm`, { confirmation_id: confirmationId, action }),
  models: (owner: AgentOwner) => get(owner, 'api/agent/models'),
  resources: (owner: AgentOwner, conversationId: string) =>
    get(owner, `${conversation(conversationId)}/resources`, { view: 'panel' }),
  artifacts: (owner: AgentOwner, conversationId: string) =>
    get(owner, `${conversation(conversationId)}/artifacts`),
  artifact: (owner: AgentOwner, artifactId: string) => get(owner, artifact(artifactId)),
  artifactPreview: (
    owner: AgentOwner,
    artifactId: string,
    disposition: 'inline' | 'attachment' = 'inline',
  ) => get(owner, `${artifact(artifactId)}/download`, { disposition }),
  // get and post cover just their own methods, so PUT, PATCH and DELETE call
  // authorisedAgentRequest directly. The value 0 is sent like the others.
  feedback: (owner: AgentOwner, taskId: string, value: 1 | -1 | 0) =>
    authorisedAgentRequest(owner, {
      url: `${task(taskId)}/feedback`,
      method: 'PUT',
      data: { feedback: value },
    }),
  create: (owner: AgentOwner, title: string) => post(owner, 'api/agent/conversations', { title }),
  async send(owner: AgentOwner, body: AgentTaskBody) {
    // `every` is true for an empty list, so a question without resources goes out.
    return body.resources.every(isReadable) ? post(owner, 'api/agent/tasks', body) : noRecording
  },
  messages: (
    owner: AgentOwner,
    context: AgentContext,
    conversationId: string,
    page: number,
    pageSize: number,
  ) => {
    // A running recording's messages are found by its session, and conversationId is then not
    // used.
    const place =
      context.kind === 'recording'
        ? `api/agent/recording-sessions/${idInPath(context.recordingSessionId)}`
        : conversation(conversationId)
    return get(owner, `${place}/messages`, { page, page_size: pageSize })
  },
  async conversations(owner: AgentOwner, context: AgentContext, page: number) {
    const isOfRecord = context.kind === 'audio'
    // Without this check, a recording's chat with an unusable id would still ask for a list of
    // type single_audio.
    if (isOfRecord && !toAudioPublicId(context.audioPublicId)) return noRecording
    return get(owner, 'api/agent/conversations', {
      page,
      page_size: 20,
      context_type: isOfRecord ? 'single_audio' : 'global',
      ...(isOfRecord && { context_public_ref: context.audioPublicId }),
    })
  },
  /** The latest one. */
  tasks: (owner: AgentOwner, conversationId: string) =>
    get(owner, 'api/agent/tasks', { conversation_id: conversationId, page: 1, page_size: 1 }),
  task: (owner: AgentOwner, taskId: string) => get(owner, task(taskId)),
  step: (owner: AgentOwner, taskId: string, stepId: string) =>
    get(owner, `${task(taskId)}/steps/${idInPath(stepId)}`),
  cancel: (owner: AgentOwner, taskId: string) => post(owner, `${task(taskId)}/cancel`),
  rename: (owner: AgentOwner, conversationId: string, title: string) =>
    authorisedAgentRequest(owner, {
      url: conversation(conversationId),
      method: 'PATCH',
      data: { title },
    }),
  remove: (owner: AgentOwner, conversationId: string) =>
    authorisedAgentRequest(owner, { url: conversation(conversationId), method: 'DELETE' }),
  audio: (owner: AgentOwner, page: number, filename = '') =>
    get(owner, 'api/audio-list/simple', { page, page_size: 20, filename, folder_id: 0 }),
  // The path takes the id as toAudioPublicId returns it. singleAudio uses that function as a test
  // and sends the id as it was given.
  async audioDetail(owner: AgentOwner, audioPublicId: string) {
    const id = toAudioPublicId(audioPublicId)
    return id ? get(owner, `api/audio-detail/${idInPath(id)}`) : noRecording
  },
  async singleAudio(owner: AgentOwner, audioPublicId: string, forceNew = true) {
    const data = { audio_public_id: audioPublicId, force_new: forceNew }
    const url = 'api/agent/conversations/single-audio'
    return toAudioPublicId(audioPublicId) ? post(owner, url, data) : noRecording
  },
}

/**
 * A table that wraps some entries can be checked against this type, so a changed signature here
 * shows up there as a type error.
 */
export type AgentApi = typeof AgentApi

/** Recordings go by their public id alone. */
function isReadable(resource: AudioReference | FileReference): boolean {
  // Other kinds pass unchecked. An audio or video entry with a resource_ref is refused even if
  // that field holds a good id, and one without it needs a usable resource_public_ref.
  if (!['audio', 'video'].includes(resource.resource_type)) return true
  return !('resource_ref' in resource) && toAudioPublicId(resource.resource_public_ref) !== ''
}
