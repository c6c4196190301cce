import { shallowRef } from 'vue'
import { refusalWords } from '@/common/failureText'
import { hostFor } from '@/common/hosts'
import { translate } from '@/common/i18n'
import { uuidV4 } from '@/common/ids'
import { jsonString } from '@/common/json'
import { apiRequest, type ApiResponse } from '@/common/request'
import { checkAccessAfterTap, reportTeamAccessError } from '@/common/team/teamAccess'
import {
  assertWorkspaceContext,
  captureWorkspaceContext,
  isWorkspaceContextCurrent,
  WorkspaceAccessError,
  workspaceScopeKey,
  type WorkspaceContext,
} from '@/common/team/workspaceContext'
import { showAppToast } from '@/common/toast'
import { isConnected } from '@/platform/plugins/ts-networkInfo'
import { sleep } from '@/platform/sleep'
import { newestToken, postponeWorkspaceBoot, teamSession } from '../workspaceSession'
import { parseTeamRecordingFreeze, showTeamRecordingFreezeNotice } from './recordingFreeze'
import { logRecordingEvent } from './recordingLog'
import { explainLostWords } from './recordingLostWords'
import {
  currentRecording,
  isCurrentEpoch,
  recordingEpoch,
  recordingStatus,
  sessionId,
  wsManager,
  type Recording,
} from './recordingState'
import { clearTrackedInterval, setTrackedInterval } from './trackedTimers'

// The service knows a recording by its session: a lease that heartbeats renew. In a team, each account
// has one at a time.

const requestTimeout = 10000
const heartbeatPeriod = 20000
/** Nobody who starts to speak waits longer for the network. */
const startPatience = 1000

/** Where the recording began. All its requests go out from there, with the newest token. */
const workspace = shallowRef<WorkspaceContext>()
/** Each attempt for the same recording says the same, and gets the same session. */
let sessionIdempotencyKey = ''
/** Another device has taken over, or the team refuses the session. */
let recordingSessionUnavailable = false
let isRefusalTold = false
let heartbeatTimer = 0
let leaseHeartbeatBusy = false

export function recordingWorkspace(): WorkspaceContext {
  const known = workspace.value
  const now = captureWorkspaceContext()
  const isNobodys = known && !known.teamId && !known.account
  const isHere = known && workspaceScopeKey(known) === workspaceScopeKey(now)
  if (known && !isHere && !(isNobodys && !now.teamId)) return known
  return (workspace.value = now)
}

export function isTeamRecording(): boolean {
  return (workspace.value ?? teamSession).teamId !== ''
}

/** Throws when the recording has no right to the service any more. */
export function recordingToken(): string {
  if (recordingSessionUnavailable) throw new Error('Recording session is unavailable')
  const context = recordingWorkspace()
  assertWorkspaceContext(context)
  return newestToken(context.token)
}

/** For a recording that begins. */
export function resetRecordingSession() {
  stopLeaseHeartbeat()
  workspace.value = undefined
  sessionIdempotencyKey = ''
  recordingSessionUnavailable = false
  isRefusalTold = false
}

async function recordingSessionRequest(
  { server, teamId, token }: WorkspaceContext,
  operation: 'start' | 'heartbeat' | 'stop',
  /** A start tells its key. */
  keyOrSessionId: string,
): Promise<ApiResponse> {
  if (server !== hostFor('api')) {
    return { code: 409, message: 'Workspace server changed', data: null }
  }
  const sessions = `api/${teamId ? 'team/' : ''}recording-sessions`
  const isStart = operation === 'start'
  return apiRequest({
    url: isStart ? sessions : `${sessions}/${encodeURIComponent(keyOrSessionId)}/${operation}`,
    method: operation === 'heartbeat' ? 'PUT' : 'POST',
    header: {
      Authorization: token && `Bearer ${token}`,
      ...(isStart && { 'Idempotency-Key': keyOrSessionId }),
    },
    timeout: requestTimeout,
  })
}

/**
 * Whether the recording may go on. A personal one does so without a session when the service can't be
 * reached, nobody is signed in or the app is still finding out where the user works; the user has been
 * told why any other one may not.
 *
 * @param isUrgent Somebody is speaking already.
 */
export async function acquireRecordingSession(isUrgent = false): Promise<boolean> {
  const context = recordingWorkspace()
  if (!context.teamId) postponeWorkspaceBoot(context.account)
  const recording = currentRecording.value
  const epoch = recordingEpoch.value
  const isStale = () => !isCurrentEpoch(epoch)

  // Sessions belong to accounts. Who signs in later gets one then.
  if (!context.teamId && !(isConnected() && context.loginToken)) {
    logRecordingEvent('RECORDING_SESSION_CREATE_SKIP', '离线或未登录，本地录音')
    return true
  }
  try {
    await checkAccessAfterTap(context, 'recording')
  } catch (failure) {
    if (isStale()) return false
    const isUnsettled = failure instanceof WorkspaceAccessError && failure.kind === 'login'
    if (!context.teamId && isUnsettled) return goLocal('空间未就绪')
    return refuse(() => reportTeamAccessError(failure))
  }
  if (isStale()) return false

  sessionIdempotencyKey ||= `recording-${uuidV4()}`
  logRecordingEvent('RECORDING_SESSION_CREATE')
  const request = recordingSessionRequest(context, 'start', sessionIdempotencyKey)
  const isWaitedFor = context.teamId || !isUrgent
  const answer = isWaitedFor ? await request : await Promise.race([request, sleep(startPatience)])
  if (!answer) {
    void request.then((late) => isStale() && giveBack(context, late))
    return !isStale() && goLocal('timeout')
  }
  if (isStale() || !isWorkspaceContextCurrent(context)) {
    giveBack(context, answer)
    return !isStale() && refuse(() => reportTeamAccessError(new WorkspaceAccessError('stale')))
  }
  return take(context, answer, recording)
}

