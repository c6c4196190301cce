/*
 * Holds the wording of the space switcher in one table and hands it out for a single language.
 * Each entry lists its translations by position: Simplified Chinese, Traditional Chinese, English,
 * Japanese. A text put in the wrong place would therefore show up in the wrong language. Callers
 * go through selectSpaceTexts and read the entries by name, as goToSpace does with `elsewhere`.
 */
import { defaultLocale, isLocale } from '@/texts'
import { inLocale, section, type InLocale } from '../i18n/catalogue'

/** Words of the space switcher, some of which the home page borrows. */
const texts = section({
  select: ['选择空间', '選擇空間', 'Select space', 'スペースを選択'],
  teams: ['团队空间', '團隊空間', 'Team spaces', 'チームスペース'],
  create: ['创建团队', '建立團隊', 'Create team', 'チームを作成'],
  empty: ['暂无团队空间', '尚無團隊空間', 'No team spaces yet', 'チームスペースはまだありません'],
  emptyHint: [
    '创建团队，共享录音、转写和会议纪要。',
    '建立團隊，一起共享錄音、逐字稿和會議記錄。',
    'Create a team to share recordings, transcripts and meeting notes.',
    'チームを作成すると、録音、文字起こし、議事録を共有できます。',
  ],
  avatar: ['团队头像', '團隊頭像', 'Team avatar', 'チームのアイコン'],
  setAvatar: ['设置团队头像', '設定團隊頭像', 'Set team avatar', 'チームのアイコンを設定'],
  avatarHint: [
    '不上传图片时，将使用团队名称的首字。',
    '未上傳圖片時，會使用團隊名稱的第一個字。',
    'Without an image, the first letter of the team name will be used.',
    '画像がない場合は、チーム名の最初の文字が表示されます。',
  ],
  name: ['团队名称', '團隊名稱', 'Team name', 'チーム名'],
  placeholder: [
    '请输入团队名称（必填）',
    '請輸入團隊名稱（必填）',
    'Enter team name (required)',
    'チーム名を入力（必須）',
  ],
  owner: ['所有者', '擁有者', 'Owner', 'オーナー'],
  admin: ['管理员', '管理員', 'Admin', '管理者'],
  member: ['成员', '成員', 'Member', 'メンバー'],
  guest: ['访客', '訪客', 'Guest', 'ゲスト'],
  /** Follows the number of members. */
  people: ['{count}人', '{count} 人', '{count} {count|member|members}', '{count}人'],
  creating: ['创建中…', '建立中…', 'Creating…', '作成中…'],
  loadFailed: [
    '空间加载失败，请重试',
    '空間載入失敗，請再試一次',
    'Could not load spaces. Try again.',
    'スペースを読み込めませんでした。もう一度お試しください。',
  ],
  elsewhere: [
    '这条通知来自你的另一个空间，要切换过去吗？',
    '這則通知來自你的另一個空間，要切換過去嗎？',
    'This notification is from another of your spaces. Switch to it?',
    '別のスペースからの通知です。そのスペースに切り替えますか？',
  ],
  failed: [
    '操作失败，请重试',
    '操作失敗，請再試一次',
    'Could not complete the action. Try again.',
    '操作を完了できませんでした。もう一度お試しください。',
  ],
})

/**
 * Derived from the table, so an entry added or renamed there changes this type as well.
 */
export type SpaceSelectorCopy = InLocale<typeof texts>

export function selectSpaceTexts(locale: string): SpaceSelectorCopy {
  // A locale that the app does not know gets the default language instead of failing. No values
  // are passed in here, so a placeholder such as {count} is left to whoever shows the text.
  return inLocale(texts, isLocale(locale) ? locale : defaultLocale)
}
