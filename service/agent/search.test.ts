/*
 * Tests the search together with the answers built on it: that it leaves room for others, that
 * proposed questions lead somewhere, how long lists end, and how a model changes the matching.
 * Each test opens a world of its own, puts in records or to-dos, and asks through performanceFor,
 * except the first, which calls search directly.
 */
import { expect, test } from 'vitest'
import { locales } from '../../src/texts.ts'
import { newTask } from '../data/agentTasks.ts'
import { newRecord, records } from '../data/records.ts'
import { newTodo, todos } from '../data/todos.ts'
import { conversations } from '../speech/conversations.ts'
import { openBareWorld } from '../testing/world.ts'
import { exactForm } from './models.ts'
import { passagesIn } from './passages.ts'
import { performanceFor } from './performance.ts'
import { bestOf, search } from './search.ts'

const about = { id: 'cnv_1', account: '1', space: '1', title: '', createdAt: 0, askedAt: 0 }
const known = { space: '1', manager: '1', sound: '', startedAt: 0 }

test('a search over an hour of speech gives all others their turn after each sentence', async () => {
  const world = await openBareWorld()
  const record = newRecord({ ...known, duration: 3600, conversation: 'market', language: 'en-US' })
  let turns = 0
  // Schedules itself again each time, so turns rises once per round of the event loop. A search
  // that kept the loop to itself between sentences would leave it far behind the number of
  // passages looked at.
  let others = setImmediate(function wait() {
    turns++
    others = setImmediate(wait)
  })
  const findings = await search(passagesIn(world, [record]), new Set(['gym']), true)
  clearImmediate(others)
  expect(findings.looked).toBeGreaterThan(500)
  expect(turns).toBeGreaterThanOrEqual(findings.looked - 1)
  expect(bestOf(findings, 5).map(({ words }) => words)).toEqual([['gym']])
})

test.for(locales)(
  'in %s, each question that an answer proposes has an answer',
  async (language) => {
    const world = await openBareWorld()
    for (const conversation of Object.keys(conversations)) {
      const record = newRecord({ ...known, conversation, language })
      records(world).put(record)
      // Naming the record makes placeOf keep to it, although the records of earlier rounds stay in
      // the same world.
      const place = { ...about, record: record.id, session: '' }
      const answerTo = (question: string) =>
        performanceFor(
          world,
          place,
          newTask({ conversation: about.id, question, locale: language }),
        )
      const { questions } = await answerTo('zeppelin')
      // Must be checked first: with no questions the loop below would pass without testing
      // anything.
      expect(questions).not.toEqual([])
      for (const question of questions) expect((await answerTo(question)).sources).not.toEqual([])
    }
  },
)

test('who asks for the to-dos gets all, or reads how many more there are', async () => {
  const world = await openBareWorld()
  // With neither a record nor a session placeOf takes the whole space, and only then do the
  // space's own to-dos count.
  const everywhere = { ...about, record: '', session: '' }
  const question = { conversation: about.id, question: 'What are the to-dos?' }
  let added = 0
  const answerWith = async (count: number) => {
    // The counter outlives the calls: the first adds things 1 to 20, the second only 21 to 37.
    while (added < count) todos(world).put(newTodo({ space: '1', title: `Thing ${++added}` }))
    const task = newTask({ ...question, locale: 'en-US' })
    return (await performanceFor(world, everywhere, task)).answer
  }
  expect(await answerWith(20)).toMatch(/- Thing 20 \[c20\]$/)
  // Of 37 to-dos 30 are listed, which leaves 7 for the last line.
  expect(await answerWith(37)).toMatch(/- Thing 30 \[c30\]\n\nAnd 7 more\.$/)
})

test('one model finds other forms of a word, too', async () => {
  const world = await openBareWorld()
  const record = newRecord({ ...known, conversation: 'market', language: 'en-US' })
  records(world).put(record)
  const sourcesFor = async (model: string) => {
    const asked = {
      conversation: about.id,
      question: 'Which stall?',
      locale: 'en-US',
      model,
    } as const
    const place = { ...about, record: record.id, session: '' }
    return (await performanceFor(world, place, newTask(asked))).sources
  }
  // “stall” finds “stalls” when words are compared by their stems; the exact model compares them
  // as they stand and finds nothing.
  expect(await sourcesFor('')).toMatchObject([{ quote: expect.stringContaining('stalls') }])
  expect(await sourcesFor(exactForm)).toEqual([])
})
