import { recorderManager, recordingStatus } from './recordingState'

/** Opens the connection to the speech recognition. */
export function startLiveTranscription() {}

/** Closes the connection, because another one follows. */
export function disconnectForReconnect(_reason: string) {}

export function disconnectTranscription(_reason: string) {}

export function sendTranscriptionMessage(_text: string) {}

/** For a recording that begins. */
export function resetTranscriptionRuntime() {}

export function resumeAudioStream() {
  if (recordingStatus.value === 'recording') recorderManager.value?.resumeNativeSocketAudioStream()
}

/** Only the sound of a running recording goes to the speech recognition. */
export function applyAudioStreamGate() {
  if (recordingStatus.value === 'recording') resumeAudioStream()
  else recorderManager.value?.pauseNativeSocketAudioStream(true)
}
