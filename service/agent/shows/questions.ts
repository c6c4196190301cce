/*
 * Shows the ways of asking back: choices, free text, a form of several questions, several
 * questions at once, and two asks that aren't questions. Each show is a name with a function that
 * builds its asks from say, so the texts are chosen in the reader's language at the time of
 * playing. The meeting is only an example, and its places and things are used by more than one
 * show.
 */
import type { Text } from '../../../src/texts.ts'
import type { Ask, Form, Option } from '../../data/agentInteractions.ts'
import { saying } from '../goOn.ts'
import type { Show, Stage } from './show.ts'

type Say = Stage['say']

const where: Text = ['在哪里见面？', '在哪裡見面？', 'Where shall we meet?', 'どこで会いますか？']
const places: Text[] = [
  ['咖啡馆', '咖啡館', 'At the café', 'カフェ'],
  ['公园', '公園', 'In the park', '公園'],
  ['办公室', '辦公室', 'At the office', 'オフィス'],
]
const what: Text = ['需要准备什么？', '需要準備什麼？', 'What do we need?', '何を用意しますか？']
const things: Text[] = [
  ['饮料', '飲料', 'Drinks', '飲み物'],
  ['纸和笔', '紙和筆', 'Paper and pens', '紙とペン'],
  ['投影仪', '投影機', 'A projector', 'プロジェクター'],
  ['照片', '照片', 'Photos', '写真'],
]

/** The first one is recommended. */
function optionsFor(say: Say, names: Text[]): Option[] {
  // The ids count from 1 by position, so “option-1” is the café in one question and the drinks in
  // another. They are unique only within one form, and a new entry in the middle shifts those
  // behind it.
  return names.map((name, index) => ({
    id: `option-${index + 1}`,
    label: say(name),
    isRecommended: index === 0,
  }))
}

/**
 * Builds a new object on each call, which the shows below can spread and extend, with allowsOther
 * or with an id and a title.
 */
const oneOf = (say: Say): Form => ({ mode: 'single', options: optionsFor(say, places) })
/**
 * At least one and at most three: with four things on offer, not all of them can be chosen.
 */
const someOf = (say: Say): Form => ({
  mode: 'multiple',
  options: optionsFor(say, things),
  least: 1,
  most: 3,
  allowsOther: true,
})

/**
 * The asks are built by a function not only for the language: the constant “notes” is declared at
 * the end of the module, and reading it while this list is being made would throw. Several asks in
 * one answer stay pending side by side, and the assistant goes on only after the last of them is
 * answered.
 */
const question = (name: Text, asks: (say: Say) => Ask[]): Show => ({
  name,
  play: ({ say }) => ({ ...saying(''), asks: asks(say) }),
})

/** Every form in which the assistant can ask back. */
export const questionShows: Show[] = [
  question(['单选', '單選', 'One choice', '単一選択'], (say) => [
    { kind: 'question', title: say(where), forms: oneOf(say) },
  ]),
  question(['单选或其他', '單選或其他', 'One choice or another', '単一選択とその他'], (say) => [
    { kind: 'question', title: say(where), forms: { ...oneOf(say), allowsOther: true } },
  ]),
  question(['多选', '多選', 'Several choices', '複数選択'], (say) => [
    { kind: 'question', title: say(what), forms: someOf(say) },
  ]),
  question(['填写文字', '填寫文字', 'Free text', '自由記入'], (say) => [
    {
      kind: 'question',
      title: say(['会议叫什么？', '會議叫什麼？', 'What is the meeting called?', '会議の名前は？']),
      placeholder: say(['例如：周会', '例如：週會', 'Such as “Weekly”', '例：定例会議']),
      forms: { mode: 'text' },
    },
  ]),
  question(['一组问题', '一組問題', 'A form', 'まとめて質問'], (say) => [
    {
      kind: 'question',
      title: say(['安排会面', '安排會面', 'Plan a meeting', '打ち合わせの準備']),
      forms: [
        { id: 'place', title: say(where), ...oneOf(say) },
        { id: 'things', title: say(what), ...someOf(say) },
        { id: 'notes', title: say(notes), mode: 'text' },
      ],
    },
  ]),
  question(['逐个提问', '逐一提問', 'One question after another', '一つずつ質問'], (say) => [
    { kind: 'question', title: say(where), forms: oneOf(say) },
    { kind: 'question', title: say(what), forms: someOf(say) },
  ]),
  question(['网页端操作', '網頁端操作', 'Something for the web', 'ウェブでの操作'], (say) => [
    {
      kind: 'auth',
      title: say(['连接日历', '連結行事曆', 'Connect a calendar', 'カレンダーとの連携']),
      details: say([
        '这只是演示，没有可以连接的日历。',
        '這只是示範，沒有可以連結的行事曆。',
        'This is only for show: there is no calendar to connect.',
        'これは表示の例です。連携できるカレンダーはありません。',
      ]),
    },
  ]),
  question(['文档投递', '文件傳送', 'A delivery', 'ドキュメントの送信'], (say) => [
    {
      kind: 'docs',
      title: say(['发送文档', '傳送文件', 'Send a document', 'ドキュメントを送る']),
      details: say([
        '这只是演示，没有文档会被发送。',
        '這只是示範，不會傳送任何文件。',
        'This is only for show: no document is sent.',
        'これは表示の例です。ドキュメントは送信されません。',
      ]),
    },
  ]),
]

/** The app takes a text as something that may stay empty by these words in its title. */
const notes: Text = ['备注（选填）', '備註（選填）', 'Notes (optional)', '備考（任意）']
