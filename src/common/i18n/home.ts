/*
 * Holds the words of the home page's menu, its account entries and the message for sharing the
 * app, reached through messages.ts under `home`. They are apart from the texts of homeTexts.ts,
 * which are chosen by a selector and not by key.
 */
import { section } from './catalogue'

/**
 * The entries of the menu sit one level deeper than the rest, so a key reads
 * `home.jumpList.logout` but `home.logoutSuccess`. `logoutRecordingBlocked` is for a logout
 * refused while a recording runs.
 */
export const home = section({
  jumpList: {
    score: ['给闻笺点个赞', '給聞箋按個讚', 'Rate Voxiny', 'Voxiny を評価'],
    share: ['分享闻笺', '分享 Voxiny', 'Share Voxiny', 'Voxinyを共有'],
    language: ['选择语言', '選擇語言', 'Language', '言語'],
    tutorial: ['关于闻笺', '關於聞箋', 'About Voxiny', 'Voxiny について'],
    feedback: ['建议与反馈', '建議與回饋', 'Feedback', 'ご意見・ご要望'],
    qa: ['客服反馈', '聯絡客服', 'Customer', 'お問い合わせ'],
    web: ['电脑使用', '使用電腦版', 'Use on desktop', 'パソコン版'],
    update: ['版本更新', '版本更新', 'Version Update', 'アップデート'],
    about: ['协议', '條款與隱私權', 'Agreement', '規約とプライバシー'],
    logout: ['退出登录', '登出', 'Logout', 'ログアウト'],
    desktopWidget: ['桌面小组件', '桌面小工具', 'Widgets', 'ウィジェット'],
    notice: ['通知', '通知', 'Notifications', '通知'],
    integrationSettings: ['集成设置', '整合設定', 'Integrations', 'サービス連携'],
    recordingSettings: ['录制设置', '錄音設定', 'Recording Settings', '録音設定'],
    keywords: ['词库', '詞庫', 'Keywords', '単語辞書'],
  },
  noLoginText: ['点击登录', '點此登入', 'Login', 'ログイン'],
  myInfoText: ['账户管理', '帳號管理', 'Account Settings', 'アカウント設定'],
  logoutSuccess: ['已退出账号', '已登出', 'Logged out', 'ログアウトしました'],
  logoutRecordingBlocked: [
    '录音进行中，暂不能退出登录',
    '錄音進行中，暫時無法登出',
    'Recording in progress. Finish it before logging out.',
    '録音中はログアウトできません。録音を終えてからお試しください。',
  ],
  shareText: [
    '您的好友分享了一款好用的语音转写软件，点击查看！',
    '您的好友分享了一款好用的語音轉文字 App，點擊查看！',
    'Your friend shared a voice transcription software, click to view',
    '友だちから便利な文字起こしアプリが届きました。タップしてご覧ください。',
  ],
})
