import type { Locale } from '../../src/texts.ts'
import { at, spokenRecord } from '../data/examples.ts'
import { folders } from '../data/folders.ts'
import { bookmarkOf, newNumber, putBookmark, records } from '../data/records.ts'
import { giveShare, noteAsSeen } from '../data/shares.ts'
import { newTodo, putTodosOf, todos } from '../data/todos.ts'
import { sample } from '../plumbing/samples.ts'
import { people } from './people.ts'
import { sampleTeam } from './team.ts'

const day = 24 * 60 * 60 * 1000

sample((world) => {
  const isMainland = world.region === 'mainland'
  const [own, foreign]: [Locale, Locale] = isMainland ? ['zh-CN', 'en-US'] : ['en-US', 'zh-CN']
  const { lena, david, anna } = people
  const team = sampleTeam(world)
  const daysAgo = (days: number) => at(Date.now() - days * day)

  const folder = `fld_${newNumber()}`
  const name = isMainland ? '夏日市集' : 'Summer market'
  folders(world).put({ id: folder, space: lena.id, name, createdAt: Date.now() - 3 * day })

  const ofLena = { space: lena.id, manager: lena.id }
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
  const some = [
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
    const [first] = record.isFailure ? [] : putTodosOf(world, record)
    if (first) todos(world).put({ ...first, status: 'done' })
  }
  const title = isMainland ? '给录音笔充电' : 'Charge the microphone'
  todos(world).put(newTodo({ space: lena.id, title }))
  const bookmark = bookmarkOf(world, favourite.id, lena.id)
  putBookmark(world, { ...bookmark, isRead: true, collectedAt: favourite.createdAt })

  giveShare(world, { record: ofAnna.id, from: anna.id, to: lena.id })
  noteAsSeen(world, ofAnna.id, lena.id)
  for (const { id } of [ofTeam, ofDavid]) {
    giveShare(world, { record: id, from: david.id, to: lena.id })
  }
  giveShare(world, { record: favourite.id, from: lena.id, to: david.id })
})
