import { tellRefusedWrites, type RefusedWrite } from './diskSpace'
import { showDialog } from './surfaces/dialog'
import { systemText, type SystemText } from './systemTexts'

/** From now on the user learns in a dialog that the disk took no more. */
export function showDiskNotices() {
  tellRefusedWrites((refusal) => {
    const { title, content } = notices[refusal]
    showDialog({ title: systemText(title), content: systemText(content), cancelText: '' })
  })
}

const notices: Record<RefusedWrite, { title: SystemText; content: SystemText }> = {
  'disk full': {
    title: {
      'zh-CN': '存储空间不足',
      'zh-TW': '儲存空間不足',
      'en-US': 'Storage full',
      'ja-JP': '空き容量が不足しています',
    },
    content: {
      'zh-CN': '设备存储空间已满，新内容无法保存。请清理空间后重试。',
      'zh-TW': '裝置儲存空間已滿，無法儲存新內容。請清出空間後再試一次。',
      'en-US': 'Your device has no room for new content. Free up some space, then try again.',
      'ja-JP': '新しいデータを保存できません。不要なデータを削除してから、もう一度お試しください。',
    },
  },
  'disk fault': {
    title: {
      'zh-CN': '保存失败',
      'zh-TW': '儲存失敗',
      'en-US': 'Not saved',
      'ja-JP': '保存できませんでした',
    },
    content: {
      'zh-CN': '最新内容未能保存到设备。如果问题反复出现，请重新启动浏览器。',
      'zh-TW': '最新內容未能儲存到裝置。如果問題持續發生，請重新啟動瀏覽器。',
      'en-US':
        'Your latest changes couldn’t be saved on this device. If this keeps happening, restart your browser.',
      'ja-JP':
        '最新の変更をデバイスに保存できませんでした。問題が続く場合は、ブラウザを再起動してください。',
    },
  },
}
