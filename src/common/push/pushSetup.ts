/*
 * Connects the phone to the push service and leads taps on notifications to their pages.
 * `setupPush` sets the callbacks, starts the service and follows the login token; once the service
 * reports a device ID, `started` stores it, registers it for the user, and sets up tags and
 * channels. When a login ends or is replaced, the device is given up and the start runs again for
 * a new ID. A tap goes through `openFromNotification` to `openTarget`, which may first offer a
 * change of space.
 */
import { watch } from 'vue'
import { pushSettings } from '@/config/settings'
import { logFor } from '@/platform/log'
import type { PhoneNotification } from '@/platform/notifications'
import { restartAt } from '@/platform/pages/pages'
import {
  createChannel,
  endDevice,
  initVendorChannel,
  setCallbacks,
  start,
  type ChannelSettings,
} from '@/platform/plugins/push'
import { removeStorage, writeStorage } from '@/platform/storage'
import { userInfo } from '@/store/userInfo'
import { hasLoginToken, updatePushClientId } from '@/store/userStore'
import { storedUserToken } from '@/store/workspaceSession'
import { impersonation } from '../account/impersonationSession'
import { isRecordId } from '../start/entryLinks'
import { isJsonObject, type JsonObject } from '../json'
import { openRecordFromLink } from '../start/launchLinks'
import { snapshotForLog } from '../httpLog/logSnapshot'
import { storedText } from '../storedText'
import { startPushTagSync } from './pushTags'
import { openRecordingPage } from '../records/recordingEntry'
import { goToSpace } from '../team/spaceOffer'
import { readWorkspaceScope } from '../team/workspaceContext'

const { log, error } = logFor('App')
const clickLog = logFor('App', '[PushClick]').log

const deviceKey = 'push_clientid'

const defaultChannel: ChannelSettings = [
  'default_channel',
  '默认通知',
  '接收推送消息',
  3,
  null,
  true,
  '#0000FF',
  true,
  null,
  null,
  null,
  null,
  true,
  [0, 300, 200, 300],
]

/** Registers the push callbacks and starts the push service. */
export function setupPush() {
  // Set before the start, so that the service finds them as soon as it has something to report.
  setCallbacks(
    (message) => log('收到透传消息:', readable(message)),
    (notification) => log('收到通知:', readable(notification)),
    openFromNotification,
    (notification) => log('通知已移除:', readable(notification)),
  )
  startPush()
  // The first login, from no token to one, restarts nothing; a change from one token to another or
  // to none does. The synchronous flush removes the old ID before code after the change can read
  // it.
  watch(storedUserToken, (_, before) => before && startAnew(), { flush: 'sync' })
}

function startPush() {
  start(pushSettings.appId, pushSettings.appKey, started, (failure) =>
    error('推送初始化失败:', failure),
  )
}

/** Whoever had the phone before may still be signed in elsewhere: their pushes no longer come here. */
function startAnew() {
  // The stored ID must go too: `started` registers only an ID that differs from the stored one.
  endDevice()
  removeStorage(deviceKey)
  startPush()
}

function started({ deviceId }: { deviceId: string }) {
  log('设备ID:', deviceId)
  // Has to be read before the next line overwrites the stored ID.
  const isNew = deviceId !== storedText(deviceKey)
  writeStorage(deviceKey, deviceId)
  // A login may have been faster. A developer takes nobody's pushes away.
  if (isNew && hasLoginToken() && !impersonation.value) void updatePushClientId()
  // Also reached after a restart; the sync keeps its one set of watchers and only makes another
  // pass.
  startPushTagSync()
  createChannel(
    ...defaultChannel,
    () => log('通知通道创建成功'),
    ({ errMsg }) => error('通知通道创建失败:', errMsg),
  )
  for (const [vendor, settings] of Object.entries(pushSettings.vendors)) {
    initVendorChannel(vendor, settings)
  }
}

export function openFromNotification(notification: PhoneNotification | undefined) {
  log('点击通知消息:', readable(notification))
  if (!notification) return clickLog('click 为 null')
  const { extra } = notification
  if (!isJsonObject(extra)) return clickLog('extra 为空')
  try {
    const type = String(extra.type ?? '')
    // `public_id` wins over `id`; with neither, the empty text is left to the check in
    // `openTarget`.
    const id = String(extra.public_id ?? extra.id ?? '')
    clickLog('navType=', type, 'recordId=', id)
    setTimeout(() => openTarget(type, id, extra), 500)
  } catch (failure) {
    clickLog('异常:', failure)
  }
}

/**
 * The two reminders come before the check of the ID because they open without a record. An unknown
 * type does nothing.
 */
function openTarget(type: string, id: string, { team_id, space }: JsonObject) {
  if (type === 'recording.scheduled.reminder') openRecordingPage()
  else if (type === 'calendar.reminder') void openTodos(String(space))
  else if (!isRecordId(id)) return
  else if (type === 'audio.file.shared') void openRecordFromLink(id, true)
  else if (type === 'audio.file.completed') void openOwnRecord(id, team_id)
}

/**
 * Without a team the record opens in the current space. With one, it opens only when `goToSpace`
 * agrees, so a user who cancels stays where they are.
 */
async function openOwnRecord(id: string, teamId: unknown) {
  // Not every push says where the record is.
  if (typeof teamId !== 'string' || (await goToSpace(teamId))) await openRecordFromLink(id, false)
}

/**
 * `space` is a `workspaceScopeKey`. Reminders of an older app name none, and those of another account lead
 * nowhere that its user could go.
 */
async function openTodos(space: string) {
  const scope = readWorkspaceScope(space)
  const isOwn = scope?.account === userInfo.user_id
  // `goToSpace` is asked only for a space of this account; any other reminder opens the to-do list
  // where the user is.
  if (!isOwn || (await goToSpace(scope.teamId))) await restartAt('/pages/index/index?type=todos')
}

function readable(value: unknown) {
  return snapshotForLog(value).text
}
