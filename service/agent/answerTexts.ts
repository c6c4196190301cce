import type { Text } from '../../src/texts.ts'

/** What the assistant says in its own words. The rest of an answer is what stands somewhere. */
export const answerTexts = {
  found: [
    '我按问题中的词查找，找到了这些内容：',
    '我依問題中的詞尋找，找到了這些內容：',
    'I looked for the words of your question and found this:',
    '質問に含まれる言葉で探したところ、次の内容が見つかりました。',
  ],
  chapters: [
    '主要内容：',
    '主要內容：',
    'This is what it was about:',
    '主な内容は次のとおりです。',
  ],
  todos: ['这些是待办：', '這些是待辦：', 'These are the to-dos:', 'タスクは次のとおりです。'],
  more: [
    '还有 {count} 项没有列出。',
    '還有 {count} 項沒有列出。',
    'And {count} more.',
    'ほかに{count}件あります。',
  ],
  onWebsite: [
    '网站上的相关内容：',
    '網站上的相關內容：',
    'On the website, I found this:',
    'ウェブサイトでは、次の内容が見つかりました。',
  ],
  nothingFound: [
    '没有找到这些词：{words}。我只会按词查找，请换一个说过的词试试。',
    '沒有找到這些詞：{words}。我只會依詞尋找，請換一個說過的詞試試。',
    'I found none of these words: {words}. Words are all I look for, so try one that was said.',
    '次の言葉は見つかりませんでした：{words}。私は言葉を探すだけなので、話の中に出てきた言葉でお試しください。',
  ],
  noWords: [
    '我只会按词查找。请告诉我一个说过的词，或者问主要内容和待办。',
    '我只會依詞尋找。請告訴我一個說過的詞，或者問主要內容和待辦。',
    'Words are all I look for. Name one that was said, or ask for a summary or the to-dos.',
    '私は言葉を探すだけです。話の中に出てきた言葉を挙げるか、要約やタスクについて質問してください。',
  ],
  noTodos: [
    '没有未完成的待办。',
    '沒有未完成的待辦。',
    'There is nothing left to do.',
    '未完了のタスクはありません。',
  ],
  noRecords: [
    '这里还没有可以查找的录音。',
    '這裡還沒有可以尋找的錄音。',
    'There are no recordings to look in yet.',
    '探せる録音がまだありません。',
  ],
  notReady: [
    '这段录音还没有文字，请在转写完成后再问。',
    '這段錄音還沒有文字，請在轉寫完成後再問。',
    'This recording has no transcript yet. Ask again once it is there.',
    'この録音にはまだ文字起こしがありません。完了してからもう一度質問してください。',
  ],
  nothingSaid: [
    '到现在为止还没有听到完整的句子。',
    '到目前為止還沒有聽到完整的句子。',
    'No whole sentence has been heard so far.',
    'まだ文として聞き取れた内容がありません。',
  ],
  cantRead: [
    '我不能读取图片和文件，所以没有看：{names}。',
    '我無法讀取圖片和檔案，所以沒有看：{names}。',
    'I can’t read pictures and files, so I didn’t look at {names}.',
    '画像やファイルは読めないため、次のものは見ていません：{names}。',
  ],
  looksFor: [
    '我来查找这些词：{words}。',
    '我來尋找這些詞：{words}。',
    'I’ll look for these words: {words}.',
    '次の言葉を探します：{words}。',
  ],
  comma: ['、', '、', ', ', '、'],
  next: [
    '关于“{topic}”说了什么？',
    '關於「{topic}」說了什麼？',
    'What was said about “{topic}”?',
    '「{topic}」について何と言っていましたか？',
  ],
} satisfies Record<string, Text>
