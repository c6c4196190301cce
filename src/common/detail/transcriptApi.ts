import { idInPath } from '../ids'
import { apiRequest } from '../request'

/** What may be asked of the transcript of an own record, beside reading it. */

const audioPath = (id: string) => `api/audio/${idInPath(id)}`

export interface SentenceEdit {
  sentence_id: number
  text: string
  /** By language code. */
  translations?: Record<string, string>
}

/** All sentences of one request were heard on the same channel. */
export const saveSentences = (id: string, channelId: number, sentences: SentenceEdit[]) =>
  apiRequest({
    url: `${audioPath(id)}/transcript/sentences`,
    method: 'PUT',
    data: { channel_id: channelId, sentences },
  })

export const fetchAttachments = (id: string, page: number, limit: number) =>
  apiRequest({
    url: 'api/attachments',
    method: 'GET',
    data: { audio_public_id: id, page, limit },
  })

export const deleteAttachment = (id: string) =>
  apiRequest({ url: `api/attachments/${idInPath(id)}`, method: 'DELETE' })

/** Where the name was chosen, unless somebody typed it. */
export interface SpeakerSource {
  source_type: string
  source_id: string
}

export const nameSpeaker = (id: string, speakerId: number, name: string, source?: SpeakerSource) =>
  apiRequest({
    url: 'api/audio/speaker-name-map',
    method: 'POST',
    data: { audio_public_id: id, speaker_id: speakerId, name, ...source },
  })

/** Who has said a sentence. */
export type SentenceSpeaker =
  | { type: 'new_profile'; name: string }
  | { type: 'audio_speaker'; speaker_id: number }
  | { type: 'profile'; profile_id: string }
  | { type: 'team_member'; team_member_id: number }
  | { type: 'personal_user' }

export const changeSentenceSpeaker = (
  id: string,
  { channelid, sentenceid }: { channelid: number; sentenceid: number },
  target: SentenceSpeaker,
) =>
  apiRequest({
    url: `${audioPath(id)}/transcript/sentence/speaker`,
    method: 'PUT',
    data: { channel_id: channelid, sentence_id: sentenceid, target },
  })

/** Has the service listen once more, to tell the speakers apart. */
export const identifySpeakers = (id: string) =>
  apiRequest({
    url: `api/retranscript/${idInPath(id)}`,
    method: 'POST',
    data: { create_speaker_summary: false },
  })

export const fetchSpeakerCandidates = (id: string) =>
  apiRequest({ url: `${audioPath(id)}/speaker-candidates`, method: 'GET' })

export const deleteSpeakerProfile = (id: string) =>
  apiRequest({ url: `api/speaker-profiles/${idInPath(id)}`, method: 'DELETE' })

/** Of the live transcript ("lite"), or of whole ones. */
export const fetchTranslationLanguages = (mode: 'lite' | 'flash' = 'lite') =>
  apiRequest({ url: `api/translate/languages?mode=${mode}`, method: 'GET' })

export const fetchTranslationTasks = (id: string) =>
  apiRequest({ url: `${audioPath(id)}/translations`, method: 'GET' })

export const orderTranslation = (id: string, language: string) =>
  apiRequest({ url: `api/translate/submit/${idInPath(id)}`, method: 'POST', data: { language } })
