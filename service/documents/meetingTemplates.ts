import { textIn, type Locale, type Text } from '../../src/texts.ts'
import type { Block } from './block.ts'

/** What a template is filled in with. */
export interface Material {
  title: string
  date: string
  length: string
  speakers: string[]
  /** Its key points. */
  points: string[]
  topics: { title: string; summary: string }[]
  chapters: { title: string; lines: { speaker: string; text: string }[] }[]
  todos: { title: string; assignee: string; deadline: string }[]
}

type Section = 'facts' | 'points' | 'topics' | 'dialogue' | 'todos'

export interface MeetingTemplate {
  id: number
  name: Text
  description: Text
  /** The conversation that it suits best. */
  suits: string
  sections: (readonly [Section, heading: Text])[]
}

const facts: Text = ['基本信息', '基本資訊', 'At a glance', '概要']
const todos: Text = ['待办事项', '待辦事項', 'To do', 'タスク']

export const meetingTemplates: MeetingTemplate[] = [
  {
    id: 1,
    name: ['会议纪要', '會議記錄', 'Meeting minutes', '議事録'],
    description: [
      '议题、讨论内容、结论和待办，适合日常会议',
      '議題、討論內容、結論和待辦，適合日常會議',
      'Topics, discussion, results and to-dos of a usual meeting',
      '議題・議論・結論・タスクをまとめる、ふだんの会議向け',
    ],
    suits: 'market',
    sections: [
      ['facts', facts],
      ['points', ['会议结论', '會議結論', 'Results', '決定事項']],
      ['topics', ['讨论内容', '討論內容', 'Discussion', '議論の内容']],
      ['todos', todos],
    ],
  },
  {
    id: 2,
    name: ['访谈记录', '訪談記錄', 'Interview notes', 'インタビュー記録'],
    description: [
      '主要发现和按主题整理的问答，适合用户访谈和采访',
      '主要發現和按主題整理的問答，適合使用者訪談和採訪',
      'Findings, and the answers by topic',
      'わかったことと、話題ごとのやり取りをまとめる',
    ],
    suits: 'bicycles',
    sections: [
      ['facts', facts],
      ['points', ['主要发现', '主要發現', 'Findings', 'わかったこと']],
      ['dialogue', ['访谈内容', '訪談內容', 'Interview', 'やり取り']],
      ['todos', ['后续跟进', '後續跟進', 'Next steps', '今後の対応']],
    ],
  },
  {
    id: 3,
    name: ['课堂笔记', '課堂筆記', 'Lecture notes', '講義ノート'],
    description: [
      '知识要点和分节内容，适合课程、讲座和培训',
      '知識重點和分節內容，適合課程、講座和教育訓練',
      'Key points and the lecture part by part',
      '要点と内容を節ごとに整理する、授業や講演向け',
    ],
    suits: 'sleep',
    sections: [
      ['points', ['知识要点', '知識重點', 'Key points', '要点']],
      ['topics', ['分节内容', '分節內容', 'Part by part', '内容']],
      ['todos', ['课后任务', '課後作業', 'After the lecture', '授業後の課題']],
    ],
  },
  {
    id: 4,
    name: ['行动清单', '行動清單', 'Action list', 'アクションリスト'],
    description: [
      '先列出谁要做什么，再附上决定和背景，适合周会',
      '先列出誰要做什麼，再附上決定和背景，適合週會',
      'Who does what comes first, then what was decided',
      'だれが何をするかを先に示し、決定事項を添える',
    ],
    suits: '',
    sections: [
      ['todos', ['行动项', '行動項目', 'Actions', 'アクション']],
      ['points', ['决定', '決定', 'Decisions', '決定事項']],
      ['facts', facts],
    ],
  },
]

/** Sections of which the recording has nothing are left out. */
export function filledIn(
  { name, sections }: MeetingTemplate,
  material: Material,
  locale: Locale,
): Block[] {
  const title = `${material.title || textIn(locale, name)}`
  return [
    { kind: 'title', text: title },
    ...sections.flatMap(([section, heading]): Block[] => {
      const blocks = fillers[section](material, (text) => textIn(locale, text))
      return blocks.length === 0
        ? []
        : [{ kind: 'heading', text: textIn(locale, heading) }, ...blocks]
    }),
  ]
}

type Filler = (material: Material, read: (text: Text) => string) => Block[]

const fillers: Record<Section, Filler> = {
  facts: ({ date, length, speakers }, read) => [
    {
      kind: 'table',
      isPlain: true,
      rows: [
        [read(['时间', '時間', 'Date', '日時']), date],
        [read(['时长', '時長', 'Length', '所要時間']), length],
        [
          read(['发言人', '發言人', 'Speakers', '話者']),
          speakers.join(read(['、', '、', ', ', '、'])),
        ],
      ].filter(([, value]) => value),
    },
  ],
  points: ({ points }) => points.map((text) => ({ kind: 'point', text })),
  topics: ({ topics }) =>
    topics.flatMap(({ title, summary }): Block[] => [
      { kind: 'subheading', text: title },
      { kind: 'text', text: summary },
    ]),
  dialogue: ({ chapters }, read) =>
    chapters.flatMap(({ title, lines }): Block[] => [
      { kind: 'subheading', text: title },
      ...lines.map(({ speaker, text }): Block => ({
        kind: 'text',
        text: `${speaker}${read(['：', '：', ': ', '：'])}${text}`,
      })),
    ]),
  todos: ({ todos: some }, read) =>
    some.length === 0
      ? []
      : [
          {
            kind: 'table',
            isPlain: false,
            rows: [
              [
                read(['事项', '事項', 'What', '内容']),
                read(['负责人', '負責人', 'Who', '担当']),
                read(['截止时间', '截止時間', 'Until', '期限']),
              ],
              ...some.map(({ title, assignee, deadline }) => [
                title,
                assignee || '—',
                deadline || '—',
              ]),
            ],
          },
        ],
}
