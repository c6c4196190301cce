/*
 * Recognises a server answer that says a team's recording is frozen, and tells the user why and
 * until when. The parsed reason and end go into the notice, where a missing value is replaced by a
 * text in the current locale. The access notice is tried first, and a toast with the same facts
 * takes its place when that isn't shown. The workspace context is checked at the start, handed on
 * with the notice, and checked again before a late error toast, so that nothing appears for a
 * workspace the user has left.
 */
import { hostFor, webLocalePrefix } from '@/common/hosts'
import { currentLocale } from '@/common/i18n'
import { inLocale, section } from '@/common/i18n/catalogue'
import { jsonField, jsonString, trimmedString } from '@/common/json'
import { isWorkspaceContextCurrent, type WorkspaceContext } from '@/common/team/workspaceContext'
import { formatDate, parseTime, twoDigits } from '@/common/time'
import { showAppToast } from '@/common/toast'
import { openAppURL } from '@/platform/opener'
import { showAccessNotice } from '../accessNotice'
import type { RecordingStatus } from './recordingState'

/** A team that may not begin recordings for a while. */
interface TeamRecordingFreeze {
  reason: string
  /** Date and time; "" when it is open. */
  endsAt: string
}

const frozenCode = 'TEAM_RECORDING_FROZEN'

/** Undefined when the answer is about something else. */
export function parseTeamRecordingFreeze(data: unknown): TeamRecordingFreeze | undefined {
  // The code may arrive under either name, so one match in the two fields is enough. The details
  // are read only after that.
  const codes = [jsonString(data, 'error_code'), jsonString(data, 'code')]
  if (!codes.includes(frozenCode)) return undefined
  const freeze = jsonField(data, 'recording_freeze')
  return {
    reason: trimmedString(jsonField(freeze, 'reason')),
    endsAt: trimmedString(jsonField(freeze, 'ends_at')),
  }
}

/** A recording that runs is not disturbed: a freeze concerns only new ones. */
export function showTeamRecordingFreezeNotice(
  context: WorkspaceContext,
  { reason, endsAt }: TeamRecordingFreeze,
  status: RecordingStatus,
) {
  const isValid = () => isWorkspaceContextCurrent(context)
  // Personal workspaces have no team id and stop here, as does a context that is no longer
  // current.
  if (!context.teamId || !isValid() || status === 'recording' || status === 'paused') return
  const texts = inLocale(teamRecordingFreezeTexts, currentLocale())
  // An empty reason or an end that can't be parsed still gets its row, with a fallback text as the
  // value.
  const details = [
    { label: texts.reason, value: reason || texts.defaultReason },
    { label: texts.endsAt, value: localTime(endsAt) || texts.unknownEnd },
  ]
  const openPolicy = () =>
    openAppURL(policyAddress(), (isOpened) => {
      // The callback can come much later, so the context is checked once more before the toast.
      if (!isOpened && isValid()) showAppToast({ title: texts.openFailed })
    })
  const isShown = showAccessNotice(
    {
      title: texts.title,
      message: texts.description,
      details,
      footer: texts.preserved,
      linkText: texts.policy,
      confirmText: texts.acknowledge,
      blocking: false,
    },
    isValid,
    async () => {},
    openPolicy,
  )
  // The toast has neither the description nor the policy link, only the title, the detail rows and
  // the reassurance, one per line.
  if (isShown) return
  const rows = details.map(({ label, value }) => `${label}：${value}`)
  showAppToast({ title: [texts.title, ...rows, texts.preserved].join('\n'), duration: 5000 })
}

/** Such as "2026-01-31 09:05 (UTC+08:00)". */
function localTime(text: string): string {
  const time = parseTime(text)
  if (!time) return ''
  // getTimezoneOffset counts minutes behind UTC, hence the minus: -480 becomes 480, shown as
  // +08:00. It is asked of the date itself, so daylight saving on that day counts.
  const offset = -new Date(time).getTimezoneOffset()
  // Math.abs comes before the division, because flooring a negative offset would give an hour too
  // many: -210 must become 3 and 30, not -4.
  const parts = [Math.floor(Math.abs(offset) / 60), Math.abs(offset) % 60]
  const clock = parts.map(twoDigits).join(':')
  return `${formatDate(time, 'YYYY-MM-DD HH:mm')} (UTC${offset < 0 ? '-' : '+'}${clock})`
}

function policyAddress() {
  // The locale prefix is joined directly to "pricing", so unless it is empty it has to bring its
  // own slash.
  return `${hostFor('website').replace(/\/$/, '')}/${webLocalePrefix()}pricing#fair-use`
}

/**
 * Each entry holds its texts in the same order: simplified Chinese, traditional Chinese, English,
 * Japanese.
 */
const teamRecordingFreezeTexts = section({
  title: [
    '团队录制功能已暂时冻结',
    '團隊錄製功能已暫時凍結',
    'Team recording temporarily suspended',
    'チームの録音機能は一時停止中です',
  ],
  description: [
    '当前团队所有成员暂时无法开始新的实时录制，冻结到期后将自动恢复。个人空间和其他团队不受影响。',
    '目前團隊所有成員暫時無法開始新的即時錄製，凍結到期後將自動恢復。個人空間及其他團隊不受影響。',
    'Members of this team cannot start new live recordings until the suspension expires. Personal workspaces and other teams are unaffected.',
    'このチームの全メンバーは停止期間中、新しいリアルタイム録音を開始できません。期間終了後、自動的に再開できます。個人スペースと他のチームには影響しません。',
  ],
  reason: ['冻结原因', '凍結原因', 'Reason', '停止理由'],
  defaultReason: [
    '检测到不符合公平使用规则的录制行为。',
    '偵測到不符合公平使用規則的錄製行為。',
    'Recording activity did not comply with the fair use policy.',
    '適正利用ルールに沿わない録音が検出されました。',
  ],
  endsAt: [
    '预计恢复时间（本地时区）',
    '預計恢復時間（本機時區）',
    'Available again (local time)',
    '再開予定時刻（現地時間）',
  ],
  unknownEnd: [
    '请联系管理员确认恢复时间',
    '請聯絡管理員確認恢復時間',
    'Contact your administrator to confirm the end time',
    '再開時刻は管理者にお問い合わせください',
  ],
  preserved: [
    '进行中的录制任务可继续完成，已有录音和文件导入不受影响。',
    '進行中的錄製任務可繼續完成，既有錄音與檔案匯入不受影響。',
    'Recordings already in progress can continue. Existing recordings and file imports are unaffected.',
    '進行中の録音はそのまま続けられます。既存の録音とファイルのインポートには影響しません。',
  ],
  acknowledge: ['知道了', '知道了', 'Got it', '確認しました'],
  policy: [
    '公平使用政策 · 详细说明',
    '公平使用政策 · 詳細說明',
    'Fair use policy · Details',
    '適正利用ポリシー · 詳細',
  ],
  openFailed: [
    '无法打开外部浏览器，请稍后重试',
    '無法開啟外部瀏覽器，請稍後再試',
    'Unable to open your browser. Please try again.',
    'ブラウザーを開けません。もう一度お試しください。',
  ],
})
