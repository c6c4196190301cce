import { textIn, type Locale, type Text } from '../../../src/texts.ts'
import { progressOf } from '../../data/progress.ts'
import type { Asker } from '../../data/tokens.ts'
import type { World } from '../../world.ts'
import { saying, type Answer } from '../goOn.ts'
import type { Place } from '../place.ts'
import { thoughtOf } from '../thoughts.ts'
import { plain } from '../writeAnswer.ts'
import { makeFile, type Order } from './makeFile.ts'

interface Where {
  world: World
  asker: Asker
  place: Place
  locale: Locale
}

/** Makes a file of the latest recording there. */
export async function withFile(
  { world, asker, place, locale }: Where,
  order: Order,
): Promise<Answer> {
  const record = place.records.find((one) => progressOf(one).status === 'success')
  const file = record && (await makeFile(world, asker, record, order))
  if (!file) return saying(textIn(locale, nothingThere))
  const call = { purpose: file.name, arguments: { path: file.name } }
  return {
    ...saying(textIn(locale, order.kind === 'chart' ? drawn : made, { name: plain(file.name) })),
    steps: [
      thoughtOf(record, locale),
      { purpose: '', calls: [{ ...call, name: 'write' }], lasts: 1200 },
      { purpose: '', calls: [{ ...call, name: 'publish' }], lasts: 800 },
    ],
    files: [file.id],
  }
}

const made: Text = [
  '做好了：{name}。内容来自这段录音。',
  '做好了：{name}。內容來自這段錄音。',
  'Here is {name}, made from the recording.',
  '{name} を作成しました。内容は録音によるものです。',
]

const drawn: Text = [
  '每个人说了多久，多少句：',
  '每個人說了多久，多少句：',
  'This is how long everybody spoke, and in how many sentences:',
  '話者ごとの発言時間と発言数です。',
]

const nothingThere: Text = [
  '还没有可以做成文件的录音内容。',
  '還沒有可以做成檔案的錄音內容。',
  'There is no recording yet to make a file of.',
  'ファイルにできる録音の内容がまだありません。',
]
