/*
 * Holds the words for refused team access in four languages and hands out those of one locale.
 * Every list has the same order: simplified Chinese, traditional Chinese, English, Japanese. A
 * selector first turns the locale that it is given into a known one and then lets `inLocale` pick
 * from its table. The names of the operations come from the keys of the second table, so the
 * access checks accept just what has words here, and 'file-write' besides.
 */
import { isLocale, type Locale } from '@/texts'
import { inLocale, section, type InLocale } from '../i18n/catalogue'

/**
 * These sentences stand alone, without the name of an operation. That is why 'forbidden', which
 * has to name one, is missing here and found in `messages`. The keys `disabled` and `gone` are in
 * both tables: here as one short sentence, there as the longer body of a notice that has a title
 * of its own. `checking` and `cancel` are no refusals but label the sign that is shown while an
 * answer is awaited.
 */
const shortTexts = section({
  login: [
    '请重新登录并选择团队',
    '請重新登入並選擇團隊',
    'Sign in and select your team again',
    'もう一度ログインして、チームを選択してください',
  ],
  offline: [
    '请连接网络后重试',
    '請連上網路後再試一次',
    'Connect to the network and try again',
    'ネットワークに接続してから、もう一度お試しください',
  ],
  stale: [
    '账号或空间已切换，请返回原空间',
    '帳號或空間已切換，請返回原本的空間',
    'Account or workspace changed. Return to the original workspace.',
    'アカウントまたはスペースが切り替わりました。元のスペースに戻ってください。',
  ],
  failed: [
    '无法确认团队权限，请重试',
    '無法確認團隊權限，請再試一次',
    'Could not verify team access. Please try again.',
    'チームの権限を確認できませんでした。もう一度お試しください。',
  ],
  disabled: [
    '你的团队账号已被停用，请联系管理员',
    '你的團隊帳號已被停用，請聯絡管理員',
    'Your team account is disabled. Contact an administrator.',
    'チームでのアカウントが無効になっています。管理者にお問い合わせください。',
  ],
  gone: [
    '你已不在该团队中，请切换空间',
    '你已不在此團隊中，請切換空間',
    'You’re no longer in this team. Switch to another space.',
    'このチームのメンバーではありません。別のスペースに切り替えてください。',
  ],
  cancel: ['取消', '取消', 'Cancel', 'キャンセル'],
  checking: [
    '正在确认团队权限…',
    '正在確認團隊權限…',
    'Checking your team access…',
    'チームの権限を確認しています…',
  ],
  device: [
    '当前账号已在其他设备录制，请结束后再试',
    '此帳號正在其他裝置上錄音，請先結束該錄音',
    'This account is recording on another device. End that recording first.',
    'このアカウントは別の端末で録音中です。先にその録音を終了してください。',
  ],
  uncertain: [
    '提交结果未确认，本地文件已保留，请先查看云端记录',
    '尚未確認是否提交成功，本機檔案已保留，請先查看雲端紀錄',
    'Submission is unconfirmed. Local files are kept. Check cloud records first.',
    '送信できたか確認できません。端末のファイルは残っています。先にクラウドの記録をご確認ください。',
  ],
})

