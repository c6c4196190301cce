/*
 * Plays three scripted steps with four tool calls whose arguments, results and errors are
 * literals, so nothing runs and nothing of the place is read. The steps differ in what there is to
 * display: two calls under one step, a nested result, and a call that fails.
 */
import type { Show } from './show.ts'

/** Long and short ones, one that fails, and arguments that nobody is to read. */
export const toolCalls: Show = {
  name: ['工具调用', '工具呼叫', 'Tool calls', 'ツールの呼び出し'],
  tells: [
    '每次调用的参数和结果',
    '每次呼叫的參數和結果',
    'the arguments and results of each call',
    '各呼び出しの引数と結果',
  ],
  // A result may be a string or an object: `resultText` passes the list of `write` on with its
  // line breaks and turns `{ changed: 1 }` into JSON text. The failure stands twice because each
  // place is read separately: `outcome` gives the status of the step, `error` that of the call.
  // With `outcome` alone, the call would show as a success within a failed step.
  play: ({ say }) => ({
    steps: [
      {
        purpose: '',
        lasts: 2000,
        calls: [
          {
            name: 'write',
            purpose: say(['写一份清单', '寫一份清單', 'Write a list', 'リストの作成']),
            arguments: { path: 'list.md', lines: 3 },
            result: '- 1\n- 2\n- 3',
          },
          {
            name: 'edit',
            purpose: say(['改一行', '改一行', 'Change a line', '一行の変更']),
            arguments: { path: 'list.md', line: 2, text: '2.5' },
            result: { changed: 1 },
          },
        ],
      },
      {
        purpose: '',
        lasts: 1500,
        calls: [
          {
            name: 'api_call',
            purpose: say([
              '请求示例数据',
              '請求範例資料',
              'Ask for sample data',
              'サンプルデータの取得',
            ]),
            arguments: {
              method: 'GET',
              path: '/sample',
              headers: { authorization: 'Bearer sample' },
            },
            result: { result: { sample: [{ public_id: 'sample-1', title: 'Sample' }] } },
          },
        ],
      },
      {
        purpose: '',
        lasts: 1000,
        outcome: 'failed',
        calls: [
          {
            name: 'bash',
            purpose: say([
              '运行示例脚本',
              '執行範例指令碼',
              'Run a sample script',
              'サンプルスクリプトの実行',
            ]),
            arguments: { command: 'sample --check' },
            error: 'sample: command not found',
          },
        ],
      },
    ],
    answer: say([
      '点按过程中的一步，可以查看它的参数和结果。这些调用只是演示，什么也没有运行。',
      '點按過程中的一步，可以查看它的參數和結果。這些呼叫只是示範，什麼也沒有執行。',
      'Tap a step of the process to see its arguments and results. The calls were only for show: nothing was run.',
      '経過の手順をタップすると、引数と結果を確認できます。これらの呼び出しは表示の例で、実際には何も実行していません。',
    ]),
    sources: [],
    questions: [],
  }),
}
