/*
 * Texts that lead a user through deleting the account: the notices to read, the confirmation code
 * to type, and how the deletion ended. Two endings are kept apart on purpose: cancelFailed says it
 * did not work, while cancelUnclear says no answer came and the account may already be gone.
 */
import { section } from './catalogue'

/**
 * The numbers in the notice keys are not the ones a user reads: notice5 begins with "3." and
 * notice6 with "4.". The visible numbers are part of each text, so adding or dropping a notice
 * means renumbering the later ones in all four languages. The 15 days are plain text too and
 * follow no setting. In inputCode every language has to keep {code}, or the section no longer
 * compiles.
 */
export const cancel = section({
  name: ['注销账号', '刪除帳號', 'Delete account', 'アカウントの削除'],
  title: ['注销闻笺账号', '刪除聞箋帳號', 'Delete account', 'アカウントの削除'],
  notice: [
    '您正在申请注销闻笺账号，请先阅读以下说明：',
    '您正在申請刪除聞箋帳號，請先閱讀以下說明：',
    'Account deletion request. Please read:',
    'アカウントを削除する前に、以下をご確認ください。',
  ],
  notice1: [
    '1. 账号注销后将无法登录，录音、总结等所有数据都会被删除',
    '1. 帳號刪除後將無法登入，錄音、總結等所有資料都會一併刪除',
    '1. Cannot log in. All data deleted, including recordings and summaries',
    '1. ログインできなくなり、録音や要約を含むすべてのデータが削除されます',
  ],
  notice2: [
    '2. 进行中的任务将被中止并删除',
    '2. 進行中的任務將會中止並刪除',
    '2. Ongoing tasks will be stopped',
    '2. 実行中の処理は中止され、途中の結果は破棄されます',
  ],
  notice5: [
    '3. 注销后15天内重新登录，即可撤销注销',
    '3. 刪除後15天內重新登入，即可取消刪除',
    '3. Logging in within 15 days cancels the deletion',
    '3. 削除から15日以内にログインすると、削除は取り消されます',
  ],
  notice6: [
    '4. 继续操作即表示您已阅读并了解以上说明',
    '4. 繼續操作即表示您已閱讀並了解以上說明',
    '4. Continuing confirms you understand',
    '4. このまま続けると、以上の内容を確認したものとみなされます',
  ],
  continueUse: ['继续使用', '繼續使用', 'Keep using', '利用を続ける'],
  continueCancel: ['继续注销', '繼續刪除', 'Continue deletion', '削除を続ける'],
  inputCode: [
    '请输入"{code}"注销确认码，点击确认注销',
    '請輸入確認碼「{code}」，再點選確認刪除',
    'Enter "{code}" to confirm deletion',
    '確認コード「{code}」を入力してください',
  ],
  confirmCancel: ['确认注销', '確認刪除', 'Confirm deletion', '削除する'],
  confirmCancelTitle: [
    '确认注销账号',
    '確認刪除帳號',
    'Confirm account deletion',
    'アカウントを削除しますか？',
  ],
  canceling: ['注销中...', '刪除中...', 'Deleting...', '削除中...'],
  cancelSuccess: ['账号已注销', '帳號已刪除', 'Account deleted', 'アカウントを削除しました'],
  cancelFailed: [
    '注销失败，请重试',
    '無法刪除帳號，請再試一次',
    'Could not delete the account. Try again.',
    'アカウントを削除できませんでした。もう一度お試しください。',
  ],
  cancelUnclear: [
    '没有收到回应，账号可能已经注销。请再试一次。',
    '沒有收到回應，帳號可能已經刪除。請再試一次。',
    'No answer came, so your account may be deleted already. Try again.',
    '応答がなかったため、すでに削除された可能性があります。もう一度お試しください。',
  ],
  codeNotMatch: [
    '请确认注销码是否一致',
    '確認碼不符，請重新輸入',
    'Code mismatch',
    '確認コードが一致しません',
  ],
})
