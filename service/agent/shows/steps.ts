/*
 * Plays a scripted run that ends in a short answer: thoughts, a skill, two tool calls and a check,
 * with their outcomes written in beforehand. No tool is called; just the number of recordings and
 * the chosen one come from the place. The texts for people go through `say`, so the run reads in
 * one language.
 */
import type { Step } from '../../data/agentTasks.ts'
import type { Show } from './show.ts'

/** A plan, thoughts, and steps of every kind and outcome. */
export const steps: Show = {
  name: ['步骤', '步驟', 'Steps', '手順'],
  tells: [
    '计划、想法和各种步骤',
    '計畫、想法和各種步驟',
    'a plan, thoughts and all kinds of steps',
    '計画、考え、さまざまな手順',
  ],
  play: ({ say, place }) => {
    // A step with calls leaves its own `purpose` empty, since each call brings one. `outcome` is
    // set just where a step doesn't succeed, as `stepItem` takes a missing one for success.
    const all: Step[] = [
      {
        kind: 'observation',
        purpose: say([
          '我先定一个计划，再一步一步来。',
          '我先訂一個計畫，再一步一步來。',
          'I’ll make a plan first, then go **step by step**.',
          'まず計画を立てて、順番に進めます。',
        ]),
        lasts: 1200,
      },
      {
        kind: 'skill',
        purpose: say(['整理会议记录', '整理會議紀錄', 'Sort meeting notes', '議事録の整理']),
        lasts: 1500,
      },
      {
        purpose: '',
        calls: [
          {
            name: 'folder_list',
            purpose: say(['查看录音', '查看錄音', 'See what is there', '録音の確認']),
            arguments: { folder: 0 },
            result: { recordings: place.records.length },
          },
        ],
        lasts: 1500,
      },
      {
        purpose: '',
        calls: [
          {
            name: 'resource_download',
            purpose: say([
              '下载示例文件',
              '下載範例檔案',
              'Get a sample file',
              'サンプルファイルの取得',
            ]),
            arguments: { file: 'sample.txt' },
            error: say([
              '没有这个文件',
              '沒有這個檔案',
              'There is no such file',
              'ファイルがありません',
            ]),
          },
        ],
        outcome: 'failed',
        lasts: 1000,
      },
      {
        kind: 'observation',
        purpose: say([
          '没有文件也可以继续。',
          '沒有檔案也可以繼續。',
          'It works without the file, too.',
          'ファイルがなくても続けられます。',
        ]),
        lasts: 800,
      },
      {
        purpose: say(['检查结果', '檢查結果', 'Check the result', '結果の確認']),
        outcome: 'skipped',
        lasts: 500,
      },
    ]
    // The plan has one part for each of the four steps that aren't observations, in their order,
    // and a fifth for the answer. `planItems` counts finished steps whatever their outcome, so the
    // failed download moves the plan on, too. Without recordings, `chosenRecord` is undefined and
    // `taskItem` lists no chosen resource.
    return {
      steps: all,
      plan: [
        say(['整理', '整理', 'Sort', '整理する']),
        say(['查看', '查看', 'Look', '確認する']),
        say(['下载', '下載', 'Get the file', 'ファイルを取得する']),
        say(['检查', '檢查', 'Check', '結果を見直す']),
        say(['回答', '回答', 'Answer', '回答する']),
      ],
      answer: say([
        '这些步骤只是演示，没有改动任何内容。打开上面的过程可以逐步查看。',
        '這些步驟只是示範，沒有更動任何內容。打開上方的過程可以逐步查看。',
        'These steps were only for show and changed nothing. Open the process above to look at each of them.',
        'これらの手順は表示の例で、何も変更していません。上の経過を開くと、一つずつ確認できます。',
      ]),
      sources: [],
      questions: [],
      chosenRecord: place.records[0]?.id,
    }
  },
}