/** `operations` complete the sentences of the two refusals. */
const messages = section({
  ownerForbidden: [
    '你的角色无权{operation}，仅团队所有者可以操作，请联系团队所有者。',
    '你的角色無權{operation}，只有團隊擁有者可以操作，請聯絡團隊擁有者。',
    'Your role does not allow you to {operation}. Only the team owner can do this. Contact the team owner.',
    '{operation}する権限がありません。この操作ができるのはチームのオーナーだけです。オーナーにお問い合わせください。',
  ],
  forbidden: [
    '你的角色无权{operation}，请联系团队所有者或管理员。',
    '你的角色無權{operation}，請聯絡團隊擁有者或管理員。',
    'Your role does not allow you to {operation}. Contact the team owner or an administrator.',
    '{operation}する権限がありません。チームのオーナーまたは管理者にお問い合わせください。',
  ],
  disabledTitle: [
    '团队账号已停用',
    '團隊帳號已停用',
    'Team account disabled',
    'チームのアカウントが無効です',
  ],
  disabled: [
    '你在该团队中的账号已被停用，无法查看团队内容。如需恢复，请联系所有者或管理员。',
    '你在此團隊中的帳號已被停用，無法查看團隊內容。如需恢復，請聯絡擁有者或管理員。',
    'Your account has been disabled in this team. Team content is unavailable. Contact the owner or an administrator to restore access.',
    'このチームでのアカウントが無効になったため、チームの内容を表示できません。利用を再開するには、オーナーまたは管理者にお問い合わせください。',
  ],
  goneTitle: [
    '你已不在该团队中',
    '你已不在此團隊中',
    'You’re no longer in this team',
    'このチームのメンバーではありません',
  ],
  gone: [
    '团队已解散，或你已被移出，无法再查看团队内容。你的个人空间不受影响。',
    '團隊已解散，或你已被移出，無法再查看團隊內容。你的個人空間不受影響。',
    'The team was dissolved, or you were removed from it. Its content is unavailable. Your personal space is unaffected.',
    'チームが解散されたか、メンバーから外れたため、チームの内容は表示できません。個人スペースには影響しません。',
  ],
  back: ['返回个人空间', '返回個人空間', 'Return to personal space', '個人スペースに戻る'],
  operations: {
    uploadAttachment: [
      '上传对话附件',
      '上傳對話附件',
      'upload chat attachments',
      'チャットの添付ファイルをアップロード',
    ],
    selectAudio: [
      '选择用于对话的录音',
      '選擇對話要用的錄音',
      'select recordings for chat',
      'チャットで使う録音を選択',
    ],
    renameFolder: ['重命名文件夹', '重新命名資料夾', 'rename folders', 'フォルダー名を変更'],
    deleteFolder: ['删除文件夹', '刪除資料夾', 'delete folders', 'フォルダーを削除'],
    sendEmail: [
      '发送导出邮件',
      '寄送匯出郵件',
      'send export emails',
      'エクスポートした内容をメールで送信',
    ],
    generate: ['生成内容', '產生內容', 'generate content', 'コンテンツを生成'],
    edit: ['编辑文件', '編輯檔案', 'edit files', 'ファイルを編集'],
    rename: ['重命名', '重新命名', 'rename', '名前を変更'],
    speaker: ['区分发言人', '區分發言人', 'identify speakers', '話者を識別'],
    speakerSummary: [
      '生成发言人总结',
      '產生發言人總結',
      'generate speaker summaries',
      '話者別の要約を生成',
    ],
    overview: ['生成速览', '產生速覽', 'generate an overview', '概要を生成'],
    transcribe: ['转写', '轉寫', 'transcribe', '文字起こし'],
    todo: ['管理待办', '管理待辦', 'manage to-dos', 'タスクを管理'],
    mark: ['发表评论', '發表留言', 'post comments', 'コメントを投稿'],
    collect: ['添加收藏', '加入收藏', 'add favorites', 'お気に入りに追加'],
    uncollect: ['取消收藏', '取消收藏', 'remove favorites', 'お気に入りを解除'],
    moveToFolder: ['移动文件', '移動檔案', 'move files', 'ファイルを移動'],
    removeFromFolder: [
      '将文件移出文件夹',
      '將檔案移出資料夾',
      'remove files from folders',
      'ファイルをフォルダーの外へ移動',
    ],
    downloadAudio: ['下载音频', '下載音訊', 'download audio', '音声をダウンロード'],
    export: ['导出文件', '匯出檔案', 'export files', 'ファイルをエクスポート'],
    copy: ['复制内容', '複製內容', 'copy content', '内容をコピー'],
    send: ['发送消息', '傳送訊息', 'send messages', 'メッセージを送信'],
    translate: ['翻译转写内容', '翻譯逐字稿', 'translate transcripts', '文字起こしを翻訳'],
    deleteAudioFile: ['删除音频', '刪除音訊', 'delete audio', '音声を削除'],
    moveToRecycle: [
      '将文件移入回收站',
      '將檔案移至資源回收桶',
      'move files to the recycle bin',
      'ファイルをごみ箱へ移動',
    ],
    delete: ['删除文件', '刪除檔案', 'delete files', 'ファイルを削除'],
    restore: ['恢复文件', '復原檔案', 'restore files', 'ファイルを復元'],
    createFolder: ['新建文件夹', '新增資料夾', 'create folders', 'フォルダーを作成'],
    import: ['导入文件', '匯入檔案', 'import files', 'ファイルをインポート'],
    recording: ['开始录音', '開始錄音', 'start recording', '録音を開始'],
    'recording-save': ['保存录音', '儲存錄音', 'save recordings', '録音を保存'],
    network: ['处理网页链接', '處理網頁連結', 'process web links', 'Webリンクを処理'],
    inviteMembers: ['邀请成员', '邀請成員', 'invite members', 'メンバーを招待'],
    refreshInvitation: [
      '重新生成邀请链接',
      '重新產生邀請連結',
      'regenerate invitation links',
      '招待リンクを再発行',
    ],
    viewSettings: ['查看团队设置', '查看團隊設定', 'view team settings', 'チームの設定を表示'],
    manageMembers: ['管理成员', '管理成員', 'manage members', 'メンバーを管理'],
    disableMember: ['停用成员', '停用成員', 'disable members', 'メンバーを無効化'],
    enableMember: ['启用成员', '啟用成員', 'enable members', 'メンバーを有効化'],
    removeMember: ['移除成员', '移除成員', 'remove members', 'メンバーを削除'],
    settings: ['编辑团队资料', '編輯團隊資料', 'edit team details', 'チーム情報を編集'],
    profile: ['修改个人资料', '修改個人資料', 'edit your profile', 'プロフィールを編集'],
    purge: ['彻底删除文件', '永久刪除檔案', 'permanently delete files', 'ファイルを完全に削除'],
    clearTrash: ['清空回收站', '清空資源回收桶', 'empty the recycle bin', 'ごみ箱を空に'],
    role: ['更改成员角色', '變更成員角色', 'change member roles', 'メンバーの役割を変更'],
    transfer: ['转让所有权', '轉移擁有權', 'transfer ownership', 'オーナー権限を譲渡'],
    dissolve: ['解散团队', '解散團隊', 'dissolve the team', 'チームを解散'],
  },
})

