import type { Conversation } from './conversation.ts'

/** An interview. */
export const bicycles: Conversation = {
  title: [
    '访谈：自行车修理店',
    '訪談：自行車修理店',
    'Interview: the bicycle workshop',
    'インタビュー：自転車修理店',
  ],
  topics: [
    [
      '春天顾客最多，要等一周',
      '春天顧客最多，要等一週',
      'In spring, customers wait for a week',
      '春は客が多く、1週間待ち',
    ],
    [
      '电话打断工作，预约记在本子上',
      '電話打斷工作，預約記在本子上',
      'Calls interrupt the work; bookings are kept on paper',
      '電話で作業が止まり、予約は紙に書いている',
    ],
    [
      '最想要的是修好后自动通知顾客',
      '最想要的是修好後自動通知顧客',
      'Most wanted: a message to customers when the bicycle is ready',
      '一番ほしいのは、修理完了の自動連絡',
    ],
  ],
  speakers: [
    ['采访者', '採訪者', 'Interviewer', '聞き手'],
    ['李昂', '李昂', 'Leon', 'レオンさん'],
  ],
  chapters: [
    {
      title: ['店里的一天', '店裡的一天', 'A day in the workshop', '店の一日'],
      summary: [
        '李昂一个人修车，每天八到十辆。春天最忙，顾客要等一周。',
        '李昂一個人修車，每天八到十輛。春天最忙，顧客要等一週。',
        'Leon repairs eight to ten bicycles a day on his own. In spring his customers wait for a week.',
        'レオンさんは一人で1日に8～10台を直す。春は1週間待ちになる。',
      ],
      lines: [
        [
          0,
          [
            '谢谢你抽时间。你的一天一般是怎么过的？',
            '謝謝你抽空。你的一天通常是怎麼過的？',
            'Thank you for your time. What does a normal day look like?',
            'お時間をありがとうございます。普段はどんな一日ですか？',
          ],
        ],
        [
          1,
          [
            '八点开门，先看昨天留下的车，一天大概修八到十辆。',
            '八點開門，先看昨天留下的車，一天大概修八到十輛。',
            'I open at eight and begin with what is left from yesterday. I repair eight to ten bicycles a day.',
            '8時に店を開け、前の日の残りから始めます。1日に8台から10台ほど直します。',
          ],
        ],
        [
          1,
          [
            '春天最忙，大家都把车从地下室推出来。',
            '春天最忙，大家都把車從地下室推出來。',
            'Spring is the worst, when everybody takes their bicycle out of the basement.',
            '春が一番忙しいです。みんなが地下室から自転車を出してくるので。',
          ],
        ],
        [
          0,
          [
            '那顾客要等多久？',
            '那顧客要等多久？',
            'How long do people wait then?',
            'そのときは、どのくらい待ちますか？',
          ],
        ],
        [1, ['差不多一个星期。', '差不多一個星期。', 'About a week.', '1週間ほどです。']],
      ],
    },
    {
      title: ['最麻烦的事', '最麻煩的事', 'What gets in the way', '困っていること'],
      summary: [
        '电话不断打断工作。预约记在本子上，有时会看不清。',
        '電話不斷打斷工作。預約記在本子上，有時會看不清楚。',
        'The telephone keeps interrupting him. Bookings stand in a notebook and are sometimes hard to read.',
        '電話のたびに作業が止まる。予約はノートに書いていて、読めないこともある。',
      ],
      lines: [
        [
          0,
          [
            '工作里最麻烦的是什么？',
            '工作裡最麻煩的是什麼？',
            'What bothers you most in your work?',
            '仕事で一番困っていることは何ですか？',
          ],
        ],
        [
          1,
          [
            '电话。我满手是油，电话却一直响。',
            '電話。我滿手是油，電話卻一直響。',
            'The telephone. My hands are full of oil, and it keeps ringing.',
            '電話です。手が油だらけなのに、鳴り続けるんです。',
          ],
        ],
        [
          1,
          [
            '大家都只问一句话：我的车修好了吗？',
            '大家都只問一句話：我的車修好了嗎？',
            'And all of them have the same question: is my bicycle ready?',
            'しかも、みんな同じことを聞きます。「もう直りましたか」と。',
          ],
        ],
        [
          0,
          [
            '预约你是怎么记的？',
            '預約你是怎麼記的？',
            'How do you keep your bookings?',
            '予約はどうやって管理していますか？',
          ],
        ],
        [
          1,
          [
            '写在这个本子上，有时候连我自己都看不懂。',
            '寫在這個本子上，有時候連我自己都看不懂。',
            'In this notebook. Sometimes I can’t read it myself.',
            'このノートに書いています。自分でも読めないことがあります。',
          ],
        ],
      ],
    },
    {
      title: ['一个愿望', '一個願望', 'One wish', 'ひとつの願い'],
      summary: [
        '修好后能自动给顾客发消息，就能省下一半电话。',
        '修好後能自動傳訊息給顧客，就能省下一半電話。',
        'An automatic message when a bicycle is ready would save him half of the calls.',
        '修理が終わったら自動で連絡できれば、電話は半分になる。',
      ],
      lines: [
        [
          0,
          [
            '如果可以实现一个愿望，你会选什么？',
            '如果可以實現一個願望，你會選什麼？',
            'If you had one wish, what would it be?',
            'ひとつだけ願いがかなうなら、何を選びますか？',
          ],
        ],
        [
          1,
          [
            '车一修好，顾客就自动收到消息。',
            '車一修好，顧客就自動收到訊息。',
            'That customers get a message as soon as their bicycle is ready.',
            '修理が終わったら、お客さんに自動で連絡が行くことです。',
          ],
        ],
        [
          1,
          [
            '这样一半的电话就不用接了。',
            '這樣一半的電話就不用接了。',
            'That would save me half of the calls.',
            'それだけで電話が半分になります。',
          ],
        ],
        [
          0,
          [
            '明白了，我们做好第一个版本就来给你看。',
            '明白了，我們做好第一個版本就來給你看。',
            'I see. We’ll come back as soon as we have a first version to show you.',
            'わかりました。最初の版ができたら、見せに来ます。',
          ],
        ],
      ],
    },
  ],
  todos: [
    [
      '带第一个版本再去拜访李昂',
      '帶第一個版本再去拜訪李昂',
      'Visit Leon again with a first version',
      '最初の版を持ってレオンさんを再訪する',
    ],
  ],
  suggestions: [
    [
      0,
      [
        '画出修好后自动通知顾客的草图',
        '畫出修好後自動通知顧客的草圖',
        'Sketch the message that tells customers their bicycle is ready',
        '修理完了を知らせる自動連絡の画面案を描く',
      ],
    ],
    [
      1,
      [
        '数一数一周里有多少个电话打断工作',
        '數一數一週裡有多少通電話打斷工作',
        'Count for a week how many calls interrupt the work',
        '1週間、作業を中断させた電話の数を数える',
      ],
    ],
  ],
}
