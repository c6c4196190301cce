/*
 * Holds the words that the surfaces put on buttons or give to screen readers. Each entry lists
 * simplified Chinese, traditional Chinese, English and Japanese in this order, and systemText
 * turns an entry into the string to show.
 */
import type { Text } from '@/texts'

export const confirmLabel: Text = ['确定', '確定', 'OK', 'OK']

export const cancelLabel: Text = ['取消', '取消', 'Cancel', 'キャンセル']

/**
 * For waits that the user may leave: the sign goes, the work runs on.
 */
export const goOnLabel: Text = [
  '在后台继续',
  '在背景繼續',
  'Continue in background',
  'バックグラウンドで続ける',
]

export const openOutsideLabel: Text = [
  '在浏览器中打开',
  '在瀏覽器中開啟',
  'Open in Browser',
  'ブラウザーで開く',
]

export const copyLabel: Text = ['复制', '複製', 'Copy', 'コピー']

export const tryAgainLabel: Text = ['重试', '再試一次', 'Try again', 'もう一度試す']

// For those who can't see the surface.

export const choiceLabel: Text = ['请选择', '請選擇', 'Choose an option', '選択してください']

export const picturesLabel: Text = ['图片预览', '圖片預覽', 'Picture preview', '画像プレビュー']

export const backLabel: Text = ['返回', '返回', 'Back', '戻る']

export const closeLabel: Text = ['关闭', '關閉', 'Close', '閉じる']

export const removeLabel: Text = ['移除', '移除', 'Remove', '削除']

export const fontSizeLabel: Text = ['字号', '字級', 'Text size', '文字サイズ']
