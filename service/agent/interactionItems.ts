import {
  interactionsOf,
  type Errand,
  type Form,
  type Interaction,
  type Proposal,
  type Question,
} from '../data/agentInteractions.ts'
import type { Progress } from '../data/agentProgress.ts'
import type { AgentTask } from '../data/agentTasks.ts'
import { timeText } from './messageItems.ts'

export function interactionItem(task: AgentTask, interaction: Interaction) {
  const { id, step, call, createdAt, status, ask, answer } = interaction
  const stepId = `${task.id}-${step + 1}`
  return {
    interaction_id: id,
    task_id: task.id,
    step_id: stepId,
    tool_call_id: `${stepId}-${call + 1}`,
    created_at: timeText(createdAt),
    kind: kinds[ask.kind],
    status,
    actions: status === 'pending' ? actionsFor(ask) : [],
    can_regenerate: status === 'stale',
    payload: payloadOf(id, ask),
    ...(answer && { answer }),
    ...(ask.kind === 'proposal' && { execution: executionOf(interaction, ask) }),
  }
}

const kinds = { question: 'input', proposal: 'confirm', auth: 'auth', docs: 'docs' }

/** What somebody may reply. */
export function actionsFor(ask: Interaction['ask']) {
  if (ask.kind === 'question') return ['submit']
  if (ask.kind !== 'proposal') return ['skip', 'reject']
  if (ask.isOldForm) return ['approve', 'reject']
  const isEditable = ask.module === 'summary' || /^(add|rename)_node$/.test(ask.operation)
  return ['approve', ...(isEditable ? ['edit_and_approve'] : []), 'reject', 'revise']
}

function payloadOf(id: string, ask: Question | Errand | Proposal) {
  const { title } = ask
  if (ask.kind === 'question') {
    const known = { kind: 'system_input', title, params: { placeholder: ask.placeholder ?? '' } }
    const { forms } = ask
    if (!Array.isArray(forms)) return { ...known, input: formItem(forms) }
    const questions = forms.map((form) => {
      return { question_id: form.id, title: form.title, input: formItem(form) }
    })
    return { ...known, questions }
  }
  if (ask.kind !== 'proposal') return { title, content: ask.details }
  const { module, operation, content, patch, before } = ask
  return {
    kind: capabilities[module] ?? 'system_module_apply',
    title,
    operation: operation === 'reply' ? 'create_comment' : operation,
    operation_id: operationOf(id),
    resource_ref: resourceOf(ask),
    ...(typeof before === 'string' ? { before } : { before_data: before }),
    ...(content !== undefined && { content }),
    ...(patch && { patch }),
  }
}

const capabilities: Partial<Record<Proposal['module'], string>> = {
  summary: 'system_summary_apply',
  title: 'recording_rename',
}

function formItem({ mode, options = [], least = 1, most = 1, allowsOther = false }: Form) {
  return {
    mode,
    options: options.map(({ id, label, isRecommended = false }) => ({
      option_id: id,
      label,
      recommended: isRecommended,
    })),
    min_choices: mode === 'text' ? 0 : least,
    max_choices: most,
    allow_other: allowsOther,
  }
}

/** In milliseconds: the change is made at once, but what follows from it takes the service a while. */
const spreading = 1200

function executionOf({ id, receipt }: Interaction, ask: Proposal) {
  if (!receipt) return { status: '' }
  return {
    status: Math.abs(Date.now() - receipt.at) < spreading ? 'projecting' : 'succeeded',
    receipt: {
      operation_id: operationOf(id),
      resource_ref: resourceOf(ask),
      previous_revision: receipt.before,
      revision: receipt.after,
    },
  }
}

function operationOf(id: string) {
  return id.replace('int', 'opr')
}

function resourceOf({ record, module }: Proposal) {
  return `audio:${record}:${module}`
}

/** What an app of an older service would look for in the task itself. */
export function confirmationItem(task: AgentTask, progress: Progress) {
  const asked = interactionsOf(task, progress).findLast(({ ask }) => isOldForm(ask))
  if (asked?.ask.kind !== 'proposal') return undefined
  const { title, before, content } = asked.ask
  const isApproved = asked.receipt !== undefined
  const status = isApproved ? 'approved' : asked.status === 'cancelled' ? 'rejected' : asked.status
  return {
    confirmation_id: asked.id,
    confirm_type: 'approve',
    title,
    status,
    preview_json: { before, after: content },
  }
}

export function isOldForm(ask: Interaction['ask']) {
  return ask.kind === 'proposal' && ask.isOldForm === true
}
