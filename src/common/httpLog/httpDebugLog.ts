import { shallowRef } from 'vue'
import { redactLogText } from '@/platform/secrets'
import { spaceIdentity } from '@/store/spaceIdentity'
import { userInfo } from '@/store/userInfo'
import { storedUserToken } from '@/store/workspaceSession'
import { hostFor } from '../hosts'
import { snapshotForLog, type HttpLogSnapshot } from './logSnapshot'

/** A request that a developer can look at in the app. */
export interface HttpLogEntry {
  /** Grows with every entry. */
  id: number
  /** The whole address. */
  api: string
  method: string
  /** Query and body. */
  params: HttpLogSnapshot
  /** Null while the request is under way. */
  response: HttpLogSnapshot | null
  /** Null as well when no answer came. */
  statusCode: number | null
  failed: boolean
}

export interface HttpLogResult {
  statusCode?: number
  data?: unknown
  /** Why there is no answer. */
  error?: unknown
}

/** The requests of developer accounts, the newest first. Lives as long as the app runs. */
export const httpDebugLog = shallowRef<readonly HttpLogEntry[]>([])

const maxEntries = 200
const maxBytes = 5 * 1024 * 1024
const maxAddressLength = 16_384

let lastId = 0
/** Whose requests the log holds; empty while it is off. */
let owner = ''

/** Whoever shows entries asks first: the log of another login or space is emptied here. */
export function isHttpDebugLogEnabled(): boolean {
  const isDeveloper = storedUserToken() !== '' && userInfo.user_type === 'dev'
  const current = isDeveloper ? `${spaceIdentity()} ${hostFor('api')}` : ''
  if (current !== owner) {
    owner = current
    clearHttpDebugLog()
  }
  return isDeveloper
}

export function clearHttpDebugLog() {
  httpDebugLog.value = []
}

/** The id of the new entry; null while the log is off. */
export function beginHttpLogEntry(url: string, method: string, data?: unknown): number | null {
  if (!isHttpDebugLogEnabled()) return null
  lastId++
  const entry: HttpLogEntry = {
    id: lastId,
    api: redactLogText(url.slice(0, maxAddressLength)),
    method,
    params: snapshotForLog({ query: queryOf(url), data: data ?? null }, true),
    response: null,
    statusCode: null,
    failed: false,
  }
  keepNewest([entry, ...httpDebugLog.value])
  return entry.id
}

/** Completes an entry once; a later result for it changes nothing. */
export function finishHttpLogEntry(id: number | null, result: HttpLogResult) {
  if (id === null || !isHttpDebugLogEnabled()) return
  const { statusCode = null, data, error } = result
  const failed = error !== undefined
  const entries = httpDebugLog.value.map((entry) =>
    entry.id === id && !entry.response
      ? { ...entry, response: snapshotForLog(failed ? error : data), statusCode, failed }
      : entry,
  )
  keepNewest(entries)
}

/** The entry as a text to copy. */
export function formatHttpLogEntry(entry: HttpLogEntry): string {
  const { api, method, params, response, statusCode } = entry
  const status = statusCode === null ? '' : ` (HTTP ${statusCode})`
  return [
    `API: ${api}`,
    `Method: ${method}`,
    `Params:\n${textOf(params)}`,
    `Response${status}:\n${response ? textOf(response) : '[Pending]'}`,
  ].join('\n\n')
}

function textOf({ text, truncated }: HttpLogSnapshot) {
  return truncated ? `${text}\n[Truncated]` : text
}

function keepNewest(entries: HttpLogEntry[]) {
  let bytes = 0
  httpDebugLog.value = entries.filter(({ api, params, response }, at) => {
    bytes += 2 * (api.length + params.text.length + (response?.text.length ?? 0))
    return at < maxEntries && bytes <= maxBytes
  })
}

/** The values by their names; a name can have several. */
function queryOf(url: string): Record<string, string[]> {
  const [, text = ''] = /\?([^?#]*)/.exec(url) ?? []
  const query = new URLSearchParams(text)
  return Object.fromEntries([...query.keys()].map((name) => [name, query.getAll(name)]))
}
