import { asFailure, type Failure } from '@/platform/failure'
import { logFor } from '@/platform/log'
import { NativeSocketTask } from '@/platform/plugins/ts-socket'
import { systemInfo } from '@/platform/system'
import { storedLocale } from '@/platform/systemTexts'
import { storedUserToken } from '@/store/workspaceSession'
import { visitorDeviceId } from '../ids'

const { error, warn } = logFor('common/socket')

export interface WebSocketConfig {
  url: string
  /** Gives the bearer token in place of the login's. Throws when there is no right to connect. */
  authorize?: () => string
  /** In ms. */
  heartbeatInterval: number
  /** How long a ping may stay unanswered, in ms. */
  pongTimeoutMs?: number
  enableHeartbeat: boolean
}

export interface WebSocketCallbacks {
  onOpen: () => void
  onMessage: (text: string) => void
  onError: (failure: Failure) => void
  /** Not called for a close that was asked for. */
  onClose: (event: { code: number; reason: string }) => void
  onPongTimeout?: () => void
}

/** In ms, until the connection is open. */
const connectTimeout = 60000
/** In ms: the last frames are still on their way. */
const farewell = 1000

/**
 * One connection to the speech recognition, and never a second one: whoever wants another makes a new
 * manager. The recorder puts its sound into the open connection by itself.
 */
export class WebSocketManager {
  private task: NativeSocketTask | null = null
  private status: 'disconnected' | 'connecting' | 'connected' | 'error' = 'disconnected'
  private heartbeatTimer = 0
  /** 0 unless a ping waits for its pong. */
  private pongTimeoutTimer = 0
  /** Events of an older generation come from a connection that nobody wants any more. */
  private connectionGeneration = 0

  constructor(
    private readonly config: WebSocketConfig,
    private readonly callbacks: WebSocketCallbacks,
  ) {}

  getStatus = () => this.status
  isConnected = () => this.status === 'connected'
  isConnecting = () => this.status === 'connecting'

  connect() {
    if (this.isConnected() || this.isConnecting()) return
    this.status = 'connecting'
    this.connectionGeneration++
    const { url, authorize = storedUserToken } = this.config
    let token: string
    try {
      token = authorize()
    } catch (reason) {
      warn('no right to connect:', asFailure(reason).errMsg)
      this.status = 'error'
      return
    }
    const task = new NativeSocketTask()
    this.task = task
    this.listenTo(task)
    if (task.start(url, JSON.stringify(headersFor(token)), '', connectTimeout)) return
    this.status = 'error'
    this.callbacks.onError(refusalOf(url))
    task.destroy()
    this.task = null
  }

  private listenTo(task: NativeSocketTask) {
    const generation = this.connectionGeneration
    const ifCurrent =
      <Args extends unknown[]>(handle: (...args: Args) => void) =>
      (...args: Args) => {
        if (generation === this.connectionGeneration) handle(...args)
      }
    task.onOpen(
      ifCurrent(() => {
        this.status = 'connected'
        if (this.config.enableHeartbeat) this.startHeartbeat()
        this.callbacks.onOpen()
      }),
    )
    task.onMessage(
      ifCurrent(({ data }) => {
        try {
          this.callbacks.onMessage(data)
        } catch (reason) {
          error('消息解析失败:', reason)
        }
      }),
    )
    task.onError(
      ifCurrent((failure) => {
        this.status = 'error'
        this.clearPongTimeout()
        this.callbacks.onError(failure)
      }),
    )
    task.onClose(
      ifCurrent((event) => {
        this.status = 'disconnected'
        this.stopHeartbeat()
        this.callbacks.onClose(event)
        this.task = null
        task.destroy()
      }),
    )
  }

  /** False when the frame was not taken, which is worth a line in the log unless it is quiet. */
  sendMessage(data: string | Uint8Array<ArrayBuffer>, quiet = false): boolean {
    if (this.task && this.isConnected()) {
      return typeof data === 'string' ? this.task.sendText(data) : this.task.sendBinary(data)
    }
    if (!quiet) error('WebSocket 未连接，无法发送消息')
    return false
  }

  sendJSON(message: object, quiet = false): boolean {
    return this.sendMessage(JSON.stringify(message), quiet)
  }

  markPongReceived() {
    this.clearPongTimeout()
  }

  private startHeartbeat() {
    this.stopHeartbeat()
    this.heartbeatTimer = setInterval(() => {
      if (!this.isConnected() || this.pongTimeoutTimer) return
      if (this.sendJSON({ type: 'ping' }, true)) this.armPongTimeout()
    }, this.config.heartbeatInterval)
  }

  private armPongTimeout() {
    const { pongTimeoutMs = 11000 } = this.config
    this.pongTimeoutTimer = setTimeout(() => {
      this.stopHeartbeat()
      this.callbacks.onPongTimeout?.()
      this.closeTask('pong timeout')
      this.status = 'disconnected'
    }, pongTimeoutMs)
  }

  private stopHeartbeat() {
    clearInterval(this.heartbeatTimer)
    this.heartbeatTimer = 0
    this.clearPongTimeout()
  }

  private clearPongTimeout() {
    clearTimeout(this.pongTimeoutTimer)
    this.pongTimeoutTimer = 0
  }

  disconnect() {
    this.connectionGeneration++
    this.stopHeartbeat()
    this.closeTask('')
    this.status = 'disconnected'
  }

  private closeTask(reason: string) {
    const { task } = this
    this.task = null
    if (task?.close(1000, reason)) setTimeout(() => task.destroy(), farewell)
    else task?.destroy()
  }
}

function headersFor(token: string) {
  return {
    Authorization: `Bearer ${token}`,
    'Content-Type': 'application/json;charset=UTF-8;',
    Accept: 'application/json, text/plain, */*',
    locale: storedLocale() ?? 'en-US',
    platform: 'android',
    uvid: visitorDeviceId(),
    version: systemInfo().appVersion,
  }
}

function refusalOf(url: string): Failure {
  const isAddress = /^(ws|http)s?:\/\//.test(url)
  return isAddress
    ? { errCode: 602001, errMsg: 'connectSocket:fail system error' }
    : { errCode: 600009, errMsg: 'connectSocket:fail invalid url' }
}
