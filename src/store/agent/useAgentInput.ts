/*
 * Joins speech, files and recordings into one input for a chat, of which one runs at a time.
 * startVoice and pick both pass canStart before they hand over to voiceInput or files. These share
 * a context made of the user and the conversation; when it changes, what is under way is
 * cancelled, as it is on unmounting.
 */
import { computed, onBeforeUnmount, watch } from 'vue'
import type { AgentTexts } from '@/common/agent/agentTexts'
import type { ImageSource } from '@/common/pictures/pickImage'
import { authorizeTeamAction } from '@/common/team/teamAccess'
import { hideKeyboard } from '@/platform/keyboard'
import { isConnected } from '@/platform/plugins/ts-networkInfo'
import { readAgentOwner } from './agentOwner'
import type { AgentSession } from './agentSession'
import { createAttachmentInput } from './attachmentInput'
import { createVoiceInput } from './voiceInput'

export type { PendingUpload } from './attachmentInput'
export type { VoiceStage, VoiceState } from './voiceRecorder'

export type InputPick = 'audio' | 'file' | ImageSource

interface AgentInputOptions {
  session: () => AgentSession
  /** The chat is in front. */
  active: () => boolean
  copy: () => AgentTexts
  /** The user has to sign in first. */
  login: () => void
  notify: (text: string) => void
  /** The user has forbidden it. */
  denied: (kind: 'microphone' | 'camera') => void
  /** Opens the list of recordings. */
  chooseAudio: () => void
  /** Sends what was spoken. */
  submit: (text: string) => void
}

export type AgentInput = ReturnType<typeof useAgentInput>

/** What a chat takes besides typed text: speech, files and recordings. */
export function useAgentInput(options: AgentInputOptions) {
  const { session, active, copy, notify } = options
  const context = () => `${readAgentOwner().key}:${session().state.conversationId}`
  const voiceInput = createVoiceInput({
    ...options,
    context,
    microphoneDenied: () => options.denied('microphone'),
  })
  const files = createAttachmentInput({
    ...options,
    context,
    cameraDenied: () => options.denied('camera'),
  })
  const { voice } = voiceInput
  const busy = computed(() => files.isBusy.value || voice.stage !== 'idle')

  // The silent refusals come first, so a tap during other work or before the session is ready
  // doesn't ask for a login. An unclear question blocks silently too, but only after the login
  // check.
  function canStart(): boolean {
    const { ready, uncertain } = session().state
    if (!active() || session().busy() || busy.value || !ready) return false
    const { loggedIn } = readAgentOwner()
    if (!loggedIn) options.login()
    return loggedIn && !uncertain
  }

  async function startVoice() {
    if (!canStart()) return
    if (!isConnected()) return notify(copy().offline)
    hideKeyboard()
    await voiceInput.startVoice()
  }

  async function pick(kind: InputPick) {
    if (!canStart()) return
    if (kind !== 'audio') return files.pickFiles(kind)
    // The permission may take a while. The list opens only if user and conversation are still the
    // same and nothing else has begun.
    const begun = context()
    const isAllowed = await authorizeTeamAction('selectAudio')
    if (isAllowed && begun === context() && canStart()) options.chooseAudio()
  }

  function cancel() {
    voiceInput.cancelVoice()
    files.cancelFiles()
  }

  // Runs within the change itself, so that nothing of the old conversation can land in the new one
  // before a later flush.
  watch(context, cancel, { flush: 'sync' })
  watch(active, (isActive) => {
    if (isActive) return voiceInput.tellHeld()
    // Preparing, uploading, transcribing and a failure that can be retried outlast leaving the
    // chat, and so does an open file choice. A running recording is cancelled.
    const isBeyondRecording = voice.stage !== 'idle' && voice.stage !== 'recording'
    if (!files.isChoosing() && !isBeyondRecording) cancel()
  })
  onBeforeUnmount(cancel)

  return {
    voice,
    levels: voiceInput.levels,
    pendingFiles: files.pendingFiles,
    uploading: computed(() => files.pendingFiles.value.length > 0),
    busy,
    pick,
    startVoice,
    stopVoice: voiceInput.stopVoice,
    retryVoice: voiceInput.retryVoice,
    cancel,
  }
}
