import { api } from '../api.ts'
import { findRecord, type AudioRecord } from '../data/records.ts'
import {
  candidateItems,
  candidatesFor,
  isSameSource,
  longestName,
  nameSpeaker,
  profileNamed,
  removeProfile,
  speakerItem,
  speakersOf,
  type NameSource,
  type Speaker,
} from '../data/speakers.ts'
import type { Asker } from '../data/tokens.ts'
import { editSentence } from '../data/transcriptEdits.ts'
import { recordReader } from '../data/transcripts.ts'
import { readObject, texts, type JsonObject } from '../json.ts'
import { refusals } from '../refusals.ts'
import type { World } from '../world.ts'

api.get('/api/audio/:id/speaker-candidates', (request) => {
  const { world, asker, params } = request
  const record = findRecord(world, asker.space, params.id)
  return record ? { items: candidateItems(request, record, asker) } : refusals.notFound
})

api.delete('/api/speaker-profiles/:id', ({ world, asker, params }) =>
  removeProfile(world, asker, params.id) ? undefined : refusals.notFound,
)

/** Names a voice in all of its sentences. */
api.post('/api/audio/speaker-name-map', async (visit) => {
  const { world, asker, body } = visit
  const { audio_public_id: id, source_type: type } = texts(body, 'audio_public_id', 'source_type')
  const seen = (await recordReader(world, asker.space, id))()
  if (!seen) return refusals.notFound
  const { record, sentences } = seen
  const name = readName(body)
  const number = body.speaker_id
  const isVoice = sentences.some(({ speaker }) => speaker === number)
  if (!name || typeof number !== 'number' || !isVoice) return refusals.invalid

  const source = type
    ? (sourceNamed(world, asker, type, String(body.source_id)) ??
      speakersOf(world, record).find((one) => type === 'audio_speaker' && isNumbered(one, body))
        ?.source)
    : profileNamed(world, asker, name)
  return speakerItem(visit, record, nameSpeaker(world, record, number, name, source))
})

/** Gives one sentence to another voice, or to one that the recording didn't have yet. */
api.put('/api/audio/:id/transcript/sentence/speaker', async (visit) => {
  const { world, asker, params, body } = visit
  const seen = (await recordReader(world, asker.space, params.id))()
  if (!seen) return refusals.notFound
  const { record, sentences } = seen
  const target = readObject(body, 'target')
  const sentence = sentences.find(({ number }) => number === body.sentence_id)
  if (!sentence || body.channel_id !== 0 || !target) return refusals.invalid
  const next = 1 + Math.max(...sentences.map(({ speaker }) => speaker))
  const speaker = readTarget(world, asker, record, target, next)
  if (!speaker) return refusals.invalid
  editSentence(world, record.id, sentence.number, { speaker: speaker.number })
  return speakerItem(visit, record, speaker)
})

function readTarget(
  world: World,
  asker: Asker,
  record: AudioRecord,
  target: JsonObject,
  firstFree: number,
): Speaker | undefined {
  const { type, profile_id: profile } = texts(target, 'type', 'profile_id')
  const named = speakersOf(world, record)
  if (type === 'audio_speaker') return named.find((one) => one.number === target.speaker_id)

  const number = Math.max(firstFree, ...named.map((one) => one.number + 1))
  if (type === 'new_profile') {
    const name = readName(target)
    if (!name) return undefined
    const known = named.find((one) => one.name === name)
    return known ?? nameSpeaker(world, record, number, name, profileNamed(world, asker, name))
  }
  const id = type === 'team_member' ? String(target.team_member_id) : profile || asker.account.id
  const source = sourceNamed(world, asker, type, id)
  const known = source && named.find((one) => isSameSource(one.source, source))
  const name = candidatesFor(world, asker).find((one) => isSameSource(source, one.source))?.name
  return known ?? (name ? nameSpeaker(world, record, number, name, source) : undefined)
}

function isNumbered({ number }: Speaker, { source_id: id }: JsonObject) {
  return String(number) === String(id)
}

/** Only those whom the service proposes to this person. */
function sourceNamed(world: World, asker: Asker, type: string, id: string): NameSource | undefined {
  return candidatesFor(world, asker).find(({ source }) => source.type === type && source.id === id)
    ?.source
}

function readName(body: JsonObject) {
  const name = texts(body, 'name').name.trim()
  return name.length <= longestName ? name : ''
}
