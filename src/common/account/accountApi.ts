import { apiRequest } from '../request'
import type { NotificationSettingUpdate } from '../types/notificationSetting'

/** The message with the code comes in Chinese, whatever language the app shows. */
export function sendPhoneCode(body: { phone: string; area_code: string }) {
  const header = { locale: 'zh-CN' }
  return apiRequest({ url: 'api/auth/phone/send', method: 'POST', data: body, header })
}

export function fetchUserInfo() {
  return apiRequest({ url: 'api/userinfo', method: 'GET' })
}

/** Lists the test accounts of a developer's token, or signs in as one of them. */
export function loginWithToken(body: { token: string; target_user_id?: string }) {
  return apiRequest({ url: 'api/auth/token/login', method: 'POST', data: body })
}

/** Lets a developer sign in as the user. */
export function requestImpersonationToken(user_id: string) {
  return apiRequest({ url: 'api/admin/impersonation-token', method: 'POST', data: { user_id } })
}

/** Only what has changed; `avatar` is the key of an uploaded picture. */
export function updateUserInfo(change: { nickname?: string; avatar?: string }) {
  return apiRequest({ url: 'api/user/info', method: 'PUT', data: change })
}

export function requestAccountDeletion() {
  return apiRequest({ url: 'api/user/delete-request', method: 'POST' })
}

export function fetchNotificationSettings() {
  return apiRequest({ url: 'api/notification/settings', method: 'GET' })
}

export function saveNotificationSetting(change: NotificationSettingUpdate) {
  return apiRequest({ url: 'api/notification/settings', method: 'PUT', data: change })
}
