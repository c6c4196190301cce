import { coerceObject, isWholeNumber, listOf, oneOf, trimmedString } from '../json'

export const longestSpeakerName = 50

/** Somebody who may have spoken, as the service suggests. */
export interface SpeakerCandidate {
  key: string
  name: string
  /** "" for none. */
  avatar: string
  sourceType: 'audio_speaker' | 'profile' | 'team_member' | 'personal_user'
  sourceId: string
  /** Digits: the number by which older parts of the service know a member of the team. */
  legacyMemberId?: string
  /** Their number in this recording. */
  speakerId: number | null
  /** They speak in this recording already. */
  bound: boolean
  removable: boolean
  group: 'team' | 'recent' | 'audio'
}

const readSourceType = oneOf(['audio_speaker', 'profile', 'team_member', 'personal_user'], null)

const groups = {
  team_member: 'team',
  profile: 'recent',
  audio_speaker: 'audio',
  personal_user: 'audio',
} as const

/** First the team, then the names used lately, then who speaks in the recording. */
export function parseSpeakerCandidates(value: unknown): SpeakerCandidate[] {
  const all = new Map<string, SpeakerCandidate>()
  for (const candidate of listOf(readCandidate)(coerceObject(value).items)) {
    if (!all.has(candidate.key)) all.set(candidate.key, candidate)
  }
  const candidates = [...all.values()]
  return (['team', 'recent', 'audio'] as const).flatMap((group) =>
    candidates.filter((candidate) => candidate.group === group),
  )
}

function readCandidate(value: unknown): SpeakerCandidate | null {
  const row = coerceObject(value)
  const status = trimmedString(row.source_status).toLowerCase()
  const sourceType = readSourceType(row.source_type)
  const sourceId = sourceIdOf(row)
  const name = trimmedString(row.name)
  const bound = row.bound === true
  const speakerId = isWholeNumber(row.speaker_id) ? row.speaker_id : null
  const needsSpeaker = bound || sourceType === 'audio_speaker'
  if (status === 'legacy' || status === 'deleted' || !sourceType || !sourceId || !name) return null
  if (needsSpeaker && (!bound || speakerId === null)) return null
  const legacyMemberId = sourceType === 'team_member' ? positiveIdText(row.source_id) : ''
  return {
    key: `${sourceType}:${sourceId}:${speakerId ?? 'unbound'}`,
    name,
    avatar: trimmedString(row.avatar),
    sourceType,
    sourceId,
    ...(legacyMemberId && { legacyMemberId }),
    speakerId,
    bound,
    removable: sourceType === 'profile',
    group: groups[sourceType],
  }
}

function sourceIdOf({ source_public_id, public_id, source_id }: Record<string, unknown>): string {
  const id = source_public_id ?? public_id ?? source_id
  if (typeof id === 'number') return isWholeNumber(id) ? String(id) : ''
  return trimmedString(id)
}

/** The digits of a whole number above 0, else "". */
export function positiveIdText(value: unknown): string {
  const text = typeof value === 'number' ? String(value) : trimmedString(value)
  return /^\d+$/.test(text) && Number(text) > 0 ? text : ''
}
