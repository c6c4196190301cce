import { textIn, type Text } from '../../../src/texts.ts'
import type { Asker } from '../../data/tokens.ts'
import type { World } from '../../world.ts'
import type { Asked } from '../findAgentTask.ts'
import type { answersIn } from '../forms.ts'
import { placeOf } from '../place.ts'
import { plain } from '../writeAnswer.ts'
import { madeKinds } from './makeFile.ts'
import { withFile } from './withFile.ts'

const longestName = 80

/** The file that somebody described in the form. */
export async function orderedFile(
  world: World,
  asker: Asker,
  { conversation, task }: Asked,
  answers: ReturnType<typeof answersIn>,
) {
  const chosen = (id: string) => answers.find((one) => one.id === id)?.ids ?? []
  const said = (id: string) => answers.find((one) => one.id === id)?.said.join() ?? ''
  const format = said('format')
  const wanted = format.toLowerCase()
  const kind = madeKinds.find((one) => chosen('format').includes(one) || wanted === one)
  const types = (['summary', 'todo', 'chapter'] as const).filter((type) =>
    chosen('contents').includes(type),
  )
  const name = [...said('file_name').replace(/\s+/g, ' ')].slice(0, longestName).join('')
  const place = placeOf(world, conversation, task)
  const answer = await withFile(
    { world, asker, place, locale: task.locale },
    { kind: kind ?? 'txt', name, outputs: types.map((type) => ({ type })) },
  )
  const excuse = textIn(task.locale, otherFormat, { format: plain(format) })
  return kind ? answer : { ...answer, answer: `${excuse}\n\n${answer.answer}` }
}

const otherFormat: Text = [
  '我不会制作“{format}”格式，所以用了纯文本。',
  '我不會製作「{format}」格式，所以用了純文字。',
  'I can’t make “{format}” files, so this is plain text.',
  '「{format}」形式のファイルは作成できないため、テキストにしました。',
]
