/*
 * Keeps the sentences for creating a team, inviting to it and failing at either, and builds the
 * message that goes out with an invitation link. Translations are told apart by position alone:
 * Simplified Chinese, Traditional Chinese, English, Japanese. Some keys are more than labels:
 * spaceErrorMessage looks up `forbidden`, `recording`, `createdSwitchFailed` and `avatarFormat` by
 * the kind of the failure, so renaming one means renaming the kind too.
 */
import { defaultLocale, fillIn, isLocale } from '@/texts'
import { inLocale, section, type InLocale } from '../i18n/catalogue'

/** Words about new teams and invitations. */
const texts = section({
  created: ['团队创建成功', '團隊建立成功', 'Team created successfully', 'チームを作成しました'],
  collaborate: [
    '邀请成员，开始协作',
    '邀請成員，開始協作',
    'Invite members and start collaborating',
    'メンバーを招待して、共同作業を始めましょう',
  ],
  invite: ['邀请成员', '邀請成員', 'Invite members', 'メンバーを招待'],
  start: ['开始使用', '開始使用', 'Get started', '使い始める'],
  /** `beforeTeam`, the team's name and `sentenceEnd` follow. */
  inviteHint: [
    '将链接发送给成员，即可申请加入',
    '將連結傳送給成員，即可申請加入',
    'Send this link to members so they can apply to join ',
    'リンクを送ると、メンバーが参加を申請できます：',
  ],
  beforeTeam: ['', '', ' ', ''],
  sentenceEnd: ['。', '。', '.', ''],
  inviteLink: ['邀请链接', '邀請連結', 'Invitation link', '招待リンク'],
  validity: [
    '链接默认 {days} 天内有效',
    '連結預設 {days} 天內有效',
    'Links are valid for {days} days by default',
    'リンクの有効期間は通常{days}日間です',
  ],
  expires: [
    '有效期至 {date}。刷新后，旧链接立即失效。',
    '有效期限至 {date}。重新產生後，舊連結會立即失效。',
    'Valid until {date}. Refreshing the link immediately invalidates the previous one.',
    '{date}まで有効です。リンクを更新すると、以前のリンクはすぐに無効になります。',
  ],
  copyLink: ['复制邀请链接', '複製邀請連結', 'Copy invitation link', '招待リンクをコピー'],
  refresh: ['刷新链接', '重新產生連結', 'Refresh link', 'リンクを更新'],
  loading: ['加载中…', '載入中…', 'Loading…', '読み込み中…'],
  retry: ['重试', '重試', 'Retry', '再試行'],
  copied: [
    '邀请链接已复制',
    '已複製邀請連結',
    'Invitation link copied',
    '招待リンクをコピーしました',
  ],
  copyInviteText: [
    '我和“{team}”的小伙伴都在闻笺等你，用这个专属链接加入我们吧{url}',
    '我和「{team}」的夥伴都在聞箋等你，用這個專屬連結加入我們吧：{url}',
    'My teammates in “{team}” and I are waiting for you on Voxiny. Use this exclusive link to join us: {url}',
    '「{team}」のメンバーがVoxinyでお待ちしています。こちらの専用リンクからご参加ください：{url}',
  ],
  failed: [
    '加载失败，请重试',
    '載入失敗，請再試一次',
    'Unable to load. Please retry.',
    '読み込めませんでした。もう一度お試しください。',
  ],
  forbidden: [
    '你没有管理该团队的权限。',
    '你沒有管理此團隊的權限。',
    'You cannot manage this team.',
    'このチームを管理する権限がありません。',
  ],
  recording: [
    '请先结束录音，再创建或切换空间。',
    '請先結束錄音，再建立或切換空間。',
    'Stop recording before creating or switching spaces.',
    'スペースの作成や切り替えは、録音を終了してから行ってください。',
  ],
  createdSwitchFailed: [
    '团队已创建，但进入失败。再次点击“创建团队”即可重试进入。',
    '團隊已建立，但無法進入。再次點選「建立團隊」即可重試。',
    'Team created, but entering failed. Tap Create again to retry entering.',
    'チームは作成されましたが、移動できませんでした。もう一度「チームを作成」をタップしてください。',
  ],
  avatarFailed: [
    '头像上传失败，请重试。',
    '頭像上傳失敗，請再試一次。',
    'Avatar upload failed. Please retry.',
    'アイコンをアップロードできませんでした。もう一度お試しください。',
  ],
  avatarFormat: [
    '请使用不超过 1 MB 的 JPG 或 PNG 图片。',
    '請使用不超過 1 MB 的 JPG 或 PNG 圖片。',
    'Use a JPG or PNG avatar no larger than 1 MB.',
    'アイコンには1 MB以下のJPGまたはPNG画像を使ってください。',
  ],
})

/**
 * Follows the table by itself; spaceErrorMessage relies on it when it reads a text by the name of
 * a failure.
 */
export type SpaceSheetCopy = InLocale<typeof texts>

export function selectSpaceSheetTexts(locale: string): SpaceSheetCopy {
  // An unknown locale falls back to the default one, so callers can pass on any string.
  // Placeholders like {days} and {date} are still in the texts that come back.
  return inLocale(texts, isLocale(locale) ? locale : defaultLocale)
}

/** What somebody who invites sends to others. */
export function buildInviteShareText(locale: string, team: string, url: string): string {
  // Both values go in by name, since the wordings differ in what surrounds them. In English the
  // team "Sales" gives a text that starts with: My teammates in “Sales” and I. The link comes last
  // in all four wordings, so no punctuation after it can be taken for a part of it.
  return fillIn(selectSpaceSheetTexts(locale).copyInviteText, { team, url })
}
