import { computed, onUnmounted, ref, watch } from 'vue'
import { isConnected, onNetworkChange } from '@/platform/network'
import { recordingStatus, recordTime, wsManager } from '@/store/recording/recordingState'

/** In seconds of the recording: most lost connections are back by then. */
const patience = 5

/** Why no new words come, or "": nobody who sees none should fear for the sound. */
export function useMissingWords() {
  const isOffline = ref(!isConnected())
  onUnmounted(onNetworkChange((network) => (isOffline.value = !network.isConnected)))

  // The phone may have a network in which nobody answers.
  const lastConnected = ref(recordTime.value)
  watch(recordTime, (seconds) => {
    const isAnotherRecording = seconds < lastConnected.value
    if (isAnotherRecording || wsManager.value?.isConnected()) lastConnected.value = seconds
  })

  return computed(() => {
    if (recordingStatus.value !== 'recording') return ''
    if (isOffline.value) return 'offline'
    return recordTime.value - lastConnected.value >= patience ? 'unheard' : ''
  })
}
