/*
 * Texts used across the app: its name, the plain confirm and cancel buttons, the outcome of
 * copying and the state of the network.
 */
import { section } from './catalogue'

/**
 * A text has to stay an array and a group such as network a plain object, since inLocale tells
 * them apart by that alone.
 */
export const app = section({
  name: ['闻笺', 'Voxiny', 'Voxiny', 'Voxiny'],
  confirmText: ['确认', '確認', 'Confirm', 'OK'],
  cancelText: ['取消', '取消', 'Cancel', 'キャンセル'],
  copySuccess: ['已复制！', '已複製！', 'Copied!', 'コピーしました'],
  copyFailed: ['复制失败', '複製失敗', 'Copy failed', 'コピーできませんでした'],
  network: {
    restored: ['网络已恢复', '網路已恢復', 'Back online', 'ネットワークに再接続しました'],
    lost: ['网络连接断开', '網路連線中斷', 'Connection lost', 'ネットワーク接続が切れました'],
    missing: [
      '网络未连接，请检查网络设置',
      '網路未連線，請檢查網路設定',
      'No connection. Check your network settings.',
      'ネットワークに接続されていません。設定をご確認ください。',
    ],
  },
})
