/*
 * Carries the wording of a four-step questionnaire: age range, industry, position, then how the
 * user heard about the app. Around the steps stand the texts for loading and retrying the options,
 * for moving between steps, and for the dialogs that stop an incomplete answer or report how
 * submitting went.
 */
import { section } from './catalogue'

/**
 * The keys source, industry and position occur twice, in otherPlaceholder for the free-text field
 * and in modal.otherRequired for the message when that field is still needed. A new question with
 * an "other" answer needs an entry in both. Age has no such placeholder, so its message,
 * ageRequired, stands outside otherRequired. Note also that the first step names its heading
 * ageTitle, where the later steps use title.
 */
export const profile = section({
  loading: ['加载中...', '載入中...', 'Loading...', '読み込み中...'],
  loadFailed: [
    '用户画像加载失败，请重试',
    '選項載入失敗，請重試',
    'Unable to load profile options. Please try again.',
    '選択肢を読み込めませんでした。もう一度お試しください。',
  ],
  retry: ['重试', '重試', 'Retry', '再試行'],
  otherPlaceholder: {
    source: [
      '其他：请填写平台',
      '其他：請填寫平台',
      'Other: Please enter source',
      'その他：知ったきっかけを入力',
    ],
    industry: [
      '其他：请填写您的行业',
      '其他：請填寫您的產業',
      'Other: Please enter your industry',
      'その他：業種を入力',
    ],
    position: [
      '其他：请填写您的职位',
      '其他：請填寫您的職位',
      'Other: Please enter your position',
      'その他：職種を入力',
    ],
  },
  step1: {
    ageTitle: [
      '请选择您的年龄范围',
      '請選擇您的年齡層',
      'Select your age range',
      '年齢層を選択してください',
    ],
  },
  step2: {
    title: ['请选择您的行业', '請選擇您的產業', 'Select your industry', '業種を選択してください'],
    description: [
      '这些信息对您使用产品很重要，请选择或填写',
      '這些資訊對您使用本產品很重要，請選擇或填寫',
      'This information is essential for your use of the product, please select or fill in',
      'より便利にお使いいただくための大切な情報です。選択または入力してください。',
    ],
  },
  step3: {
    title: ['请选择您的职位', '請選擇您的職位', 'Select your position', '職種を選択してください'],
  },
  step4: {
    title: [
      '您是从哪里了解到闻笺的？',
      '您是從哪裡得知聞箋的？',
      'How did you hear about us?',
      'Voxiny をどこで知りましたか？',
    ],
  },
  buttons: {
    next: ['下一步', '下一步', 'Next', '次へ'],
    previous: ['上一步', '上一步', 'Previous', '戻る'],
    submit: ['提交', '送出', 'Submit', '送信'],
  },
  modal: {
    title: ['提示', '提示', 'Notice', '確認'],
    closeConfirm: [
      '确定要关闭吗？',
      '確定要關閉嗎？',
      'Are you sure you want to close?',
      '閉じてもよろしいですか？',
    ],
    ageRequired: [
      '请选择或填写年龄范围',
      '請選擇或填寫年齡層',
      'Select or fill in age range',
      '年齢層を選択または入力してください',
    ],
    otherRequired: {
      source: [
        '请填写平台或选择上方选项',
        '請填寫平台或選擇上方選項',
        'Please enter your platform or select an option above',
        '知ったきっかけを入力するか、上から選択してください',
      ],
      industry: [
        '请填写行业或选择上方选项',
        '請填寫產業或選擇上方選項',
        'Please enter your industry or select an option above',
        '業種を入力するか、上から選択してください',
      ],
      position: [
        '请填写职位或选择上方选项',
        '請填寫職位或選擇上方選項',
        'Please enter your position or select an option above',
        '職種を入力するか、上から選択してください',
      ],
    },
    submitting: ['提交中...', '送出中...', 'Submitting...', '送信中...'],
    submitSuccess: ['提交成功', '已送出', 'Submitted', '送信しました'],
    submitFail: ['提交失败', '送出失敗', 'Failed', '送信できませんでした'],
  },
})
