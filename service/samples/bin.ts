/*
 * Fills the bin of the sample team with two recordings, one recorded and one uploaded, in the
 * language of the region. Their times are counted back from the moment the sample is made, so they
 * look recent in any new data folder.
 */
import { at, spokenRecord } from '../data/examples.ts'
import { records } from '../data/records.ts'
import { putTodosOf } from '../data/todos.ts'
import { sample } from '../plumbing/samples.ts'
import { people } from './people.ts'
import { sampleTeam } from './team.ts'

const day = 24 * 60 * 60 * 1000

/** What the sample team has deleted. With one of these, deleting it for good went wrong. */
sample((world) => {
  const isMainland = world.region === 'mainland'
  const space = sampleTeam(world)
  const language = isMainland ? 'zh-CN' : 'en-US'
  const daysAgo = (days: number) => Date.now() - days * day
  // Times have to follow each other: the second was made 8 days ago, binned 6 days ago, and its
  // purge began 5 days ago.
  const deleted = [
    spokenRecord({
      space,
      manager: people.david.id,
      language,
      title: isMainland ? '试录' : 'Microphone test',
      binnedAt: daysAgo(2),
      ...at(daysAgo(4)),
    }),
    spokenRecord({
      space,
      manager: people.anna.id,
      language,
      title: isMainland ? '市集筹备会（重复上传）' : 'Summer market (uploaded twice)',
      source: 'upload',
      binnedAt: daysAgo(6),
      purge: { startedAt: daysAgo(5), isFailure: true },
      ...at(daysAgo(8)),
    }),
  ]
  for (const record of deleted) {
    records(world).put(record)
    putTodosOf(world, record)
  }
})