function take(
  context: WorkspaceContext,
  { code, message, data }: ApiResponse,
  recording: Recording,
): boolean {
  const id = jsonString(data, 'session_id')
  if (code === 200 && id) {
    recording.sessionId = id
    logRecordingEvent('RECORDING_SESSION_CREATE_OK', id)
    return true
  }
  const words = refusalWords({ code, message })
  if (context.teamId) return refuse(() => explainTeamRefusal(context, words, data))
  if (code === 200 || isUnanswered(code, message)) return goLocal(`code=${code}`)
  logRecordingEvent('RECORDING_SESSION_CREATE_FAIL', `code=${code}, message=${message}`)
  return refuse(() => showAppToast({ title: words || translate('store.record.recordStartFailed') }))
}

function isUnanswered(code: number, message: string) {
  return code <= 0 || code >= 500 || /request:fail|timeout/i.test(message)
}

function explainTeamRefusal(context: WorkspaceContext, message: string, data: unknown) {
  const freeze = parseTeamRecordingFreeze(data)
  if (freeze) {
    showTeamRecordingFreezeNotice(context, freeze, recordingStatus.value)
    return
  }
  const isElsewhere = jsonString(data, 'error_code') === 'TEAM_RECORDING_ALREADY_ACTIVE'
  const failure = isElsewhere
    ? new WorkspaceAccessError('device')
    : new WorkspaceAccessError('failed', message)
  reportTeamAccessError(failure)
}

function goLocal(reason: string): true {
  logRecordingEvent('RECORDING_SESSION_CREATE_FALLBACK', reason)
  return true
}

/** The user hears it once in a recording, however often a session is asked for. */
function refuse(tell: () => void): false {
  if (!isRefusalTold) tell()
  isRefusalTold = true
  return false
}

function giveBack(context: WorkspaceContext, { data }: ApiResponse) {
  const id = jsonString(data, 'session_id')
  if (id) void recordingSessionRequest(context, 'stop', id)
}

/** The caller forgets `sessionId`, at once if it likes. */
export async function stopRecordingSession(reason: string, recording = currentRecording.value) {
  stopLeaseHeartbeat()
  const id = recording.sessionId
  if (!id) {
    logRecordingEvent('RECORDING_SESSION_STOP_SKIP', reason)
    return
  }
  const { code, message } = await recordingSessionRequest(recordingWorkspace(), 'stop', id)
  if (code === 200) logRecordingEvent('RECORDING_SESSION_STOP_OK', reason)
  else logRecordingEvent('RECORDING_SESSION_STOP_FAIL', `${reason}, code=${code}, ${message}`)
}

export function startLeaseHeartbeat() {
  if (heartbeatTimer) return
  if (!sessionId.value) {
    logRecordingEvent('RECORDING_SESSION_HEARTBEAT_SKIP', '无会话')
    return
  }
  heartbeatTimer = setTrackedInterval(() => {
    const { value } = recordingStatus
    if (value === 'recording' || value === 'paused') void sendLeaseHeartbeat()
  }, heartbeatPeriod)
  logRecordingEvent('RECORDING_SESSION_HEARTBEAT_START')
}

function stopLeaseHeartbeat() {
  clearTrackedInterval(heartbeatTimer)
  heartbeatTimer = 0
  logRecordingEvent('RECORDING_SESSION_HEARTBEAT_STOP')
}

/** False when the lease was not renewed. The sound goes on in any case. */
export async function sendLeaseHeartbeat(): Promise<boolean> {
  const id = sessionId.value
  const context = recordingWorkspace()
  if (leaseHeartbeatBusy) return false
  if (!id || !isWorkspaceContextCurrent(context)) {
    logRecordingEvent('RECORDING_SESSION_HEARTBEAT_SKIP', id ? '空间已切换' : '无会话')
    return false
  }
  leaseHeartbeatBusy = true
  logRecordingEvent('RECORDING_SESSION_HEARTBEAT_REQUEST', id)
  const { code, data } = await recordingSessionRequest(context, 'heartbeat', id)
  leaseHeartbeatBusy = false
  if (sessionId.value !== id || !isWorkspaceContextCurrent(context)) return false

  if (context.teamId) {
    if (parseTeamRecordingFreeze(data)) return false
    const errorCode = jsonString(data, 'error_code') ?? ''
    // A team that has ended knows its tokens no more.
    if (code === 401 || code === 403 || lostSessionCodes.includes(errorCode)) {
      stopLeaseHeartbeat()
      recordingSessionUnavailable = true
      wsManager.value?.disconnect()
      void explainLostWords(context, errorCode)
      return false
    }
  }
  const isRenewed = code === 200 && data !== null
  logRecordingEvent(`RECORDING_SESSION_HEARTBEAT_${isRenewed ? 'OK' : 'FAIL'}`, `code=${code}`)
  return isRenewed
}

const lostSessionCodes = ['TEAM_RECORDING_SESSION_REPLACED', 'TEAM_RECORDING_SESSION_NOT_FOUND']
