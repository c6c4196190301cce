import type { Text } from '../../src/texts.ts'
import { api } from '../api.ts'
import {
  changeQrLogin,
  deploymentOf,
  findQrLogin,
  isQrLoginOver,
  type QrLogin,
} from '../data/qrLogins.ts'
import type { Visit } from '../hosts.ts'
import { texts, type JsonObject } from '../json.ts'
import { refuse, Refusal, refusals } from '../refusals.ts'

/** The phone has read a code: tells whom its owner would sign in. */
api.post('/api/auth/qr/scan', (request) => {
  const { world, asker, body } = request
  const { account } = asker
  const login = readLogin(request, body)
  if (login instanceof Refusal) return login
  if (login.state === 'shown') changeQrLogin(world, login, 'scanned', account.id)
  else if (login.state !== 'scanned' || login.account !== account.id) return conflict
  const { device, createdAt, verificationCode } = login
  return {
    status: 'scanned',
    device: {
      platform: 'web',
      device_brand: device.brand,
      device_model: device.model,
      ip: device.ip,
      created_at: Math.floor(createdAt / 1000),
      verification_code: verificationCode,
    },
  }
})

/** Only who read the code decides. Asking again for the same changes nothing. */
api.post('/api/auth/qr/confirm', (request) => {
  const { world, asker, body } = request
  const { account } = asker
  const login = readLogin(request, body)
  if (login instanceof Refusal) return login
  const { action } = texts(body, 'action')
  if (action !== 'confirm' && action !== 'cancel') return refusals.invalid
  const status = action === 'confirm' ? 'confirmed' : 'cancelled'
  if (login.account !== account.id) return conflict
  if (login.state === 'scanned') changeQrLogin(world, login, status, account.id)
  else if (login.state !== status) return conflict
  return { status }
})

function readLogin(visit: Visit, body: JsonObject): QrLogin | Refusal {
  const { region, environment, scan_ticket } = texts(body, 'region', 'environment', 'scan_ticket')
  const login = findQrLogin(visit.world, scan_ticket)
  const isHere = region === deploymentOf(visit).region
  if (!isHere || (login && login.environment !== environment)) return otherDeployment
  return login && !isQrLoginOver(login) ? login : expired
}

function refuseQr(code: number, error: string, message: Text) {
  return refuse(code, message, { error })
}

const otherDeployment = refuseQr(400, 'QR_DEPLOYMENT_MISMATCH', [
  '二维码属于其他地区或环境',
  'QR 碼屬於其他地區或環境',
  'This code is for a different region or environment',
  'この QR コードは別の地域または環境のものです',
])

const expired = refuseQr(410, 'QR_EXPIRED', [
  '二维码已过期',
  'QR 碼已過期',
  'This code has expired',
  'QR コードの有効期限が切れました',
])

const conflict = refuseQr(409, 'QR_STATE_CONFLICT', [
  '登录状态已变化',
  '登入狀態已變更',
  'The sign-in status has changed',
  'ログインの状態が変わりました',
])
