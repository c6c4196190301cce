import { partialSentence } from './recordingState'

/** For a recording that begins or has ended. */
export function resetLiveTranscript() {
  partialSentence.value = null
}

/** Translations whose sentence has not come yet belong to their connection and language. */
export function clearEarlyTranslations() {}
