/*
 * Holds the wording shown for a team's settings and for team actions that the phone app passes on
 * to the web or desktop app, and hands it out in one language. Each entry lists its text as
 * Simplified Chinese, Traditional Chinese, English and Japanese; the entries carry no language
 * labels, so that order must be kept. `selectTeamSettingsTexts` settles the language and lets
 * `inLocale` narrow the table to it. Some entries form one message: `before` with `nameAction` put
 * in for {action}, then `settingsPath`, then `after` reads as a full instruction to go to "Team
 * management > Team settings".
 */
import { isLocale } from '@/texts'
import { currentLocale } from '../i18n'
import { inLocale, section, type InLocale } from '../i18n/catalogue'

/** Words about a team itself, and about what is done on the web or a computer. */
const texts = section({
  title: ['团队设置', '團隊設定', 'Team settings', 'チーム設定'],
  save: ['保存', '儲存', 'Save', '保存'],
  cancel: ['取消', '取消', 'Cancel', 'キャンセル'],
  saving: ['正在处理…', '處理中…', 'Processing…', '処理中…'],
  saved: ['已保存', '已儲存', 'Saved', '保存しました'],
  reconnect: [
    '操作已完成，请重新选择团队空间。',
    '操作已完成，請重新選擇團隊空間。',
    'Operation completed. Please select the team workspace again.',
    '操作が完了しました。もう一度チームのスペースを選択してください。',
  ],
  changeFailed: [
    '修改失败，请重试。',
    '更新失敗，請再試一次。',
    'Could not save the change. Please retry.',
    '変更できませんでした。もう一度お試しください。',
  ],
  unclear: [
    '没有收到回应，操作可能已经完成。请查看团队后再试。',
    '沒有收到回應，操作可能已經完成。請查看團隊後再試。',
    'No answer came, so this may have been done. Check the team before you try again.',
    '応答がなかったため、完了している可能性があります。チームをご確認のうえ、もう一度お試しください。',
  ],
  nameHint: [
    '请输入团队名称，最多 30 个字。',
    '請輸入團隊名稱，最多 30 個字。',
    'Enter a team name, up to 30 characters.',
    'チーム名を30文字以内で入力してください。',
  ],
  idHint: [
    '团队 ID 仅可修改一次。请使用 3–32 位字母、数字、下划线或连字符。团队链接也会随之改变。',
    '團隊 ID 只能修改一次。請使用 3–32 個字母、數字、底線或連字號。團隊連結也會隨之改變。',
    'The team ID can only be changed once. Use 3–32 letters, numbers, underscores or hyphens. The team link will change.',
    'チームIDを変更できるのは1回だけです。3～32文字の英数字、アンダースコア、ハイフンを使ってください。チームのリンクも変わります。',
  ],
  invalidName: [
    '请输入不超过 30 个字的团队名称。',
    '請輸入不超過 30 個字的團隊名稱。',
    'Enter a team name of up to 30 characters.',
    'チーム名は30文字以内で入力してください。',
  ],
  invalidId: [
    '请使用 3–32 位字母、数字、下划线或连字符。',
    '請使用 3–32 個字母、數字、底線或連字號。',
    'Use 3–32 letters, numbers, underscores or hyphens.',
    '3～32文字の英数字、アンダースコア、ハイフンを使ってください。',
  ],
  idLocked: [
    '团队 ID 已修改过，无法再次修改。',
    '團隊 ID 已修改過，無法再次修改。',
    'The team ID has already been changed.',
    'チームIDはすでに変更されています。',
  ],
  receiver: ['接收成员', '接收成員', 'Receiving member', '引き継ぐメンバー'],
  selectReceiver: ['请选择成员', '請選擇成員', 'Select a member', 'メンバーを選択'],
  noReceiver: [
    '没有可选择的成员',
    '沒有可選擇的成員',
    'No eligible members',
    '選択できるメンバーがいません',
  ],
  transferHint: [
    '所有权将转让给另一位有效成员，你将成为管理员。团队内容和成员保持不变。',
    '擁有權將轉移給另一位有效成員，你將成為管理員。團隊內容和成員維持不變。',
    'Ownership passes to another active member, and you become an admin. The team’s content and members stay as they are.',
    'オーナー権限は別の有効なメンバーに移り、あなたは管理者になります。チームの内容とメンバーは変わりません。',
  ],
  currentTeamId: ['当前团队 ID：', '目前的團隊 ID：', 'Current team ID: ', '現在のチームID：'],
  confirmHint: ['请输入 {id}', '請輸入 {id}', 'Enter {id}', '{id}と入力'],
  invalidConfirmation: [
    '请输入当前团队 ID 以确认。',
    '請輸入目前的團隊 ID 以確認。',
    'Enter the current team ID to confirm.',
    '確認のため、現在のチームIDを入力してください。',
  ],
  confirmTransfer: ['确认转让', '確認轉移', 'Confirm transfer', '譲渡する'],
  confirmDissolve: ['确认解散', '確認解散', 'Confirm dissolution', '解散する'],
  dissolveHint: [
    '解散后，团队、成员关系以及所有团队文件和数据将被永久删除。你的个人空间不受影响。',
    '解散後，團隊、成員關係以及所有團隊檔案和資料將永久刪除。你的個人空間不受影響。',
    'Dissolving permanently deletes the team, memberships and all team files and data. Your personal workspace is unaffected.',
    '解散すると、チーム、メンバーの所属、チームのすべてのファイルとデータが完全に削除されます。個人スペースには影響しません。',
  ],
  avatarFormat: [
    '请选择不超过 1 MB 的 JPG 或 PNG 图片。',
    '請選擇不超過 1 MB 的 JPG 或 PNG 圖片。',
    'Choose a JPG or PNG image no larger than 1 MB.',
    '1 MB以下のJPGまたはPNG画像を選択してください。',
  ],
  avatarFailed: [
    '头像上传失败，请重试。',
    '頭像上傳失敗，請再試一次。',
    'Avatar upload failed. Please retry.',
    'アイコンをアップロードできませんでした。もう一度お試しください。',
  ],
  recording: [
    '请先结束录音，再继续操作。',
    '請先結束錄音，再繼續操作。',
    'Finish recording before continuing.',
    '録音を終了してから続けてください。',
  ],
  dissolved: [
    '团队已解散，已切换到个人空间。',
    '團隊已解散，已切換到個人空間。',
    'Team dissolved. Switched to your personal workspace.',
    'チームを解散し、個人スペースに切り替えました。',
  ],
  avatar: ['团队头像', '團隊頭像', 'Team avatar', 'チームのアイコン'],
  name: ['团队名称', '團隊名稱', 'Team name', 'チーム名'],
  id: ['团队 ID', '團隊 ID', 'Team ID', 'チームID'],
  link: ['团队链接', '團隊連結', 'Team link', 'チームのリンク'],
  transfer: ['转让团队', '轉移團隊', 'Transfer team', 'チームの譲渡'],
  dissolve: ['解散团队', '解散團隊', 'Dissolve team', 'チームの解散'],
  loading: [
    '正在加载团队信息…',
    '正在載入團隊資訊…',
    'Loading team details…',
    'チーム情報を読み込み中…',
  ],
  failed: [
    '无法加载团队信息',
    '無法載入團隊資訊',
    'Could not load team details',
    'チーム情報を読み込めませんでした',
  ],
  offline: ['当前没有网络', '目前沒有網路', 'You are offline', 'オフラインです'],
  login: [
    '请登录并选择团队',
    '請登入並選擇團隊',
    'Sign in and select a team',
    'ログインしてチームを選択してください',
  ],
  forbidden: [
    '你没有查看团队信息的权限',
    '你沒有查看團隊資訊的權限',
    'You do not have permission to view team details',
    'チーム情報を表示する権限がありません',
  ],
  retry: ['重试', '重試', 'Retry', '再試行'],
  copied: ['已复制', '已複製', 'Copied', 'コピーしました'],
  copyFailed: [
    '复制失败，请重试。',
    '無法複製，請再試一次。',
    'Could not copy. Try again.',
    'コピーできませんでした。もう一度お試しください。',
  ],

  heading: [
    '请在网页版或电脑客户端继续',
    '請在網頁版或電腦版繼續',
    'Continue on the web or desktop app',
    'Web版またはデスクトップ版で続ける',
  ],
  // A place in the web app follows `before`, and `after` follows the place.
  before: [
    '手机 APP 暂不支持{action}。请登录网页版或电脑客户端，进入',
    '手機 APP 暫不支援{action}。請登入網頁版或電腦版，前往',
    'The mobile app does not yet support {action}. Sign in on the web or desktop app and go to',
    'スマートフォン版は{action}にまだ対応していません。Web版またはデスクトップ版にログインし、',
  ],
  after: ['完成操作。', '完成操作。', 'to complete the action.', 'から操作してください。'],
  website: ['网址', '網址', 'Website', 'Webサイト'],
  done: ['知道了', '知道了', 'Got it', 'OK'],
  nameAction: ['修改团队名称', '修改團隊名稱', 'renaming the team', 'チーム名の変更'],
  idAction: ['修改团队 ID', '修改團隊 ID', 'changing the team ID', 'チームIDの変更'],
  avatarAction: [
    '修改团队头像',
    '修改團隊頭像',
    'changing the team avatar',
    'チームのアイコンの変更',
  ],
  membersAction: ['管理团队成员', '管理團隊成員', 'managing team members', 'メンバーの管理'],
  trashAction: [
    '管理团队回收站',
    '管理團隊資源回收桶',
    'managing team trash',
    'チームのゴミ箱の管理',
  ],
  recordingAction: ['团队录音', '團隊錄音', 'team recording', 'チームでの録音'],
  importAction: [
    '导入团队文件',
    '匯入團隊檔案',
    'team file imports',
    'チームへのファイルのインポート',
  ],
  aiAction: ['团队 AI 对话', '團隊 AI 對話', 'team AI chat', 'チームでのAIチャット'],
  settingsPath: [
    '团队管理 > 团队设置',
    '團隊管理 > 團隊設定',
    'Team management > Team settings',
    'チーム管理 > チーム設定',
  ],
  membersPath: [
    '团队管理 > 成员',
    '團隊管理 > 成員',
    'Team management > Members',
    'チーム管理 > メンバー',
  ],
  trashPath: ['回收站', '資源回收桶', 'Trash', 'ゴミ箱'],
  recordingPath: ['录音', '錄音', 'Recording', '録音'],
  importPath: ['所有文件', '所有檔案', 'All files', 'すべてのファイル'],
  aiPath: ['AI 对话', 'AI 對話', 'AI chat', 'AIチャット'],
})

