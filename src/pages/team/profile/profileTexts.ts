/*
 * Keeps the words for the user's profile in a team, and picks those of one language. A row is
 * ordered simplified Chinese, traditional Chinese, English, Japanese. The rows for failures have
 * the same names as the error kinds in the profile controller, so a new kind there needs a row
 * here. The limit of 50 characters is written out in two rows and has to follow the controller's
 * constant.
 */
import { inLocale, section, type InLocale } from '@/common/i18n/catalogue'
import type { Locale } from '@/texts'

/** Words about what the user is in a team. */
const texts = section({
  title: ['个人资料', '個人資料', 'Personal profile', 'プロフィール'],
  hint: [
    '昵称和头像仅在当前团队内显示，不影响其他空间。',
    '暱稱和頭像僅在目前的團隊內顯示，不影響其他空間。',
    'Your nickname and avatar apply only to this team and do not affect other spaces.',
    'ニックネームとアイコンはこのチームだけで使われ、ほかのスペースには影響しません。',
  ],
  avatar: ['头像', '頭像', 'Avatar', 'アイコン'],
  name: ['昵称', '暱稱', 'Nickname', 'ニックネーム'],
  team: ['所属团队', '所屬團隊', 'Team', 'チーム'],
  role: ['团队角色', '團隊角色', 'Team role', 'チームでの役割'],
  id: ['用户 ID', '使用者 ID', 'User ID', 'ユーザーID'],
  owner: ['所有者', '擁有者', 'Owner', 'オーナー'],
  admin: ['管理员', '管理員', 'Admin', '管理者'],
  member: ['成员', '成員', 'Member', 'メンバー'],
  guest: ['访客', '訪客', 'Guest', 'ゲスト'],
  editName: ['修改昵称', '修改暱稱', 'Edit nickname', 'ニックネームを変更'],
  nameHint: [
    '请输入你在该团队中的名称，最多 50 个字',
    '請輸入你在此團隊中的名稱，最多 50 個字',
    'Enter your name in this team, up to 50 characters',
    'このチームで使う名前を50文字以内で入力してください',
  ],
  save: ['保存', '儲存', 'Save', '保存'],
  saved: ['团队资料已保存', '團隊資料已儲存', 'Team profile saved', 'プロフィールを保存しました'],
  loading: ['正在加载…', '載入中…', 'Loading…', '読み込み中…'],
  retry: ['重试', '重試', 'Retry', '再試行'],
  failed: [
    '出错了，请重试。',
    '發生錯誤，請再試一次。',
    'Something went wrong. Please retry.',
    '問題が発生しました。もう一度お試しください。',
  ],
  offline: [
    '当前没有网络，请联网后重试。',
    '目前沒有網路，請連線後再試一次。',
    'You are offline. Reconnect and retry.',
    'オフラインです。接続してからもう一度お試しください。',
  ],
  login: [
    '请登录并选择团队空间',
    '請登入並選擇團隊空間',
    'Sign in and select a team space',
    'ログインしてチームのスペースを選択してください',
  ],
  forbidden: [
    '你当前的成员身份无法查看或修改资料',
    '你目前的成員身分無法檢視或修改資料',
    'Your membership does not allow access or changes',
    '現在のメンバー資格では表示や変更ができません',
  ],
  invalidName: [
    '请输入 1–50 个字的昵称',
    '請輸入 1–50 個字的暱稱',
    'Enter a nickname of 1–50 characters',
    'ニックネームを1～50文字で入力してください',
  ],
  avatarFormat: [
    '请选择不超过 5 MB 的图片',
    '請選擇不超過 5 MB 的圖片',
    'Select an image no larger than 5 MB',
    '5 MB以下の画像を選択してください',
  ],
  avatarFailed: [
    '头像上传失败，请重试。',
    '頭像上傳失敗，請再試一次。',
    'Avatar upload failed. Please retry.',
    'アイコンをアップロードできませんでした。もう一度お試しください。',
  ],
  copied: ['用户 ID 已复制', '已複製使用者 ID', 'User ID copied', 'ユーザーIDをコピーしました'],
  copyFailed: [
    '复制失败，请重试。',
    '無法複製，請再試一次。',
    'Copy failed. Please retry.',
    'コピーできませんでした。もう一度お試しください。',
  ],
})

/**
 * Follows from the table, so adding a row is enough to make it available.
 */
type TeamProfileCopy = InLocale<typeof texts>

/**
 * Accepts only a known locale, so unlike its counterpart for the members it has no fallback: a
 * caller with a plain string has to check it first.
 */
export function selectTeamProfileTexts(locale: Locale): TeamProfileCopy {
  return inLocale(texts, locale)
}
