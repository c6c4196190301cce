/*
 * Words for linking outside services to an account: the connection states, the actions on them and
 * the question before a link is cut.
 */
import { section } from './catalogue'

/**
 * accountPrefix ends with its own separator, a colon and a space in English and a full-width colon
 * elsewhere, so the account name is appended directly. Trimming the English text would glue the
 * two together.
 */
export const settingIntegration = section({
  title: ['集成设置', '整合設定', 'Integrations', 'サービス連携'],
  loading: ['加载中...', '載入中...', 'Loading...', '読み込み中...'],
  loadFailed: [
    '连接状态加载失败',
    '連結狀態載入失敗',
    'Failed to load connections',
    '連携状況を読み込めませんでした',
  ],
  connect: ['连接', '連結', 'Connect', '連携'],
  reconnect: ['重新连接', '重新連結', 'Reconnect', '再連携'],
  disconnect: ['断开连接', '中斷連結', 'Disconnect', '連携を解除'],
  connecting: ['连接中...', '連結中...', 'Connecting...', '接続中...'],
  disconnecting: ['断开中...', '正在中斷連結...', 'Disconnecting...', '解除中...'],
  disconnectSuccess: ['已断开连接', '已中斷連結', 'Disconnected', '連携を解除しました'],
  disconnectConfirmTitle: ['断开连接', '中斷連結', 'Disconnect', '連携の解除'],
  disconnectConfirmContent: [
    '确定要断开 {provider} 吗？',
    '確定要中斷與 {provider} 的連結嗎？',
    'Disconnect {provider}?',
    '{provider} との連携を解除しますか？',
  ],
  accountPrefix: ['链接账号：', '連結帳號：', 'Account: ', 'アカウント：'],
  statusActive: ['已连接', '已連結', 'Connected', '連携済み'],
  statusExpired: ['已过期', '已過期', 'Expired', '期限切れ'],
  statusRevoked: ['已撤销授权', '已撤銷授權', 'Revoked', '許可取り消し済み'],
  statusDisconnected: ['未连接', '未連結', 'Not connected', '未連携'],
})