/**
 * Derived from the table, so a key that is added, renamed or dropped in `texts` changes this type
 * with it, and code that still uses an old key stops compiling. The types don't tell which texts
 * hold a placeholder: `confirmHint` expects {id} and `before` expects {action}, and no value for
 * either is passed in here, so filling them is left to whoever shows the text. Keep the braces and
 * the names inside them alike in all four languages.
 */
export type TeamSettingsCopy = InLocale<typeof texts>

/**
 * The default is worked out at each call, not once on loading, so a call after a change of
 * language gives the new wording, while an object fetched earlier is not swapped by this function.
 * Limits are written out in the sentences and must be changed along with the code that enforces
 * them: `avatarFormat` names 1 MB and JPG or PNG, which is what `uploadTeamPicture` accepts for
 * "team-avatar", not the 5 MB and wider formats of "team-member-avatar".
 */
export function selectTeamSettingsTexts(locale: string = currentLocale()): TeamSettingsCopy {
  // The parameter is a plain string, so it has to pass `isLocale` before it may pick a language.
  // Whatever fails that check, an empty string or a made-up code such as "xx", gets the "zh-CN"
  // wording instead of an error or a missing text. The fallback is silent: a caller can't tell
  // from the result that its locale was not known. A language added to the app needs its own text
  // in every entry above.
  return inLocale(texts, isLocale(locale) ? locale : 'zh-CN')
}
