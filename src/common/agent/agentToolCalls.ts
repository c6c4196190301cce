/*
 * Turns one raw tool call into a record that can be shown: its arguments and result as text, its
 * error and a short summary. parseAgentToolCall has readResult open the result first, since the
 * status, the error and the summary depend on what is found there. Id and status come from the
 * caller where the call has none or hasn't failed.
 */
import { coerceObject, coerceString, isJsonObject, parseJson, trimmedString } from '../json'
import { cutText } from '../textLength'
import type { AgentStepStatus, AgentToolCall, AgentToolCallSummary } from './agentRecords'
import { firstText, nonNegativeNumber } from './agentValues'

/** In code units, of one value in the summary of a result. */
const longestValue = 40

/** One use of a tool within a step, with its result as far as people can read it. */
export function parseAgentToolCall(
  value: unknown,
  fallbackId: string,
  fallbackStatus: AgentStepStatus,
): AgentToolCall {
  const source = coerceObject(value)
  const call = coerceObject(source.call)
  const { name, arguments: given } = coerceObject(call.function)
  const toolName = coerceString(name)
  const result = readResult(coerceString(source.result))
  const ownError = coerceString(coerceObject(source.error).message)
  // An error of the call itself or one inside its result makes it 'failed', whatever status the
  // caller passed in.
  return {
    id: trimmedString(call.id) || fallbackId,
    name: toolName,
    purpose: coerceString(source.purpose),
    status: result.isError || ownError ? 'failed' : fallbackStatus,
    argumentsText: indented(coerceString(given)),
    resultText: result.text,
    hasResult: coerceString(source.result) !== '',
    error: ownError || result.error,
    summary: summaryOf(toolName, result.payload),
  }
}

/** Some tools answer with an envelope around what they have found. */
function readResult(source: string) {
  const value = parseJson(source) ?? source
  const result = coerceObject(value)
  // One of these keys is enough. The summary is then made from the details and not from the whole
  // result.
  const isEnvelope = ['content', 'details', 'is_error'].some((key) => Object.hasOwn(result, key))
  if (!isEnvelope) {
    const text = typeof value === 'string' ? value : asJson(value)
    return { text, payload: result, error: '', isError: false }
  }
  const payload = coerceObject(result.details)
  const { stage, code, message } = coerceObject(result.error)
  const error = coerceString(message)
  const content = coerceString(result.content)
  // Without a message there is no reason, even if stage or code are given. With 'run', 'E1' and
  // 'Bad' it reads "run · E1 · Bad".
  const reason = error && [stage, code, message].map(coerceString).filter(Boolean).join(' · ')
  const details = Object.keys(payload).length ? asJson(payload) : ''
  const text = content.trim() ? content : reason || details
  return { text, payload, error, isError: result.is_error === true || error !== '' }
}

function indented(source: string): string {
  const value = parseJson(source)
  // Arguments that aren't complete JSON are shown as they came.
  return value === null ? source : asJson(value)
}

const asJson = (value: unknown) => JSON.stringify(value, null, 2)

function summaryOf(tool: string, payload: Record<string, unknown>): AgentToolCallSummary {
  // Object(value) gives back the same value for objects and arrays alone, so this keeps the plain
  // values. From { hits: 3, items: [], query: 'x' } comes "hits 3 · query x".
  const values = Object.entries(payload).filter(([, value]) => Object(value) !== value)
  const text = values
    .filter(([, value]) => value !== null)
    .slice(0, 4)
    .map(([key, value]) => `${key} ${shortened(String(value))}`)
    .join(' · ')
  if (tool === 'api_search') return { text, hits: nonNegativeNumber(payload.hits) ?? 0 }
  if (tool === 'api_call') return { text, samples: samplesOf(payload.result) }
  if (tool !== 'bash') return { text }
  const { total_bytes, stdout_len, outputs } = payload
  const stdoutBytes = nonNegativeNumber(total_bytes) ?? nonNegativeNumber(stdout_len) ?? 0
  // Spreading false adds nothing, so outputCount is missing, not 0, when there is no list.
  return { text, stdoutBytes, ...(Array.isArray(outputs) && { outputCount: outputs.length }) }
}

const shortened = (text: string) =>
  text.length > longestValue ? `${cutText(text, longestValue)}…` : text

function samplesOf(result: unknown) {
  const { sample } = coerceObject(result)
  if (!Array.isArray(sample)) return []
  // The id falls through on null and undefined but not on "", and numbers become text.
  return sample
    .filter(isJsonObject)
    .slice(0, 5)
    .map(({ public_id, id, audio_id, key, title, name }) => ({
      id: String(public_id ?? id ?? audio_id ?? key ?? ''),
      title: firstText([title, name]),
    }))
}
