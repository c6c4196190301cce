import { logFor } from '@/platform/log'
import { systemInfo } from '@/platform/system'
import { storedLocale } from '@/platform/systemTexts'
import { userInfo } from '@/store/userInfo'
import { visitorDeviceId } from '../ids'
import { storedText } from '../storedText'
import { queueLog } from './trackingQueue'

export interface TrackingEvent {
  eventType: 'page_view' | 'button_click' | 'user_action'
  eventName: string
  /** They replace what every event carries under the same names. */
  properties?: TrackingProperties
}

export interface TrackingProperties {
  /** The number of the page or button, unlike its name the same in every version. */
  page_model?: number
  [name: string]: unknown
}

const { warn, error } = logFor('common/tracking', '[Tracking]')
const sameViewWithin = 1500

let phone: ReturnType<typeof describePhone> | undefined
let lastView = { key: '', at: 0 }

/** Never fails towards its caller, and never keeps it waiting. */
export function track({ eventType, eventName, properties }: TrackingEvent) {
  try {
    phone ??= describePhone()
    const contents = {
      eventType,
      eventName,
      ...phone,
      userId: userInfo.user_id,
      register_at: userInfo.created_at,
      push_clientid: storedText('push_clientid'),
      ...properties,
    }
    const texts = Object.entries(contents).map(([name, value]) => [name, textOf(value)])
    queueLog({ Time: String(Math.floor(Date.now() / 1000)), ...Object.fromEntries(texts) })
  } catch (failure) {
    error('记录事件失败:', failure)
  }
}

/** The same page again within a moment is the same view. */
export function trackPageView(name: string, properties?: TrackingProperties) {
  const key = `${name}|${properties?.page_model ?? ''}`
  // Unlike the time of day, it never jumps.
  const now = performance.now()
  if (key === lastView.key && now - lastView.at < sameViewWithin) {
    warn('跳过重复页面浏览:', key)
    return
  }
  lastView = { key, at: now }
  track({ eventType: 'page_view', eventName: name, properties })
}

export function trackClick(name: string, properties?: TrackingProperties) {
  track({ eventType: 'button_click', eventName: name, properties })
}

function textOf(value: unknown): string | undefined {
  return typeof value === 'string' ? value : JSON.stringify(value)
}

/** Read once: it stays the same while the app runs. */
function describePhone() {
  const system = systemInfo()
  return {
    project: 'android',
    platform: system.platform,
    osName: system.osName,
    osVersion: system.osVersion,
    deviceModel: system.deviceModel,
    deviceBrand: system.deviceBrand,
    deviceType: system.deviceType,
    appVersion: system.appVersion,
    appName: 'Voxiny',
    language: system.language,
    osLanguage: system.osLanguage,
    screenWidth: system.screenWidth,
    screenHeight: system.screenHeight,
    uvid: visitorDeviceId(),
    locale: storedLocale() ?? 'en-US',
  }
}
