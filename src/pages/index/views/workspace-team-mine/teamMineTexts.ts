/*
 * Holds the words for a team's members, roles, settings and loading states in four languages, and
 * hands out those of one locale. The order within an entry is fixed: Simplified Chinese,
 * Traditional Chinese, English, Japanese. A text put in the wrong place would appear in another
 * language.
 */
import { inLocale, section, type InLocale } from '@/common/i18n/catalogue'
import { isLocale } from '@/texts'

/** What "Mine" says in a team. */
const texts = section({
  members: ['成员', '成員', 'Members', 'メンバー'],
  memberCount: ['{count} 位成员', '{count} 位成員', '{count} {count|member|members}', '{count}人'],
  owner: ['所有者', '擁有者', 'Owner', 'オーナー'],
  admin: ['管理员', '管理員', 'Admin', '管理者'],
  member: ['成员', '成員', 'Member', 'メンバー'],
  guest: ['访客', '訪客', 'Guest', 'ゲスト'],
  invite: ['邀请', '邀請', 'Invite', '招待'],
  profile: ['个人资料', '個人資料', 'Profile', 'プロフィール'],
  manage: ['管理成员', '管理成員', 'Manage members', 'メンバーを管理'],
  settings: ['团队设置', '團隊設定', 'Team settings', 'チーム設定'],
  keywords: ['团队词库', '團隊詞庫', 'Team vocabulary', 'チームの単語辞書'],
  trash: ['回收站', '資源回收桶', 'Trash', 'ゴミ箱'],
  loading: [
    '正在加载团队信息…',
    '正在載入團隊資訊…',
    'Loading team information…',
    'チーム情報を読み込み中…',
  ],
  failed: [
    '无法加载团队信息',
    '無法載入團隊資訊',
    'Could not load team information',
    'チーム情報を読み込めませんでした',
  ],
  offline: ['当前没有网络', '目前沒有網路', 'You are offline', 'オフラインです'],
  login: ['请重新登录', '請重新登入', 'Please sign in again', 'もう一度ログインしてください'],
  forbidden: [
    '你没有查看此信息的权限',
    '你沒有查看此資訊的權限',
    'You do not have permission to view this information',
    'この情報を表示する権限がありません',
  ],
  retry: ['重试', '重試', 'Retry', '再試行'],
})

/**
 * Derived from the table, so a key added there belongs to the type without another edit.
 */
export type TeamMineCopy = InLocale<typeof texts>

export function selectTeamMineTexts(locale: string): TeamMineCopy {
  // Any string may be passed: one that isLocale rejects gets the Chinese texts of zh-CN.
  return inLocale(texts, isLocale(locale) ? locale : 'zh-CN')
}
