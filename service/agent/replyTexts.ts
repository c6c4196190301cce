import type { Text } from '../../src/texts.ts'

/** What the assistant says to a reply. */
export const replyTexts = {
  takes: [
    '我用这段录音：“{title}”。',
    '我用這段錄音：「{title}」。',
    'I’ll take the recording “{title}”.',
    '録音「{title}」を使います。',
  ],
  changed: [
    '已更新录音“{title}”。',
    '已更新錄音「{title}」。',
    'Done. I’ve updated “{title}”.',
    '録音「{title}」を更新しました。',
  ],
  leftAsItWas: [
    '好的，没有改动任何内容。',
    '好的，沒有更動任何內容。',
    'All right, I changed nothing.',
    '承知しました。何も変更していません。',
  ],
  changedMeanwhile: [
    '原内容已有变化，这项修改不再适用。可以重新生成。',
    '原內容已有變更，這項修改不再適用。可以重新產生。',
    'The original has changed, so this change no longer fits. You can have it made again.',
    '元の内容が変わったため、この変更は適用できません。もう一度作成できます。',
  ],
  another: [
    '我看不懂具体要求，所以换一种改法给你看。',
    '我看不懂具體要求，所以換一種改法給您看。',
    'I don’t understand requests, so here is simply another version.',
    'ご要望の内容は理解できないため、別の案をお見せします。',
  ],
  nothingToChange: [
    '这里没有可以这样修改的内容。',
    '這裡沒有可以這樣修改的內容。',
    'There is nothing here that could be changed like this.',
    'このように変更できる内容がありません。',
  ],
  answered: [
    '这是你的回答：',
    '這是您的回答：',
    'This is what you answered:',
    'いただいた回答は次のとおりです。',
  ],
  noAnswer: ['未填写', '未填寫', 'No answer', '未回答'],
  decidedAlready: [
    '已经处理过了',
    '已經處理過了',
    'This has been decided already',
    'すでに対応済みです',
  ],
} satisfies Record<string, Text>
