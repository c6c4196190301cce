/*
 * Finds the sources an answer cites and turns one of them into a preview. The stored citation
 * supplies the ids and the fallback values, while the service supplies the present state and a
 * link that is read for record, time and to-do. To-dos can take a second request when the link has
 * only a number. After each wait the visit and the conversation are checked, so that nothing is
 * shown for a place the user has left.
 */
import { arrivingAnswer } from '@/common/agent/agentMessages'
import type { AgentCitation } from '@/common/agent/agentRecords'
import { toAudioPublicId } from '@/common/agent/agentValues'
import { parseCitationAnchor, parseTodoCitationId } from '@/common/agent/citationAnchors'
import { coerceObject, coerceString, isJsonObject } from '@/common/json'
import type { ApiResponse } from '@/common/request'
import type { AgentSession, CitationPreview } from './agentSession'
import { findMessage, findQuestion, type SessionCore } from './sessionCore'

/** The sources of the answers, as they are by now. */
export function createSessionCitations(core: SessionCore) {
  const { state, hooks } = core

  function messageCitations(messageId: string): readonly AgentCitation[] {
    // An answer still arriving may not be among the messages yet, so it is recognised by the id
    // made from the running task.
    const arriving = arrivingAnswer(state.task?.id ?? '')
    const message =
      findMessage(state, messageId) ?? (arriving.id === messageId ? arriving : undefined)
    if (message?.role !== 'assistant') return []
    const { citations, taskId } = message
    // Without citations of its own the message falls back to those of its task: the running one if
    // it is the same, else the one kept with the question.
    const task = state.task?.id === taskId ? state.task : findQuestion(state, taskId)?.process
    return citations ?? task?.citations ?? []
  }

  const resolveCitation: AgentSession['resolveCitation'] = async ({ messageId, citation }) => {
    const isHere = core.visit()
    const { conversationId } = state
    const isCurrent = () => isHere() && state.conversationId === conversationId
    // Only the ids of the given citation are used; its content comes from the state.
    const cited = messageCitations(messageId).find(
      ({ id, taskId }) => id === citation.id && taskId === citation.taskId,
    )
    if (!cited) throw new Error('Source unavailable')
    const { title, quote, audioPublicId } = cited
    // Nothing to ask the service about, so the stored values do, even without network.
    if (!cited.resourceRef) return { status: 'ready', title, quote, audioPublicId }
    if (!hooks.online()) throw new Error('Source unavailable')

    const reply = await hooks.api.citation(core.owner(), cited.taskId, cited.id)
    if (!isCurrent()) throw new Error('Source changed')
    const source = coerceObject(reply.data)
    // Any status but ready and stale becomes unavailable, and the stored quote is held back too.
    if (reply.code !== 200 || source.status !== 'ready') {
      const status = source.status === 'stale' ? 'stale' : 'unavailable'
      return { status, title: '', quote: '', audioPublicId: '' }
    }
    const preview = readPreview(cited, source)
    if (cited.module !== 'todos') return preview
    const found = await findTodo(preview, linkOf(source).query.get('todo'))
    if (!isCurrent()) throw new Error('Source changed')
    return found
  }

  /** Older answers name a to-do by its number, which the record alone can tell. */
  async function findTodo(preview: CitationPreview, named: unknown): Promise<CitationPreview> {
    const todoId = parseTodoCitationId(named)
    if (!todoId) return preview
    const todo = readTodo(preview.quote)
    const { audioPublicId } = preview
    if (todoId.startsWith('tdo_')) return { ...preview, todo, todoId }
    const reply =
      audioPublicId && (await hooks.api.citationTodo(core.owner(), audioPublicId, todoId))
    // Without a recording to ask about, the to-do still shows its text but has no id.
    return { ...preview, todo, todoId: reply ? readTodoId(reply, todoId) : undefined }
  }

  return { messageCitations, resolveCitation }
}

function readPreview(cited: AgentCitation, source: Record<string, unknown>): CitationPreview {
  const { recordId, query } = linkOf(source)
  const [time, sentence, channel] = ['t', 'sentence', 'channel'].map(
    (name) => query.get(name) ?? undefined,
  )
  const anchor = cited.module === 'transcript' ? parseCitationAnchor(time, sentence, channel) : null
  // An empty title or quote from the service is kept; the cited one stands in only when the field
  // is no string.
  return {
    status: 'ready',
    title: typeof source.title === 'string' ? source.title : cited.title,
    quote: typeof source.quote === 'string' ? source.quote : cited.quote,
    audioPublicId: toAudioPublicId(recordId) || cited.audioPublicId,
    ...(anchor && { transcriptAnchor: anchor }),
  }
}

/** Where the source is in the service's own pages. */
function linkOf({ href }: Record<string, unknown>) {
  // For /detail/aud_2?t=12000&sentence=5#end the record is aud_2 and the query t=12000&sentence=5.
  // Anything of another form gives an empty record and query.
  const [, recordId = '', query = ''] =
    /^\/detail\/([^/?#]+)(?:\?([^#]*))?(?:#.*)?$/.exec(coerceString(href)) ?? []
  return { recordId, query: new URLSearchParams(query) }
}

/** Its first line is what is to be done. */
function readTodo(quote: string): CitationPreview['todo'] {
  const [first = '', ...rest] = quote.split('\n')
  const todo = { title: first.trim(), description: rest.join('\n').trim() }
  return todo.title || todo.description ? todo : undefined
}

function readTodoId({ code, data }: ApiResponse, named: string): string | undefined {
  const { items } = coerceObject(coerceObject(data).content)
  const [item, ...others] = code === 200 && Array.isArray(items) ? items : []
  if (!isJsonObject(item) || others.length) return undefined
  // A missing id leaves the number in use, while one that is present but of another form gives
  // none.
  if (!Object.hasOwn(item, 'public_id')) return named
  const id = coerceString(item.public_id)
  return id.startsWith('tdo_') ? id : undefined
}
