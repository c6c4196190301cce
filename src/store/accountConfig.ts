import { ref } from 'vue'
import { sendForAccount } from '@/common/account/accountWork'
import { currentLocale } from '@/common/i18n'
import {
  coerceObject,
  isJsonObject,
  jsonBool,
  jsonString,
  parseJson,
  type JsonObject,
} from '@/common/json'
import { lookUp, notSent } from '@/common/lookup'
import { apiRequest, type ApiRequestOptions, type ApiResponse } from '@/common/request'
import { watchWrites } from '@/common/runningWrites'
import { storedText } from '@/common/storedText'
import { selectTeamAccessShortTexts } from '@/common/team/teamAccessTexts'
import { logFor } from '@/platform/log'
import { writeStorage } from '@/platform/storage'
import { storedUserToken } from './workspaceSession'

const { error } = logFor('store/accountConfig')

/**
 * How the account records: language, translation, reminder and so on. Kept whole as the service sent
 * it, so that a save gives back what this version doesn't know.
 */
export type AccountConfig = JsonObject

const cacheKey = 'recording_account_config_cache'

/** What the last look into the cache found, for the log of a recording. */
export const accountConfigCacheStatus = ref('未读取录音配置缓存')

/** Grows when a login has its first settings: a recording may have begun without them. */
export const firstSettings = ref(0)

export function fetchAccountConfig() {
  return requestForLogin({ url: 'api/user/account-config', method: 'GET' })
}

/** Replaces all settings. Who wants to change some of them calls `changeAccountConfig`. */
export function saveAccountConfig(config: AccountConfig) {
  return requestForLogin({
    url: 'api/user/account-config',
    method: 'PUT',
    data: { data: config },
  })
}

/**
 * Changes some of the settings, as they are on the service by now: other phones write there, too. The
 * answer's data are all settings, which are in the cache then.
 */
export async function changeAccountConfig(
  changesOf: (known: AccountConfig) => AccountConfig,
): Promise<ApiResponse | null> {
  const isSaved = (settings: AccountConfig) =>
    Object.entries(changesOf(settings)).every(([key, value]) => settings[key] === value)
  const answer = await sendForAccount(() => changeSome(changesOf), {
    name: 'accountConfig',
    find: lookUp(fetchAccountConfig, (data) => isSaved(coerceObject(data)) && coerceObject(data)),
  })
  if (answer?.code === 200) writeAccountConfigCache(coerceObject(answer.data))
  return answer
}

async function changeSome(changesOf: (known: AccountConfig) => AccountConfig) {
  const look = await fetchAccountConfig()
  if (look.code !== 200) return notSent(look)
  const known = coerceObject(look.data)
  const settings = { ...known, ...changesOf(known) }
  const { data, ...answer } = await saveAccountConfig(settings)
  return { ...answer, data: data ?? settings }
}

/** After another login, the answer is about somebody else: nothing of it is told. */
async function requestForLogin(options: ApiRequestOptions): Promise<ApiResponse> {
  const token = storedUserToken()
  const answer = await apiRequest(options)
  if (storedUserToken() === token) return answer
  return { code: 409, message: selectTeamAccessShortTexts(currentLocale()).stale, data: null }
}

/** The settings at once, for a recording that can't wait for the network. */
export function readAccountConfigCache(): AccountConfig {
  const text = storedText(cacheKey)
  const config = parseConfig(text)
  accountConfigCacheStatus.value = describe(config, text.length)
  return config ?? {}
}

export function writeAccountConfigCache(config: AccountConfig) {
  writeStorage(cacheKey, JSON.stringify(config))
}

let refreshing: { token: string; done: Promise<void> } | undefined

/** Brings the cache up to date. Who asks while that runs waits for it. */
export function refreshAccountConfigCache(): Promise<void> {
  const token = storedUserToken()
  if (refreshing?.token === token) return refreshing.done
  const run = {
    token,
    done: refresh().finally(() => refreshing === run && (refreshing = undefined)),
  }
  refreshing = run
  return run.done
}

async function refresh() {
  const writes = watchWrites('accountConfig')
  const { code, data } = await fetchAccountConfig()
  // What the user has changed meanwhile is in the cache by then.
  if (writes.overlapped()) return
  if (code !== 200) {
    error('refresh recording account config cache error:', code)
    return
  }
  const isFirst = !storedText(cacheKey)
  writeAccountConfigCache(isJsonObject(data) ? data : {})
  if (isFirst) firstSettings.value++
}

function parseConfig(text: string): AccountConfig | undefined {
  const config = parseJson(text)
  return isJsonObject(config) ? config : undefined
}

function describe(config: AccountConfig | undefined, length: number): string {
  const text = (key: string) => `${key}=${jsonString(config, key) ?? ''}`
  const flag = (key: string) => `${key}=${jsonBool(config, key)}`
  return [
    `cacheHit=${config !== undefined}`,
    `cacheLength=${length}`,
    text('default_language'),
    flag('auto_translate_enabled'),
    text('translation_language'),
    flag('recording_reminder_enabled'),
    text('font_size'),
    flag('generate_overview_enabled'),
  ].join(', ')
}
