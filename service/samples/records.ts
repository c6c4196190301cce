/*
 * Fills a world with recordings of several people and a team, and with what hangs on them: to-dos,
 * a bookmark, comments, a card and shares. Texts and languages follow the region. The recordings
 * are built first and stored in one loop; the rest refers to them afterwards. The team has to
 * exist before this runs, and latestSample finds these recordings only after it has run.
 */
import type { Locale } from '../../src/texts.ts'
import { bookmarkOf, putBookmark } from '../data/bookmarks.ts'
import { cards, newCard } from '../data/cards.ts'
import { at, spokenRecord } from '../data/examples.ts'
import { folders } from '../data/folders.ts'
import { marks, type Mark } from '../data/marks.ts'
import { listedRecords, newNumber, records, type AudioRecord } from '../data/records.ts'
import { giveShare, noteAsSeen } from '../data/shares.ts'
import { newTodo, putTodosOf, todos } from '../data/todos.ts'
import { sample } from '../plumbing/samples.ts'
import type { World } from '../world.ts'
import { people } from './people.ts'
import { sampleTeam } from './team.ts'

const hour = 60 * 60 * 1000
const day = 24 * hour

sample((world) => {
  const isMainland = world.region === 'mainland'
  const [own, foreign]: [Locale, Locale] = isMainland ? ['zh-CN', 'en-US'] : ['en-US', 'zh-CN']
  const { lena, david, anna } = people
  const team = sampleTeam(world)
  const daysAgo = (days: number) => at(Date.now() - days * day)

  const folder = `fld_${newNumber()}`
  const name = isMainland ? '夏日市集' : 'Summer market'
  // Three days old, so older than the recording it holds, which is from yesterday.
  folders(world).put({ id: folder, space: lena.id, name, createdAt: Date.now() - 3 * day })

  const ofLena = { space: lena.id, manager: lena.id }
  // The newest in Lena's own space, where the others are 2, 9 and 40 days old. It is kept by name
  // because the bookmark, a comment, the card and a share refer to it below.
  const favourite = spokenRecord({ ...ofLena, language: own, folder, ...daysAgo(1) })
  const ofDavid = spokenRecord({
    space: david.id,
    manager: david.id,
    language: own,
    ...daysAgo(1),
  })
  const ofTeam = spokenRecord({ space: team, manager: david.id, language: own, ...daysAgo(1) })
  const ofAnna = spokenRecord({
    space: anna.id,
    manager: anna.id,
    language: foreign,
    ...daysAgo(5),
  })
  // as const keeps each language a literal that fits Locale; a plain string would not.
  const ofOthers = [
    [people.yuki.id, 'ja-JP'],
    [people.leon.id, isMainland ? own : 'zh-TW'],
  ] as const
  const some = [
    ...ofOthers.map(([id, language]) =>
      spokenRecord({ space: id, manager: id, language, ...daysAgo(3) }),
    ),
    favourite,
    ofDavid,
    ofTeam,
    ofAnna,
    spokenRecord({ ...ofLena, language: foreign, source: 'upload', ...daysAgo(9) }),
    spokenRecord({
      ...ofLena,
      language: 'ja-JP',
      source: 'network',
      platform: 'tiktok',
      ...daysAgo(40),
    }),
    spokenRecord({
      ...ofLena,
      language: own,
      title: '',
      fileName: 'memo-07.mp3',
      source: 'upload',
      isFailure: true,
      ...daysAgo(2),
    }),
    spokenRecord({
      space: team,
      manager: anna.id,
      language: foreign,
      source: 'upload',
      ...daysAgo(8),
    }),
  ]
  for (const record of some) {
    records(world).put(record)
    // Some are done already, so that both kinds can be seen.
    const [first] = putTodosOf(world, record)
    // Puts the same to-do again, now done. A recording that yields no to-dos is passed over.
    if (first) todos(world).put({ ...first, status: 'done' })
  }
  const title = isMainland ? '给录音笔充电' : 'Charge the microphone'
  todos(world).put(newTodo({ space: lena.id, title }))
  const bookmark = bookmarkOf(world, favourite.id, lena.id)
  putBookmark(world, { ...bookmark, isRead: true, collectedAt: favourite.createdAt })

  const text = (mainland: string, elsewhere: string) => (isMainland ? mainland : elsewhere)
  // Made before the loop, as the answer needs its id for parent.
  const question = comment(ofTeam, david.id, {
    time: 21_000,
    content: text('体育馆几点能开门？', 'What time does the gym open for us?'),
  })
  const answer = text('早上七点，我问过了。', 'Seven in the morning, I asked.')
  const thanks = text('海报周四给大家看。', 'I’ll show you the poster on Thursday.')
  for (const mark of [
    question,
    comment(ofTeam, lena.id, { parent: question.id, content: answer }),
    comment(favourite, lena.id, { content: thanks }),
  ]) {
    marks(world).put(mark)
  }
  const invitation = newCard(favourite, 'user', {
    id: `crd_${newNumber()}_${favourite.id}`,
    title: text('摊位邀请信', 'Invitation for stalls'),
    content: text(
      '您好！\n\n夏日市集定在**六月的第二个周六**。三十个摊位还剩八个，我们特别欢迎卖吃的摊位。下雨时市集搬到学校体育馆。\n\n期待您的参加！',
      'Hello,\n\nOur summer market takes place on **the second Saturday in June**. Eight of thirty stalls are still free, and food is most welcome. If it rains, we move to the school gym.\n\nWe look forward to seeing you!',
    ),
  })
  cards(world).put(invitation)

  giveShare(world, { record: ofAnna.id, from: anna.id, to: lena.id })
  // Anna's share is noted as seen; David's two below are not.
  noteAsSeen(world, ofAnna.id, lena.id)
  for (const { id } of [ofTeam, ofDavid]) {
    giveShare(world, { record: id, from: david.id, to: lena.id })
  }
  giveShare(world, { record: favourite.id, from: lena.id, to: david.id })
})

/** The id of Lena's latest recording, for what other samples hold about it. */
export function latestSample(world: World) {
  // Relies on listedRecords putting the newest first. It is looked up at each call, so the answer
  // can change as recordings are added.
  return listedRecords(world, people.lena.id)[0]?.id ?? ''
}

/**
 * Fills in defaults: no parent, no time, and a date one hour after the recording. known is spread
 * last and so wins over them. Comments on one recording share that date, so a question and its
 * answer have the same createdAt.
 */
function comment(
  { id: record, createdAt }: AudioRecord,
  account: string,
  known: Pick<Mark, 'content'> & Partial<Mark>,
): Mark {
  const id = `mrk_${newNumber()}`
  return { id, record, account, parent: '', time: null, createdAt: createdAt + hour, ...known }
}
