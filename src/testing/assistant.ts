/*
 * Plays the agent service in memory, so that a session can be tested without a network. The
 * session gets `hooks`; its requests pass through `calls`, which applies the losses and delays set
 * in `world` and reads or changes the maps of conversations and tasks. Sending a message only
 * creates a running task. The test then drives that task with `say` and `finish`, whose events go
 * into one log and to the open streams. `cut` and `reconnect` switch the network, and a stream
 * opened later replays from the log what it missed.
 */
import { reactive } from 'vue'
import type { AgentApi, AgentTaskBody } from '@/common/agent/agentApi'
import type { TaskEvent, TaskEventHandlers } from '@/common/agent/taskEvents'
import type { ApiResponse } from '@/common/request'
import { sleep } from '@/platform/sleep'
import type { AgentSessionHooks } from '@/store/agent/sessionCore'

interface Task {
  task_id: string
  conversation_id: string
  status: string
  steps: object[]
  input_text: string
  resources: object[]
}

type Message = Record<string, unknown> & { task_id: string }
type Interaction = Record<string, unknown> & { interaction_id: string }

const ok = (data: unknown = {}): ApiResponse => ({ code: 200, message: '', data })
const lost: ApiResponse = { code: -1, message: 'request:fail', data: null }
const gone: ApiResponse = { code: 404, message: 'Not found', data: null }

