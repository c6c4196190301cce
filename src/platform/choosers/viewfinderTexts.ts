/*
 * Words for taking a photo and scanning a code, in Simplified Chinese, Traditional Chinese,
 * English and Japanese, in that order.
 */
import type { Text } from '@/texts'

export const take: Text = ['拍照', '拍照', 'Take photo', '撮影']
export const takeAgain: Text = ['重拍', '重拍', 'Retake', '撮り直す']
export const use: Text = ['使用照片', '使用照片', 'Use Photo', '写真を使用']
export const scanHint: Text = [
  '将二维码放入框内',
  '將 QR 碼放入框內',
  'Point the camera at the QR code',
  'QR コードを枠内に合わせてください',
]
