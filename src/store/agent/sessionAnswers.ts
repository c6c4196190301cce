/*
 * Saves ratings of answers and fetches the details of single steps, writing both into the shared
 * session state. Each of the two takes a visit before it asks, and drops the reply if the user has
 * moved on by the time it comes.
 */
import { markRaw } from 'vue'
import { isStepOver, mergeAgentStep } from '@/common/agent/agentMerge'
import type { AgentStep } from '@/common/agent/agentRecords'
import { parseAgentStep } from '@/common/agent/agentTasks'
import type { AgentSession } from './agentSession'
import { findMessage, findQuestion, type SessionCore } from './sessionCore'

const ratings = { 1: 'like', [-1]: 'dislike', 0: 'cancel' } as const

/** What the user thinks of the answers, and wants to know of their steps. */
export function createSessionAnswers(core: SessionCore) {
  const { state, hooks } = core
  const canAsk = () => core.owner().ready && hooks.online()

  /** The same rating again takes it back. False when it could not be saved. */
  const rateAnswer: AgentSession['rateAnswer'] = async ({ messageId, value }) => {
    const message = findMessage(state, messageId)
    const isAnswer = message?.role === 'assistant' && message.messageType === 'task_result'
    // Counts as done where there is nothing to rate or a rating is still being saved, so no second
    // request overtakes the first.
    if (!isAnswer || !message.taskId || message.feedbackPending) return true
    if (!canAsk()) return false
    const isCurrent = core.visit()
    const { taskId } = message
    // Pressing like on a liked answer sends 0, pressing dislike on it sends -1.
    const feedback = message.feedback === value ? 0 : value
    message.feedbackPending = true
    const send = () => hooks.api.feedback(core.owner(), taskId, feedback)
    const reply = await core.write({ name: `agentFeedback:${taskId}` }, send)
    if (!isCurrent()) return true
    message.feedbackPending = false
    if (reply?.code !== 200) return false
    message.feedback = feedback
    core.track('feedback', { task_id: taskId, feedback: ratings[feedback] })
    return true
  }

  const loadStepDetail: AgentSession['loadStepDetail'] = async ({ taskId, stepId }) => {
    const findStep = () =>
      findQuestion(state, taskId)?.process?.steps?.find(({ id }) => id === stepId)
    const step = findStep()
    if (!step || step.detailLoading || step.detailLoaded) return

    const isCurrent = core.visit()
    // Looks everything up anew on each call, because the question's process and its steps may have
    // been replaced during the wait.
    const update = (changes: Partial<AgentStep>) => {
      const question = findQuestion(state, taskId)
      const { process } = question ?? {}
      const known = findStep()
      if (!isCurrent() || !question || !process || !known) return
      const merged = mergeAgentStep(known, { ...known, ...changes })
      const steps = process.steps?.map((one) => (one === known ? merged : one))
      // Raw objects are not tracked inside, so the change shows only by replacing the whole
      // process. The running task gets the same steps to stay in line.
      question.process = markRaw({ ...process, steps })
      if (state.task?.id === taskId) state.task = markRaw({ ...state.task, steps })
    }
    update({ detailLoading: true, detailError: false })
    const reply = canAsk() ? await hooks.api.step(core.owner(), taskId, stepId) : undefined
    const detail = reply?.code === 200 ? parseAgentStep(reply.data) : null
    // An answer about another step counts as an error, like no answer.
    const read = detail?.id === stepId ? detail : undefined
    update({
      ...read,
      detailLoading: false,
      detailError: !read,
      // A step that goes on has more to tell later.
      detailLoaded: read && isStepOver(read),
    })
  }

  return { rateAnswer, loadStepDetail }
}
