/*
 * Uploads one voice file and turns the service's answer into text or a kind of failure.
 * transcribeVoice checks the file, the token and the owner before anything goes out, then has
 * withLiveToken run send and looks the answer's code up in failures. The caller's signal stops the
 * upload and also makes isWanted false.
 */
import { beginHttpLogEntry, finishHttpLogEntry } from '@/common/httpLog/httpDebugLog'
import { currentLocale } from '@/common/i18n'
import { jsonString } from '@/common/json'
import { envelopeOf, withLiveToken, type ApiResponse } from '@/common/request'
import { fileSize } from '@/platform/files/files'
import { upload } from '@/platform/http/upload'
import { logFor } from '@/platform/log'
import { effectiveAuthToken } from '../workspaceSession'
import { isAgentOwnerCurrent, type AgentOwner } from './agentOwner'

const { error } = logFor('store/agent/transcribeVoice', '[AI voice]')

export type VoiceFailure =
  | 'invalidAudio'
  | 'tooLarge'
  | 'unauthorized'
  | 'forbidden'
  | 'upstream'
  | 'unavailable'
  | 'timeout'
  | 'network'
  | 'failed'

export type Transcription = { text: string } | { failure: VoiceFailure }

interface VoiceUpload {
  path: string
  owner: AgentOwner
  /** The service has all of it. */
  uploaded: () => void
  signal: AbortSignal
}

/** In bytes. */
const largestFile = 7 * 2 ** 20
/** In ms. */
const patience = 150_000

/** Has the service write down what was said. Never rejects. */
export async function transcribeVoice(voice: VoiceUpload): Promise<Transcription> {
  const size = fileSize(voice.path)
  if (size <= 0) return { failure: 'invalidAudio' }
  // The limit is 7,340,032 bytes; a file of exactly that size still goes through.
  if (size > largestFile) return { failure: 'tooLarge' }
  const isWanted = () => !voice.signal.aborted && isAgentOwnerCurrent(voice.owner)
  const token = effectiveAuthToken()
  if (!token || !isWanted()) return { failure: 'unauthorized' }

  const answer = await withLiveToken(token, (live) => send(voice, live), isWanted)
  const text = jsonString(answer.data, 'text')
  // An empty text is a success too; only a missing one isn't. The caller decides what silence
  // means.
  if (answer.code === 200 && text !== null) return { text }
  // So -5 gives 'timeout', another negative code such as -1 gives 'network', and 500 gives
  // 'failed', as does a 200 without text.
  return { failure: failures[answer.code] ?? (answer.code < 0 ? 'network' : 'failed') }
}

async function send(voice: VoiceUpload, token: string): Promise<ApiResponse> {
  const url = `${voice.owner.server.replace(/\/+$/, '')}/api/voice-input/transcribe`
  const fields = { format: 'aac' }
  // The log gets a placeholder for the sound, and the token isn't handed to it.
  const logEntry = beginHttpLogEntry(url, 'POST', { file: '[audio file]', ...fields })
  const answer = await upload({
    path: voice.path,
    form: async () => ({ url, fields }),
    header: {
      Authorization: `Bearer ${token}`,
      Accept: 'application/json',
      locale: currentLocale(),
    },
    timeout: patience,
    signal: voice.signal,
    onProgress: ({ percent }) => {
      // All bytes are out by now, but the answer is still to come.
      if (percent >= 100) voice.uploaded()
    },
  })
  // A cancelled upload is logged as 'cancelled' and not reported as an error, since the caller
  // wanted it.
  const isCancelled = voice.signal.aborted
  finishHttpLogEntry(
    logEntry,
    answer.answered ? answer : { error: isCancelled ? 'cancelled' : answer },
  )
  if (!answer.answered && !isCancelled) error('transcribe upload failed', answer.errCode)
  return envelopeOf(answer)
}

/** By the answer's code. */
const failures: Partial<Record<number, VoiceFailure>> = {
  [-5]: 'timeout',
  400: 'invalidAudio',
  401: 'unauthorized',
  403: 'forbidden',
  413: 'tooLarge',
  502: 'upstream',
  503: 'unavailable',
  504: 'timeout',
}
