/*
 * Keeps the words for the members list and for the sheets that change a member, and picks those of
 * one language. A row has its translations in a fixed order: simplified Chinese, traditional
 * Chinese, English, Japanese; two that are swapped would appear in the wrong language. The parts
 * in braces, such as {name} and {count}, are places for values and have to stay the same in all
 * translations of a row. Only English needs the form with two words, to tell 1 member from 4
 * members.
 */
import { inLocale, section, type InLocale } from '@/common/i18n/catalogue'
import { isLocale } from '@/texts'

/** Words about the members of a team. */
const texts = section({
  title: ['成员', '成員', 'Members', 'メンバー'],
  invite: ['邀请', '邀請', 'Invite', '招待'],
  count: [
    '{count} 位成员',
    '{count} 位成員',
    '{count} {count|member|members}',
    'メンバー{count}人',
  ],
  owner: ['所有者', '擁有者', 'Owner', 'オーナー'],
  admin: ['管理员', '管理員', 'Admin', '管理者'],
  member: ['成员', '成員', 'Member', 'メンバー'],
  guest: ['访客', '訪客', 'Guest', 'ゲスト'],
  current: ['你', '你', 'You', '自分'],
  active: ['账号正常', '帳號正常', 'Account active', 'アカウント有効'],
  disabled: ['账号已停用', '帳號已停用', 'Account disabled', 'アカウント無効'],
  pending: ['待加入', '待加入', 'Pending', '参加待ち'],
  role: ['设置权限', '設定權限', 'Set permissions', '権限を設定'],
  disable: ['停用账号', '停用帳號', 'Disable account', 'アカウントを無効化'],
  enable: ['启用账号', '啟用帳號', 'Enable account', 'アカウントを有効化'],
  remove: ['移除成员', '移除成員', 'Remove member', 'メンバーを削除'],
  roleTitle: ['成员权限', '成員權限', 'Member permissions', 'メンバーの権限'],
  save: ['保存权限', '儲存權限', 'Save permissions', '権限を保存'],
  confirmDisable: ['停用账号', '停用帳號', 'Disable account', '無効にする'],
  confirmEnable: ['启用账号', '啟用帳號', 'Enable account', '有効にする'],
  confirmRemove: ['移除成员', '移除成員', 'Remove member', '削除する'],
  cancel: ['取消', '取消', 'Cancel', 'キャンセル'],
  memberHint: [
    '可创建、编辑和访问团队文件',
    '可建立、編輯和存取團隊檔案',
    'Create, edit and access team files',
    'チームのファイルを作成、編集、閲覧できます',
  ],
  adminHint: [
    '可管理成员、团队设置和所有团队文件',
    '可管理成員、團隊設定和所有團隊檔案',
    'Manage members, team settings and all team files',
    'メンバー、チーム設定、チームのすべてのファイルを管理できます',
  ],
  disableHint: [
    '停用后，{name} 将无法再在该团队中上传、创建或编辑文件。',
    '停用後，{name} 將無法再於此團隊中上傳、建立或編輯檔案。',
    'After disabling {name}, they can no longer upload, create or edit files in this team.',
    '無効にすると、{name}さんはこのチームでファイルのアップロード、作成、編集ができなくなります。',
  ],
  disableNote: [
    '文件、文件夹和任务不会转移。之后可以重新启用该账号。',
    '檔案、資料夾和任務不會轉移。之後可以重新啟用此帳號。',
    'Files, folders and tasks will not be transferred. You can enable the account again later.',
    'ファイル、フォルダー、タスクは移動しません。アカウントは後から有効に戻せます。',
  ],
  enableHint: [
    '启用后，{name} 可以重新访问团队空间。',
    '啟用後，{name} 可以重新存取團隊空間。',
    'After enabling {name}, they have access to the team space again.',
    '有効にすると、{name}さんは再びチームのスペースを利用できます。',
  ],
  removeHint: [
    '移除 {name} 后，其团队文件将转移给接收成员。对方的个人空间不受影响。',
    '移除 {name} 後，其團隊檔案將轉移給接收成員。對方的個人空間不受影響。',
    'After removing {name}, their team files will transfer to the receiving member. Their personal space is unaffected.',
    '削除すると、{name}さんのチームのファイルは引き継ぐメンバーに移ります。{name}さんの個人スペースには影響しません。',
  ],
  receiver: ['接收成员', '接收成員', 'Receiving member', '引き継ぐメンバー'],
  noReceiver: [
    '没有可用的接收成员',
    '沒有可用的接收成員',
    'No eligible receiving member',
    '引き継げるメンバーがいません',
  ],
  loading: ['加载中…', '載入中…', 'Loading…', '読み込み中…'],
  saving: ['正在保存…', '儲存中…', 'Saving…', '保存中…'],
  success: ['更新成功', '更新成功', 'Updated successfully', '更新しました'],
  failed: [
    '加载或保存失败，请重试。',
    '載入或儲存失敗，請再試一次。',
    'Could not load or save. Please retry.',
    '読み込みまたは保存できませんでした。もう一度お試しください。',
  ],
  offline: [
    '网络未连接，请稍后重试。',
    '網路未連線，請稍後再試。',
    'No network connection. Please retry later.',
    'ネットワークに接続されていません。後でもう一度お試しください。',
  ],
  login: [
    '登录已过期，请重新登录。',
    '登入已過期，請重新登入。',
    'Session expired. Please sign in again.',
    'ログインの有効期限が切れました。もう一度ログインしてください。',
  ],
  forbidden: [
    '你没有管理团队成员的权限。',
    '你沒有管理團隊成員的權限。',
    'You cannot manage team members.',
    'チームのメンバーを管理する権限がありません。',
  ],
  gone: [
    '该成员已不在团队中。',
    '該成員已不在團隊中。',
    'This member is no longer in the team.',
    'このメンバーはもうチームにいません。',
  ],
  changed: [
    '该成员刚刚已被其他人更改。',
    '此成員剛剛已被其他人變更。',
    'Somebody else has just changed this member.',
    'このメンバーはほかの人が変更したばかりです。',
  ],
  retry: ['重试', '重試', 'Retry', '再試行'],
  empty: ['暂无团队成员', '尚無團隊成員', 'No team members', 'メンバーはいません'],
  end: ['已加载全部成员', '已載入全部成員', 'All members loaded', 'すべてのメンバーを表示しました'],
  more: ['加载更多', '載入更多', 'Load more', 'さらに読み込む'],
})

/**
 * Derived from the table, so a new row is known to those who use the copy without a second list of
 * keys. Renaming a row breaks its users at compile time: the controller, for one, reads the rows
 * for a member who is gone and for one who was changed.
 */
export type TeamMembersCopy = InLocale<typeof texts>

/**
 * Takes any string, so a caller need not check the locale first. The controller calls it while a
 * change runs, not when it is created, so an error is told in the language that is set by then.
 * Some rows look like duplicates but are not: the button that opens a sheet and the one that
 * confirms it read alike in Chinese and English, while Japanese has a shorter word for the second.
 */
export function selectTeamMembersTexts(locale: string): TeamMembersCopy {
  // A string that is not a known locale gets simplified Chinese instead of failing; a known one,
  // such as en-US, is used as it is.
  return inLocale(texts, isLocale(locale) ? locale : 'zh-CN')
}
