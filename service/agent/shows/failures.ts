/*
 * Two shows of answers that fail, one before anything is said and one in the middle. Both return
 * fixed values and read no recording, so they can be played in an empty space, too.
 */
import type { Show } from './show.ts'

export const refusal: Show = {
  name: ['拒绝', '拒絕', 'Refusal', '回答できない場合'],
  tells: [
    '听不懂的请求',
    '聽不懂的請求',
    'a request that isn’t understood',
    '理解できないリクエスト',
  ],
  // No step and no text come before the failure, so it is all there is to show.
  play: () => ({
    steps: [],
    answer: '',
    sources: [],
    questions: [],
    failure: { code: 'unsupported_intent', message: '' },
  }),
}

export const failure: Show = {
  name: ['中途失败', '中途失敗', 'Failure halfway', '途中での失敗'],
  tells: [
    '回答写到一半就中断',
    '回答寫到一半就中斷',
    'an answer that breaks off',
    '途中で止まる回答',
  ],
  // The text stops in mid-sentence in each language. A translation that finished the sentence
  // would no longer look broken off.
  play: ({ say }) => ({
    steps: [
      {
        purpose: '',
        lasts: 1000,
        calls: [
          {
            name: 'read',
            purpose: say(['读取示例', '讀取範例', 'Read a sample', 'サンプルの読み取り']),
            arguments: { path: 'sample.txt' },
            result: 'sample',
          },
        ],
      },
    ],
    answer: say([
      '这个回答会在这里中断，因为接下来',
      '這個回答會在這裡中斷，因為接下來',
      'This answer breaks off right here, because the next thing that',
      'この回答はここで止まります。なぜなら、次の',
    ]),
    sources: [],
    questions: [],
    failure: {
      code: 'sample_failure',
      message: say([
        '这是一次演示的失败。',
        '這是一次示範的失敗。',
        'This failure is only for show.',
        'これは表示の例としての失敗です。',
      ]),
    },
  }),
}
