/*
 * Labels and messages for the account page: showing the details, changing the nickname or avatar,
 * linking an email and deleting the account.
 */
import { section } from './catalogue'

/**
 * inputNickname asks for a name, while inputDifferentNickname asks for one that differs from the
 * present name.
 */
export const setting = section({
  userId: ['用户ID', '使用者 ID', 'User ID', 'ユーザー ID'],
  email: ['邮箱', '電子郵件', 'Email', 'メールアドレス'],
  bindEmail: ['绑定邮箱', '綁定電子郵件', 'Link email', 'メールアドレスを登録'],
  avatar: ['头像', '頭像', 'Avatar', 'アイコン'],
  nickname: ['昵称', '暱稱', 'Nickname', 'ニックネーム'],
  cancelAccount: ['注销账号', '刪除帳號', 'Delete account', 'アカウントを削除'],
  updateSuccess: ['修改完成', '已更新', 'Updated', '更新しました'],
  updateFailed: ['修改失败', '更新失敗', 'Could not update', '更新できませんでした'],
  inputDifferentNickname: [
    '请输入不同的昵称',
    '請輸入不同的暱稱',
    'Enter new nickname',
    '別のニックネームを入力してください',
  ],
  uploading: ['上传中...', '上傳中...', 'Uploading...', 'アップロード中...'],
  inputNickname: ['请输入昵称', '請輸入暱稱', 'Enter nickname', 'ニックネームを入力'],
  confirm: ['确认', '確認', 'Confirm', 'OK'],
  updateNickname: ['修改昵称', '修改暱稱', 'Edit nickname', 'ニックネームを変更'],
})
