import { apiRequest } from '../request'

/** The group ("qun") or the support account ("kefu") as `linkURL`. */
export function fetchLineGroupUrl(type: 'qun' | 'kefu') {
  return apiRequest({ url: 'api/line/qr-url', method: 'GET', data: { type } })
}
