import { textIn, type Text } from '../../src/texts.ts'
import { api } from '../api.ts'
import { accounts } from '../data/accounts.ts'
import { texts } from '../json.ts'
import { localeOf } from '../locale.ts'
import { refusals } from '../refusals.ts'

/** What new people are asked about themselves. An option keeps its place: its id is made of that. */
const questions: Record<string, Text[]> = {
  source: [
    ['应用商店', '應用程式商店', 'App store', 'アプリストア'],
    ['搜索引擎', '搜尋引擎', 'Search engine', '検索エンジン'],
    ['朋友或同事推荐', '朋友或同事推薦', 'Friend or colleague', '友人・同僚の紹介'],
    ['短视频', '短影音', 'Short videos', 'ショート動画'],
    ['社交媒体', '社群媒體', 'Social media', 'SNS'],
    ['文章或博客', '文章或部落格', 'Article or blog', '記事・ブログ'],
    ['AI 助手推荐', 'AI 助理推薦', 'AI assistant', 'AI アシスタントのおすすめ'],
    ['线下活动', '實體活動', 'Event', 'イベント'],
  ],
  age_range: [
    ['18 岁以下', '未滿 18 歲', 'Under 18', '18歳未満'],
    ['18–24 岁', '18–24 歲', '18–24', '18～24歳'],
    ['25–34 岁', '25–34 歲', '25–34', '25～34歳'],
    ['35–44 岁', '35–44 歲', '35–44', '35～44歳'],
    ['45–54 岁', '45–54 歲', '45–54', '45～54歳'],
    ['55 岁及以上', '55 歲以上', '55 or older', '55歳以上'],
  ],
  gender: [
    ['女', '女', 'Female', '女性'],
    ['男', '男', 'Male', '男性'],
  ],
  industry: [
    ['互联网', '網路', 'Internet', 'インターネット'],
    ['教育', '教育', 'Education', '教育'],
    ['金融', '金融', 'Finance', '金融'],
    ['医疗健康', '醫療保健', 'Healthcare', '医療・ヘルスケア'],
    ['法律', '法律', 'Legal', '法律'],
    ['媒体', '媒體', 'Media', 'メディア'],
    ['制造业', '製造業', 'Manufacturing', '製造'],
    ['零售', '零售', 'Retail', '小売'],
    ['咨询', '顧問', 'Consulting', 'コンサルティング'],
    ['政府与公共服务', '政府與公共服務', 'Public sector', '官公庁・公共サービス'],
  ],
  position: [
    ['学生', '學生', 'Student', '学生'],
    ['教师', '教師', 'Teacher', '教員'],
    ['管理者', '管理者', 'Manager', '管理職'],
    ['产品经理', '產品經理', 'Product manager', 'プロダクトマネージャー'],
    ['工程师', '工程師', 'Engineer', 'エンジニア'],
    ['销售', '業務', 'Sales', '営業'],
    ['市场营销', '行銷', 'Marketing', 'マーケティング'],
    ['记者或编辑', '記者或編輯', 'Journalist or editor', '記者・編集者'],
    ['研究人员', '研究人員', 'Researcher', '研究者'],
    ['自由职业者', '自由工作者', 'Freelancer', 'フリーランス'],
  ],
}

/** Stands for an answer in the person's own words. */
const other = 9999

api.get('/api/profile/options', ({ incoming }) => {
  const locale = localeOf(incoming)
  const options = Object.entries(questions).map(([type, names]) => [
    type,
    names.map((text, index) => {
      const name = textIn(locale, text)
      return { id: index + 1, name, type, status: 1, ...(type === 'age_range' && { label: name }) }
    }),
  ])
  return Object.fromEntries(options)
})

/** Who leaves the questionnaire early sends 0 for what they weren't asked yet. */
api.post('/api/profile/submit', ({ world, asker: { account }, body }) => {
  const answers = {
    gender_id: readAnswer(body.gender_id, 'gender'),
    age_range_id: readAnswer(body.age_range_id, 'age_range'),
    industry_id: readAnswer(body.industry_id, 'industry'),
    job_id: readAnswer(body.job_id, 'position'),
    source_id: readAnswer(body.source_id, 'source'),
  }
  if (Object.values(answers).includes(undefined)) return refusals.invalid
  const ownWords = texts(body, 'source_other', 'industry_other', 'job_other')
  accounts(world).put({
    ...account,
    profile: { ...answers, ...ownWords },
    updatedAt: Date.now(),
  })
  return undefined
})

function readAnswer(id: unknown, question: string) {
  const count = questions[question]?.length ?? 0
  const isKnown =
    typeof id === 'number' && (id === other || (Number.isInteger(id) && id >= 0 && id <= count))
  return isKnown ? id : undefined
}
