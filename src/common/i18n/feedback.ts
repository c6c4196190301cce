/*
 * Words the feedback form, from its labels and hints through the checks on the input and the
 * upload of pictures to the outcome of sending. Its texts are looked up under `feedback`.
 */
import { section } from './catalogue'

/**
 * A failed submission and an unanswered one have separate texts: `submitFailed` says it did not go
 * through, while `mayHaveArrived` admits it may have and promises that the entered text is still
 * there, so the form must not be emptied in that case. `unshowable` needs `names`, the pictures
 * the browser cannot display.
 */
export const feedback = section({
  title: ['建议与反馈', '建議與回饋', 'Feedback', 'ご意見・ご要望'],
  uploadPhoto: ['上传图片', '上傳照片', 'Upload photo', '写真をアップロード'],
  clickUpload: ['点击上传', '點此上傳', 'Tap to upload', 'タップして追加'],
  contact: ['联系方式', '聯絡方式', 'Contact', '連絡先'],
  suggestionPlaceholder: [
    '请输入建议内容',
    '請輸入建議內容',
    'Enter feedback',
    'ご意見・ご要望を入力',
  ],
  contactPlaceholder: ['请输入邮箱', '請輸入電子郵件', 'Enter email', 'メールアドレスを入力'],
  submitSuggestion: ['提交', '送出', 'Submit', '送信'],
  selectPhotoFail: [
    '选择图片失败',
    '選擇照片失敗',
    'Failed to select image',
    '写真を選択できませんでした',
  ],
  unshowable: [
    '浏览器无法显示 {names}，请选择其他图片，例如 JPG 格式',
    '瀏覽器無法顯示 {names}，請選擇其他圖片，例如 JPG 格式',
    'This browser can’t show {names}. Choose another picture, such as a JPG.',
    'このブラウザーでは {names} を表示できません。JPG など、別の画像を選んでください。',
  ],
  submiting: ['提交中...', '送出中...', 'Submitting...', '送信中...'],
  submitSuccess: [
    '提交成功，我们会尽快处理您的反馈，请留意邮箱通知。',
    '已送出，我們會盡快處理您的回饋，請留意電子郵件通知。',
    "Submitted. We'll respond soon.",
    '送信しました。内容を確認のうえ、メールでご連絡します。',
  ],
  submitFailed: ['提交失败', '送出失敗', 'Could not submit', '送信できませんでした'],
  mayHaveArrived: [
    '没有收到回应，反馈可能已经送达。您填写的内容仍保留在这里。',
    '沒有收到回應，您的回饋可能已經送達。填寫的內容仍保留在這裡。',
    'No answer came, so your feedback may have arrived. Your text is still here.',
    '応答がなかったため、すでに届いている可能性があります。入力した内容はそのまま残っています。',
  ],
  inputSuggestion: [
    '请输入建议内容',
    '請輸入建議內容',
    'Enter feedback',
    'ご意見・ご要望を入力してください',
  ],
  inputContact: [
    '请输入有效的联系邮箱',
    '請輸入有效的電子郵件',
    'Enter valid email',
    'メールアドレスを正しく入力してください',
  ],
  uploading: ['上传中...', '上傳中...', 'Uploading...', 'アップロード中...'],
  chooseImageFromCamera: ['拍照', '拍照', 'Take photo', '写真を撮る'],
  chooseImageFromAlbum: ['从相册选择', '從相簿選擇', 'Select from album', 'アルバムから選択'],
})
