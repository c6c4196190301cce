import { section } from '../i18n/catalogue'

/** Words of the page that answers an invitation. */
export const teamJoinTexts = section({
  title: ['加入团队', '加入團隊', 'Join Team', 'チームに参加'],
  loading: ['正在加载团队', '正在載入團隊', 'Loading team', 'チームを読み込み中'],
  unknownInviter: ['好友', '好友', 'Friend', '友だち'],
  unknownTeam: ['团队', '團隊', 'Team', 'チーム'],
  inviteLine: [
    '「{name}」邀请你加入「{teamName}」团队',
    '「{name}」邀請你加入「{teamName}」團隊',
    '"{name}" invited you to join the "{teamName}" team',
    '「{name}」さんから「{teamName}」チームに招待されています',
  ],
  description: [
    '加入后可查看该团队空间中的文件。',
    '加入後可檢視該團隊空間中的檔案。',
    'After joining, you can view files in this team space.',
    '参加すると、このチームスペースのファイルを閲覧できます。',
  ],
  invalidLink: [
    '邀请链接无效或已过期',
    '邀請連結無效或已過期',
    'This invite link is invalid or expired',
    '招待リンクが無効か、有効期限が切れています',
  ],
  loadFailed: [
    '邀请信息加载失败',
    '無法載入邀請資訊',
    'Failed to load invite information',
    '招待情報を読み込めませんでした',
  ],
  joinFailed: [
    '加入团队失败',
    '無法加入團隊',
    'Failed to join team',
    'チームに参加できませんでした',
  ],
  switchFailed: [
    '切换团队失败',
    '無法切換團隊',
    'Failed to switch team',
    'チームを切り替えられませんでした',
  ],
  accept: ['接受邀请', '接受邀請', 'Accept Invite', '招待を受ける'],
  accepting: ['正在加入…', '正在加入…', 'Joining...', '参加しています…'],
  decline: ['暂不加入', '暫不加入', 'Not now', '今はしない'],
  offline: [
    '请连接网络后重试。',
    '請連上網路後再試一次。',
    'Connect to the network and try again.',
    'ネットワークに接続してから、もう一度お試しください。',
  ],
  regionMismatch: [
    '该邀请属于其他登录区域。请登录对应区域后，重新打开邀请。',
    '此邀請屬於其他登入地區。請登入對應的地區後，重新開啟邀請。',
    'This invitation belongs to another login region. Sign in to that region and reopen the invitation.',
    'この招待は別のログイン地域のものです。その地域でログインしてから、招待をもう一度開いてください。',
  ],
  login: [
    '登录后即可接受邀请。',
    '登入後即可接受邀請。',
    'Sign in to accept this invitation.',
    'ログインすると招待を受けられます。',
  ],
  recording: [
    '请先结束录音，再加入团队。',
    '請先結束錄音，再加入團隊。',
    'Stop recording before joining the team.',
    '録音を終了してから参加してください。',
  ],
  retry: ['重试', '重試', 'Retry', '再試行'],
  loginJoin: ['登录并加入', '登入並加入', 'Sign in and join', 'ログインして参加'],
})
