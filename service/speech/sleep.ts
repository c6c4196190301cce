import type { Conversation } from './conversation.ts'

/** A lecture. */
export const sleep: Conversation = {
  title: ['讲座：睡眠与记忆', '講座：睡眠與記憶', 'Lecture: sleep and memory', '講義：睡眠と記憶'],
  topics: [
    [
      '睡眠时大脑会整理白天学到的东西',
      '睡眠時大腦會整理白天學到的東西',
      'While we sleep, the brain sorts what it learned',
      '眠っている間に、脳は学んだことを整理する',
    ],
    [
      '学完就睡比熬夜复习记得更牢',
      '學完就睡比熬夜複習記得更牢',
      'Sleeping after learning beats a night of revision',
      '徹夜の復習より、学んだ後に眠るほうが覚えられる',
    ],
    [
      '二十分钟的午睡就有帮助',
      '二十分鐘的午睡就有幫助',
      'Even a nap of twenty minutes helps',
      '20分の昼寝でも効果がある',
    ],
  ],
  speakers: [
    ['陈老师', '陳老師', 'Dr. Chen', '陳先生'],
    ['学生', '學生', 'Student', '学生'],
  ],
  chapters: [
    {
      title: ['夜里的大脑', '夜裡的大腦', 'The brain at night', '夜の脳'],
      summary: [
        '睡着后大脑并不休息，而是重放白天的经历，把重要的留下来。',
        '睡著後大腦並不休息，而是重播白天的經歷，把重要的留下來。',
        'The sleeping brain doesn’t rest: it replays the day and keeps what matters.',
        '眠っている脳は休まず、一日の出来事を再生し、大切なものを残す。',
      ],
      lines: [
        [
          0,
          [
            '今天我们来讲一个每个人每天都做的事情：睡觉。',
            '今天我們來講一件每個人每天都做的事情：睡覺。',
            'Today is about something that all of us do every day: sleeping.',
            '今日は、誰もが毎日していること、つまり睡眠について話します。',
          ],
        ],
        [
          0,
          [
            '很多人以为，睡着以后大脑就休息了。',
            '很多人以為，睡著以後大腦就休息了。',
            'Many people think that the brain rests while we sleep.',
            '眠ると脳も休むと思っている人は多いでしょう。',
          ],
        ],
        [
          0,
          [
            '其实它很忙，它在重放我们白天经历过的事。',
            '其實它很忙，它在重播我們白天經歷過的事。',
            'In fact it’s busy: it replays what we went through during the day.',
            '実は脳は忙しく、昼間に経験したことを再生しています。',
          ],
        ],
        [
          0,
          [
            '重要的内容留下来，不重要的就慢慢忘掉。',
            '重要的內容留下來，不重要的就慢慢忘掉。',
            'What matters stays, and the rest slowly fades.',
            '大切なことは残り、そうでないことは少しずつ忘れられます。',
          ],
        ],
      ],
    },
    {
      title: ['一个小实验', '一個小實驗', 'A small experiment', '小さな実験'],
      summary: [
        '两组学生背同样的单词，睡过一觉的那组第二天记得更多。',
        '兩組學生背同樣的單字，睡過一覺的那組隔天記得更多。',
        'Two groups learned the same words. The group that slept remembered more the next day.',
        '2つのグループが同じ単語を覚えた。眠ったグループのほうが翌日よく覚えていた。',
      ],
      lines: [
        [
          0,
          [
            '有一个实验，让两组学生背四十个单词。',
            '有一個實驗，讓兩組學生背四十個單字。',
            'In one experiment, two groups of students learned forty words.',
            'ある実験で、2組の学生が40個の単語を覚えました。',
          ],
        ],
        [
          0,
          [
            '一组背完就睡，另一组整晚都在复习。',
            '一組背完就睡，另一組整晚都在複習。',
            'One group went to bed, the other one studied all night.',
            '一方はすぐに眠り、もう一方は一晩中復習しました。',
          ],
        ],
        [
          1,
          [
            '应该是复习的那组记得多吧？',
            '應該是複習的那組記得多吧？',
            'Surely those who studied remembered more?',
            '復習したほうがよく覚えていたのではないですか？',
          ],
        ],
        [
          0,
          [
            '正好相反，睡觉的那组多记住了三分之一。',
            '正好相反，睡覺的那組多記住了三分之一。',
            'Quite the opposite: those who slept remembered a third more.',
            '逆です。眠った組のほうが3分の1ほど多く覚えていました。',
          ],
        ],
      ],
    },
    {
      title: ['可以怎么做', '可以怎麼做', 'What you can do', '今日からできること'],
      summary: [
        '睡前复习十分钟，中午小睡二十分钟，考试前不要熬夜。',
        '睡前複習十分鐘，中午小睡二十分鐘，考試前不要熬夜。',
        'Review for ten minutes before bed, nap for twenty at noon, and don’t stay up before an exam.',
        '寝る前に10分復習し、昼に20分眠り、試験の前は夜更かしをしない。',
      ],
      lines: [
        [
          1,
          [
            '那中午睡一会儿也有用吗？',
            '那中午睡一下也有用嗎？',
            'Does a nap at noon help as well?',
            '昼寝も役に立ちますか？',
          ],
        ],
        [
          0,
          [
            '有用，二十分钟就够了，再长反而会累。',
            '有用，二十分鐘就夠了，再長反而會累。',
            'It does. Twenty minutes are enough; more makes you tired.',
            '役に立ちます。20分で十分で、それより長いとかえって疲れます。',
          ],
        ],
        [
          0,
          [
            '所以考试前一天晚上，请早点睡。',
            '所以考試前一天晚上，請早點睡。',
            'So on the evening before your exam, please go to bed early.',
            'ですから、試験の前の晩は早く寝てください。',
          ],
        ],
      ],
    },
  ],
  todos: [
    [
      '睡前花十分钟复习笔记',
      '睡前花十分鐘複習筆記',
      'Go over the notes for ten minutes before bed',
      '寝る前に10分間ノートを見直す',
    ],
  ],
  suggestions: [
    [
      -1,
      [
        '中午安排二十分钟小睡',
        '中午安排二十分鐘小睡',
        'Plan a nap of twenty minutes at noon',
        '昼に20分の仮眠を予定に入れる',
      ],
    ],
    [
      -1,
      [
        '考试前一周排好复习计划，不熬夜',
        '考試前一週排好複習計畫，不熬夜',
        'Plan the week before the exam so that nobody stays up late',
        '試験前の1週間は夜更かししない復習計画を立てる',
      ],
    ],
  ],
}
