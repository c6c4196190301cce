import { setTimeout as pause } from 'node:timers/promises'
import { isLocale } from '../../src/texts.ts'
import { api } from '../api.ts'
import { objects } from '../data/objects.ts'
import { liveTranscript } from '../data/transcripts.ts'
import { eventStream, type ServerEvent } from '../eventStream.ts'
import { refusals } from '../refusals.ts'
import { overviewOf } from '../speech/overview.ts'

/** Writes a first overview of a recording that has just ended, from its live transcript. */
api.get('/api/generate-notes', async ({ world, asker, query }) => {
  const key = query.transcript_oss_key ?? ''
  if (objects(world).get(key)?.owner !== asker.account.id) return refusals.notFound
  const heard = (await liveTranscript(world, key)).flatMap(({ known }) => known ?? [])
  const locale = isLocale(query.language) ? query.language : 'en-US'
  return eventStream(world, write(overviewOf(heard, locale)))
})

const pace = 30

async function* write(overview: string): AsyncGenerator<ServerEvent> {
  yield { event: 'start', data: '' }
  if (!overview) {
    yield { event: 'error', data: 'nothing to tell' }
    return
  }
  for (const piece of overview.match(/[^]{1,8}/gu) ?? []) {
    await pause(pace)
    yield { event: 'content', data: escaped(piece) }
  }
  yield { event: 'complete', data: '' }
}

/** Event streams end a line at each break, and readers may trim the rest. */
function escaped(piece: string) {
  return piece.replaceAll('\n', '\\n').replaceAll(' ', '\\s')
}
