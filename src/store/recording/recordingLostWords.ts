/*
 * Finds out why a team's recording session ended and tells the user, while the sound goes on being
 * recorded. The error code settles two cases; for others the team is asked whether the user still
 * has access. The answer picks one of the messages, shown as a notice or, failing that, as a
 * toast. As the question takes time, the recording is remembered beforehand and has to be still
 * the current, running one.
 */
import { currentLocale } from '@/common/i18n'
import { inLocale, section } from '@/common/i18n/catalogue'
import { checkTeamAccess } from '@/common/team/teamAccess'
import { WorkspaceAccessError, type WorkspaceContext } from '@/common/team/workspaceContext'
import { showAppToast } from '@/common/toast'
import { confirmLabel } from '@/platform/surfaces/labels'
import { systemText } from '@/platform/systemTexts'
import { showAccessNotice } from '../accessNotice'
import { currentRecording } from './recordingState'

/** A team has taken the session of a recording away: its user learns why no more words come. */
export async function explainLostWords(context: WorkspaceContext, errorCode: string) {
  const recording = currentRecording.value
  const isRunning = () => recording === currentRecording.value && recording.stage === 'running'
  const reason = await reasonOf(context, errorCode)
  // What is left beside the title is keyed by reason, so each value that reasonOf returns needs an
  // entry of that name in the texts.
  const { title, ...messages } = inLocale(texts, currentLocale())
  const notice = {
    title,
    message: messages[reason],
    confirmText: systemText(confirmLabel),
    blocking: false,
  }
  const isShown = showAccessNotice(notice, isRunning, async () => {})
  // Checked again here, as the toast would otherwise appear for a recording that has ended during
  // the wait.
  if (!isShown && isRunning()) {
    showAppToast({ title: `${title}\n${notice.message}`, duration: 5000 })
  }
}

async function reasonOf(context: WorkspaceContext, errorCode: string) {
  if (errorCode === 'TEAM_RECORDING_SESSION_REPLACED') return 'replaced'
  if (errorCode === 'TEAM_RECORDING_SESSION_NOT_FOUND') return 'ended'
  // Gives "" when access is fine and false for a failure of another kind, such as one of the
  // network. Both end up as "ended", so nobody is told of a removal that wasn't confirmed.
  const denial = await checkTeamAccess(context, 'recording').then(
    () => '',
    (failure) => failure instanceof WorkspaceAccessError && failure.kind,
  )
  if (denial === 'disabled') return 'disabled'
  return denial === 'forbidden' || denial === 'gone' ? 'removed' : 'ended'
}

const texts = section({
  title: [
    '实时转写已停止',
    '即時轉寫已停止',
    'Live transcript stopped',
    'リアルタイム文字起こしが停止しました',
  ],
  removed: [
    '你已不在该团队中。录音仍在继续，不会丢失。',
    '你已不在此團隊中。錄音仍在繼續，不會遺失。',
    'You’re no longer in this team. The recording goes on, and nothing of it is lost.',
    'このチームのメンバーではなくなりました。録音は続いており、失われることはありません。',
  ],
  disabled: [
    '你在该团队中的账号已被停用。录音仍在继续，不会丢失。',
    '你在此團隊中的帳號已被停用。錄音仍在繼續，不會遺失。',
    'Your account in this team has been disabled. The recording goes on, and nothing of it is lost.',
    'このチームでのアカウントが無効になりました。録音は続いており、失われることはありません。',
  ],
  replaced: [
    '你的账号已在其他设备上开始录音。这里的录音仍在继续，不会丢失。',
    '你的帳號已在其他裝置上開始錄音。這裡的錄音仍在繼續，不會遺失。',
    'Your account has started to record on another device. This recording goes on, and nothing of it is lost.',
    'このアカウントは別の端末で録音を始めました。ここでの録音は続いており、失われることはありません。',
  ],
  ended: [
    '团队中的录音会话已结束。录音仍在继续，不会丢失。',
    '團隊中的錄音連線已結束。錄音仍在繼續，不會遺失。',
    'The team has ended its connection to this recording. The recording goes on, and nothing of it is lost.',
    'チームとの接続が終了しました。録音は続いており、失われることはありません。',
  ],
})