/**
 * Derived from the table, so a key that is added or renamed there changes what callers may read.
 * `teamAccess.ts` passes `failed` on as a plain string: where the table has four wordings, a
 * caller sees one.
 */
type TeamAccessShortTexts = InLocale<typeof shortTexts>
type TeamAccessTexts = InLocale<typeof messages>

/** What can be refused in a team. "file-write" stands for any change of a file. */
export type TeamOperation = keyof TeamAccessTexts['operations'] | 'file-write'

/** One sentence for each kind of refusal. */
export function selectTeamAccessShortTexts(locale: string): TeamAccessShortTexts {
  // For 'en-US', `failed` is "Could not verify team access. Please try again.", which
  // `reportTeamAccessError` shows for a failure that is no `WorkspaceAccessError`.
  return inLocale(shortTexts, knownLocale(locale))
}

/** What names the refused operation, and the notice of a disabled member. */
export function selectTeamAccessTexts(locale: string): TeamAccessTexts {
  // The operation isn't known here, so `{operation}` is still in the two refusals and the caller
  // has to fill it in. With `settings`, "allow you to {operation}" becomes "allow you to edit team
  // details". The phrases therefore begin in lower case and have no full stop, and the Japanese
  // ones leave out the する that the sentence adds.
  return inLocale(messages, knownLocale(locale))
}

/**
 * Narrows any string to the type that `inLocale` is called with, so both selectors can take what
 * `currentLocale` returns and treat an unknown value alike.
 */
function knownLocale(locale: string): Locale {
  // An unknown locale gets the simplified Chinese words instead of an error, because a refusal
  // still has to be explained to the user.
  return isLocale(locale) ? locale : 'zh-CN'
}
