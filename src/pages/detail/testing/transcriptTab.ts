/*
 * Makes sample transcripts and a full set of properties for the transcript tab, with no server or
 * player behind them. One function times a single sentence from its number, another repeats it to
 * any length, and the last lays the caller's partial state over an idle one, so a test names just
 * the fields it cares about.
 */
import type { TranscriptSentence } from '@/common/types/transcripts'
import { resolveWorkspaceTheme } from '@/common/workspaceTheme'
import type {
  TranscriptPlayback,
  TranscriptState,
} from '../components/transliteration/transcriptView'

/** Three seconds of speech. */
export function spoken(id: number, text: string): TranscriptSentence {
  const begintime = id * 3000
  // Each word gets 250 ms whatever its length. Eleven words end 2750 ms into the sentence; a
  // twelfth would run past the sentence's own end at 2900.
  const words = text.split(' ').map((word, index) => {
    const begin = begintime + index * 250
    return { text: word, punctuation: '', begintime: begin, endtime: begin + 250 }
  })
  // Leaves 100 ms of silence: sentence 2 runs from 6000 to 8900, and sentence 3 begins at 9000.
  const endtime = begintime + 2900
  const translated = { translations: {}, translation_text: '' }
  return {
    sentenceid: id,
    channelid: 0,
    speakerid: 0,
    begintime,
    endtime,
    text,
    words,
    ...translated,
  }
}

/** Of ten words a sentence. */
export function longTranscript(count: number): TranscriptSentence[] {
  return Array.from({ length: count }, (_, id) =>
    spoken(id, `${id} is when we all meet again next week, maybe`),
  )
}

/**
 * Fields that a caller leaves out share these arrays and this set between calls, so they must not
 * be changed in place.
 */
const idle: TranscriptState = {
  sentences: [],
  doubtful: new Set(),
  attachments: [],
  loading: false,
  loaded: true,
  error: '',
  saving: false,
  speakerNames: {},
  speakerAvatars: {},
  speakerTaskStatus: '',
  language: '',
  translationOptions: [],
  loadingLanguages: false,
  hasLanguages: true,
  resourceErrors: {},
  translatedCodes: [],
  processingCodes: [],
  pollingTranslation: false,
  submittingTranslation: false,
}

const stopped: TranscriptPlayback = {
  currentTime: 0,
  isPlaying: false,
  isChanging: false,
  seekRequest: null,
}

/** The properties of the transcript's tab, as the page of the user's own record gives them. */
export function transcriptTab(state: Partial<TranscriptState>) {
  return {
    current: 1,
    theme: resolveWorkspaceTheme('personal'),
    state: { ...idle, ...state },
    citationAnchor: null,
    playback: stopped,
    recordId: 'r1',
    authorizeCopy: () => Promise.resolve(true),
    transcriptStatus: 'success',
    speakerEnabled: true,
    canEdit: true,
    canRetry: true,
  }
}