/** An assistant whose words and troubles the test decides. It remembers what arrived. */
export function scriptedAssistant() {
  const conversations = new Map<string, { title: string; messages: Message[] }>()
  // Kept apart from `conversations`, because `messagesOf` makes an entry for an id it doesn't
  // know: only this set tells a deleted conversation from a new one.
  const deleted = new Set<string>()
  const tasks = new Map<string, Task>()
  /** What each task asks of the user. */
  const asked = new Map<string, Interaction[]>()
  const replies: object[] = []
  // One log for all tasks, in the order told; `of` says whose an event is.
  const events: (TaskEvent & { of: string })[] = []
  const streams = new Set<{ taskId: string; handlers: TaskEventHandlers }>()
  const owner = {
    key: '1',
    cacheScope: 'here',
    token: 'token',
    server: 'server',
    loggedIn: true,
    ready: true,
  }
  const world = {
    owner,
    isOnline: true,
    /** By request. "question": it never arrives. "answer": it does, and the phone doesn't hear of it. */
    loses: {} as Partial<Record<string, 'question' | 'answer'>>,
    /** In ms, until the phone has the answer. By request. */
    takes: {} as Partial<Record<string, number>>,
    authorize: async () => {},
    requests: [] as string[],
    tracked: [] as string[],
  }

  /** Everything asked goes through here: that is where networks fail. */
  const calls =
    <Given extends unknown[]>(name: string, answer: (...given: Given) => ApiResponse) =>
    async (...given: [owner: unknown, ...Given]) => {
      // Noted before any loss is applied, so a request that never arrives is listed too.
      world.requests.push(name)
      const [, ...rest] = given
      const arrives = world.isOnline && world.loses[name] !== 'question'
      // The answer runs at once, before any delay, so its changes are made even if the reply is
      // lost afterwards.
      const reply = arrives ? answer(...rest) : lost
      await Promise.resolve()
      if (world.takes[name]) await sleep(world.takes[name])
      // Looked at again after the wait: a phone that went offline in the meantime gets `lost`,
      // although the request took effect.
      return world.loses[name] === 'answer' || !world.isOnline ? lost : reply
    }

  function ask(body: Omit<AgentTaskBody, 'mode' | 'options'>): ApiResponse {
    // Without a conversation, one is named after the recording session, so later questions with
    // the same session id land in it too.
    const conversation_id = body.conversation_id ?? `of ${body.recording_session_id}`
    if (deleted.has(conversation_id)) return gone
    const task_id = `task${tasks.size + 1}`
    const messages = messagesOf(conversation_id)
    const message_id = `message${task_id}`
    const { input_text, resources } = body
    messages.push({ message_id, task_id, role: 'user', content: input_text })
    const task = { task_id, conversation_id, status: 'running', steps: [], input_text }
    tasks.set(task_id, { ...task, resources: [...resources] })
    return ok({ task_id, conversation_id, message_id })
  }

  function remove(id: string) {
    conversations.delete(id)
    deleted.add(id)
  }

  function messagesOf(id: string) {
    // An unknown id gets an untitled conversation, stored at once, so that what callers push into
    // the returned list is kept.
    const known = conversations.get(id) ?? { title: '', messages: [] }
    conversations.set(id, known)
    return known.messages
  }

  const latestOf = (id: string) =>
    [...tasks.values()].findLast(({ conversation_id }) => conversation_id === id)

  // Page 1 is the newest. Of five entries at size 2, page 1 holds the last two, page 2 the two
  // before, page 3 only the first, and page 4 nothing. The bounds stop at 0 because `slice` would
  // count negative ones from the end.
  const page = <Entry>(entries: Entry[], number: number, size: number) =>
    entries.slice(
      Math.max(0, entries.length - number * size),
      Math.max(0, entries.length - (number - 1) * size),
    )

  const api = {
    models: calls('models', () =>
      ok({ models: [{ model_code: 'one' }], web_search_enabled: true }),
    ),
    create: calls('create', (title: string) => {
      const conversation_id = `conversation${conversations.size + 1}`
      conversations.set(conversation_id, { title, messages: [] })
      return ok({ conversation_id, title })
    }),
    send: calls('send', ask),
    messages: calls('messages', (_context: unknown, id: string, number: number, size: number) =>
      deleted.has(id) ? gone : ok({ items: page(messagesOf(id), number, size) }),
    ),
    tasks: calls('tasks', (id: string) => ok({ items: [latestOf(id)].filter(Boolean) })),
    task: calls('task', (id: string) => {
      const task = tasks.get(id)
      return deleted.has(task?.conversation_id ?? '') ? gone : ok(task)
    }),
    cancel: calls('cancel', (id: string) => {
      // For an unknown id the change goes to a throwaway object and the answer is still `ok`. No
      // event is told, so open streams don't hear of it.
      Object.assign(tasks.get(id) ?? {}, { status: 'cancelled' })
      return ok()
    }),
    conversations: calls('conversations', () =>
      ok({
        items: [...conversations].map(([conversation_id, { title }]) => ({
          conversation_id,
          title,
        })),
      }),
    ),
    remove: calls('remove', (id: string) => ok(remove(id))),
    rename: calls('rename', (id: string, title: string) => {
      Object.assign(conversations.get(id) ?? {}, { title })
      return ok()
    }),
    interactions: calls('interactions', (id: string) => ok({ items: asked.get(id) ?? [] })),
    replyInteraction: calls('reply', (taskId: string, id: string, reply: { action: string }) => {
      replies.push(reply)
      const interaction = asked.get(taskId)?.find(({ interaction_id }) => interaction_id === id)
      Object.assign(interaction ?? {}, { status: 'answered' })
      return ok({ interaction })
    }),
    artifacts: calls('artifacts', () => ok({ items: [] })),
    resources: calls('resources', () => ok({ items: [] })),
  }

  const hooks: AgentSessionHooks = {
    track: (event) => void world.tracked.push(event),
    // A copy, so that changing `world.owner` later leaves an owner handed out earlier as it was.
    owner: () => ({ ...world.owner }),
    online: () => world.isOnline,
    locale: () => 'en-US',
    inputPreferences: reactive({
      thinkingStrength: 'fast',
      modelCode: '',
      voiceMode: false,
      persistMode() {},
      persistModel() {},
      persistVoiceMode() {},
    }),
    webSearchPreference: reactive({ enabled: true, persist() {} }),
    api: api as unknown as AgentApi,
    stream(_owner, taskId, lastEventId, handlers) {
      const stream = { taskId, handlers }
      if (!world.isOnline) setTimeout(handlers.error)
      else {
        streams.add(stream)
        // Waits a turn, so that the caller has the closing function before the stream opens. If it
        // was closed or cut by then, it stays silent.
        setTimeout(() => {
          if (!streams.has(stream)) return
          handlers.open()
          // `event3` sits at 2, so the replay begins at 3, with `event4`. An id that isn't in the
          // log gives -1 + 1 = 0, which replays from the start.
          const from = events.findIndex(({ id }) => id === lastEventId) + 1
          for (const event of events.slice(from)) if (event.of === taskId) handlers.event(event)
        })
      }
      return () => streams.delete(stream)
    },
    denied: async () => {},
    authorize: () => world.authorize(),
  }

  function tell(taskId: string, event: Omit<TaskEvent & object, 'id'>) {
    const whole = { ...event, id: `event${events.length + 1}`, of: taskId } as (typeof events)[0]
    // Logged before it is delivered, so streams opened afterwards can still replay it.
    events.push(whole)
    for (const stream of streams) if (stream.taskId === taskId) stream.handlers.event(whole)
  }

  return {
    world,
    hooks,
    conversations,
    tasks,
    asked,
    replies,
    streams,
    /** On another phone of the same user. */
    ask: (conversation_id: string, input_text: string) =>
      ask({ conversation_id, input_text, resources: [] }),
    remove,
    say: (taskId: string, text: string) => tell(taskId, { kind: 'answer', text } as never),
    /** The answer becomes a message, and the stream tells the end. */
    finish(taskId: string) {
      const task = tasks.get(taskId)
      if (!task) throw new Error(`no ${taskId}`)
      // Status and message are in place before the event goes out, so a listener that asks for
      // them on hearing the end finds them.
      task.status = 'success'
      const said = events.filter((event) => event.of === taskId && event.kind === 'answer')
      const content = said.map((event) => ('text' in event ? event.text : '')).join('')
      messagesOf(task.conversation_id).push({
        message_id: `answer${taskId}`,
        task_id: taskId,
        role: 'assistant',
        message_type: 'task_result',
        content,
      })
      const { conversation_id: conversationId, status } = task
      const told = { id: taskId, conversationId, status, error: '', createdAt: '' }
      tell(taskId, { kind: 'task', task: told } as never)
    },
    /** The network goes away, with all that comes over it. */
    cut() {
      // The error handlers run in a later turn, when a stream opened from one of them fails as
      // well.
      world.isOnline = false
      for (const { handlers } of streams) setTimeout(handlers.error)
      streams.clear()
    },
    // Opens no stream again: the session has to ask for one, with the last event it knows.
    reconnect: () => void (world.isOnline = true),
  }
}
