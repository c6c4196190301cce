/*
 * Words for the support page: the ways to get in touch, the hours in which someone answers, and
 * copying the email address. The contact channels are LINE and WeChat, and the service hours have
 * a variant for each.
 */
import { section } from './catalogue'

/**
 * The bullets and the emoji are part of the texts, so a screen that adds its own would show two.
 * text2 and text2Mainland differ in the channel but give the same hours, 9:00-18:00 on weekdays;
 * new hours go into both.
 */
export const qa = section({
  title: ['客服反馈', '聯絡客服', 'Contact Support', 'お問い合わせ'],
  subtitle: [
    '有任何问题，欢迎联系我们',
    '有任何問題，歡迎與我們聯絡',
    "We're here to help",
    'お気軽にお問い合わせください',
  ],
  line: {
    title: ['LINE 客服', 'LINE 客服', 'LINE Support', 'LINE サポート'],
    desc: ['通过 LINE 联系我们', '透過 LINE 聯絡我們', 'Contact via LINE', 'LINE でお問い合わせ'],
  },
  wecom: {
    title: ['微信客服', '微信客服', 'WeChat Support', 'WeChat サポート'],
    desc: [
      '通过微信联系我们',
      '透過微信聯絡我們',
      'Contact us instantly via WeChat',
      'WeChat でお問い合わせ',
    ],
    openFailed: [
      '微信客服打开失败，请确认已安装微信后重试',
      '無法開啟微信客服，請確認已安裝微信後再試',
      'Unable to open WeChat Support. Please install WeChat and try again.',
      'WeChat サポートを開けませんでした。WeChat をインストールしてから、もう一度お試しください。',
    ],
  },
  tips: {
    title: ['💡 服务时间', '💡 服務時間', '💡 Service Hours', '💡 対応時間'],
    text1: [
      '• 邮件回复时间：24小时内',
      '• 電子郵件：24小時內回覆',
      '• Email response: Within 24 hours',
      '• メール：24時間以内に返信',
    ],
    text2: [
      '• LINE 在线时间：工作日 9:00-18:00',
      '• LINE：週一至週五 9:00-18:00',
      '• LINE online: Mon-Fri 9:00-18:00',
      '• LINE：平日 9:00～18:00',
    ],
    text2Mainland: [
      '• 微信 在线时间：工作日 9:00-18:00',
      '• 微信：週一至週五 9:00-18:00',
      '• WeChat online: Mon-Fri 9:00-18:00',
      '• WeChat：平日 9:00～18:00',
    ],
    text3: [
      '• 节假日可能会延迟回复，敬请谅解',
      '• 假日回覆可能較慢，敬請見諒',
      '• Delays may occur on holidays',
      '• 休日は返信が遅れる場合があります',
    ],
  },
  copyEmail: {
    desc: ['复制邮箱', '複製電子郵件', 'Copy email', 'メールアドレスをコピー'],
  },
})
