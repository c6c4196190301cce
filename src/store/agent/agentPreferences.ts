import { reactive } from 'vue'
import { storedText } from '@/common/storedText'
import { readStorage, removeStorage, writeStorage } from '@/platform/storage'

// How the user likes to ask, in every chat of this phone.

const keys = {
  model: 'agent:lastModelCode',
  mode: 'agent:lastThinkingStrength',
  input: 'agent:lastInputMode',
  webSearch: 'agent:webSearchEnabled',
}

export type ThinkingStrength = 'fast' | 'deep'

export const agentInputPreferences = reactive({
  thinkingStrength: 'fast' as ThinkingStrength,
  /** "" leaves the choice to the service. */
  modelCode: '',
  /** The composer opens for speaking. */
  voiceMode: false,
  persistMode: (mode: ThinkingStrength) => storePreference(keys.mode, mode),
  persistModel: (code: string) => storePreference(keys.model, code),
  persistVoiceMode: (isVoice: boolean) => storePreference(keys.input, isVoice ? 'voice' : 'text'),
})

export const agentWebSearchPreference = reactive({
  enabled: true,
  persist: (isEnabled: boolean) => storePreference(keys.webSearch, String(isEnabled)),
})

/** An empty text is no choice. */
function storePreference(key: string, value: string) {
  if (value) writeStorage(key, value)
  else removeStorage(key)
}

let isLoaded = false

/** To be called before the preferences are read. Only the first call does something. */
export function loadAgentInputPreferences() {
  if (isLoaded) return
  isLoaded = true
  const mode = readStorage(keys.mode)
  if (mode === 'fast' || mode === 'deep') agentInputPreferences.thinkingStrength = mode
  else if (mode) removeStorage(keys.mode)
  agentInputPreferences.modelCode = storedText(keys.model)
  agentInputPreferences.voiceMode = readStorage(keys.input) === 'voice'
  agentWebSearchPreference.enabled = readStorage(keys.webSearch) !== 'false'
}
