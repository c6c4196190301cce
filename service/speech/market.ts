import type { Conversation } from './conversation.ts'

/** A meeting. Its words are spoken in the files beside it: after a change, have them spoken anew. */
export const market: Conversation = {
  title: ['夏日市集筹备会', '夏日市集籌備會', 'Planning the summer market', '夏のマルシェ準備会議'],
  topics: [
    [
      '市集定在六月的第二个周六',
      '市集訂在六月的第二個週六',
      'The market takes place on the second Saturday in June',
      'マルシェは6月の第2土曜日に開催',
    ],
    [
      '三十个摊位中已有二十二个报名',
      '三十個攤位中已有二十二個報名',
      '22 of 30 stalls are taken',
      '30区画のうち22区画が申し込み済み',
    ],
    [
      '下雨就搬进学校体育馆',
      '下雨就移到學校體育館',
      'If it rains, everything moves to the school gym',
      '雨の場合は学校の体育館で開催',
    ],
  ],
  speakers: [
    ['林娜', '林娜', 'Lena', '林さん'],
    ['戴维', '戴維', 'David', 'デイビッドさん'],
  ],
  chapters: [
    {
      title: ['日期和摊位', '日期和攤位', 'Date and stalls', '日程と出店'],
      summary: [
        '市集定在六月的第二个周六。三十个摊位已报名二十二个，还缺卖吃的。',
        '市集訂在六月的第二個週六。三十個攤位已報名二十二個，還缺賣吃的。',
        'The market is set for the second Saturday in June. 22 of 30 stalls are taken, but food is still missing.',
        'マルシェは6月の第2土曜日に決定。30区画のうち22区画が埋まったが、食べ物の店がまだ足りない。',
      ],
      lines: [
        [
          0,
          [
            '大家早上好，我们来谈谈夏天的市集。',
            '大家早安，我們來談談夏天的市集。',
            'Good morning, let’s talk about the summer market.',
            'おはようございます。夏のマルシェについて話しましょう。',
          ],
        ],
        [
          0,
          [
            '日期已经定了，是六月的第二个周六。',
            '日期已經定了，是六月的第二個週六。',
            'The date is fixed: the second Saturday in June.',
            '日程は決まりました。6月の第2土曜日です。',
          ],
        ],
        [
          1,
          [
            '太好了，三十个摊位里，已经有二十二个报名了。',
            '太好了，三十個攤位裡，已經有二十二個報名了。',
            'Great, twenty-two of the thirty stalls are already taken.',
            'いいですね。30区画のうち、もう22区画が埋まっています。',
          ],
        ],
        [
          1,
          [
            '不过卖吃的还不够，我去问问街角的面包店。',
            '不過賣吃的還不夠，我去問問街角的麵包店。',
            'But we still need more food, so I’ll ask the bakery on the corner.',
            'でも食べ物の店が足りないので、角のパン屋さんに聞いてみます。',
          ],
        ],
      ],
    },
    {
      title: ['下雨怎么办', '下雨怎麼辦', 'In case of rain', '雨の場合'],
      summary: [
        '下雨时搬进学校体育馆，前一天中午决定。',
        '下雨時移到學校體育館，前一天中午決定。',
        'The market moves to the school gym. The decision falls at noon on the day before.',
        '会場を学校の体育館に移す。前日の正午に決める。',
      ],
      lines: [
        [
          0,
          [
            '如果下雨，我们怎么办？',
            '如果下雨，我們怎麼辦？',
            'What do we do if it rains?',
            '雨が降ったらどうしますか。',
          ],
        ],
        [
          1,
          [
            '学校的体育馆可以借给我们，我昨天问过了。',
            '學校的體育館可以借給我們，我昨天問過了。',
            'We can have the school gym. I asked them yesterday.',
            '学校の体育館を借りられます。昨日、聞いておきました。',
          ],
        ],
        [
          0,
          [
            '那我们前一天中午看天气预报，再做决定。',
            '那我們前一天中午看天氣預報，再做決定。',
            'Then we’ll look at the forecast at noon the day before, and decide.',
            'では前の日のお昼に天気予報を見て、決めましょう。',
          ],
        ],
      ],
    },
    {
      title: ['接下来做什么', '接下來做什麼', 'Next steps', '今後の予定'],
      summary: [
        '林娜这周做海报，戴维联系面包店。下周二再碰头。',
        '林娜這週做海報，戴維聯絡麵包店。下週二再碰面。',
        'Lena makes the poster this week, David talks to the bakery. They meet again next Tuesday.',
        '林さんが今週ポスターを作り、デイビッドさんがパン屋に連絡する。次回は来週の火曜日。',
      ],
      lines: [
        [
          0,
          [
            '海报我这周做好，周五发给你看。',
            '海報我這週做好，週五傳給你看。',
            'I’ll make the poster this week and send it to you on Friday.',
            'ポスターは今週作って、金曜日に送ります。',
          ],
        ],
        [
          1,
          [
            '好，我们下周二同一时间再见。',
            '好，我們下週二同一時間再見。',
            'Good, see you next Tuesday at the same time.',
            'わかりました。来週の火曜日、同じ時間に会いましょう。',
          ],
        ],
      ],
    },
  ],
  todos: [
    [
      '联系街角的面包店',
      '聯絡街角的麵包店',
      'Ask the bakery on the corner',
      '角のパン屋に連絡する',
    ],
    [
      '周五前做好海报',
      '週五前做好海報',
      'Finish the poster by Friday',
      '金曜日までにポスターを作る',
    ],
  ],
  suggestions: [
    [
      1,
      [
        '和学校书面确认体育馆的使用时间',
        '和學校書面確認體育館的使用時間',
        'Have the school confirm the gym in writing',
        '体育館の使用時間を学校に書面で確認する',
      ],
    ],
    [
      0,
      [
        '提醒自己前一天中午看天气预报',
        '提醒自己前一天中午看天氣預報',
        'Set a reminder for the forecast at noon the day before',
        '前日の正午に天気予報を見るリマインダーを設定する',
      ],
    ],
    [
      0,
      [
        '通知已报名的二十二个摊位日期已定',
        '通知已報名的二十二個攤位日期已定',
        'Tell the 22 stalls that the date is fixed',
        '申し込み済みの22店に日程が決まったことを知らせる',
      ],
    ],
  ],
}
