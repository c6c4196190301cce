import { shallowReadonly, shallowRef } from 'vue'
import { selectAgentTexts } from '@/common/agent/agentTexts'
import { currentLocale } from '@/common/i18n'
import { recordingToken } from '../recording/recordingSession'
import { recordingStatus, sessionId } from '../recording/recordingState'
import { readAgentOwner } from './agentOwner'
import type { AgentSession } from './agentSession'
import { createAgentSession } from './createAgentSession'

/** Binds a chat to the recording that runs. Another recording, user or space gets another chat. */
export function createRecordingAgentBinder() {
  const session = shallowRef<AgentSession | null>(null)
  /** What the chat belongs to; "" without one. */
  let binding = ''
  let isResumed = false

  /** Wanted once the user has looked at the chat; visible while its page is. */
  function sync(isWanted: boolean, isVisible: boolean) {
    const current = currentBinding()
    if (!current || (binding && binding !== current)) drop()
    if (!current || !isWanted) return
    if (!session.value) {
      if (!isVisible) return
      binding = current
      session.value = createAgentSession(
        { kind: 'recording', recordingSessionId: sessionId.value },
        { beforeAuthorize: () => assertBound(current) },
      )
    }
    if (isVisible === isResumed) return
    isResumed = isVisible
    if (isVisible) void session.value.resume()
    else session.value.pause()
  }

  function drop() {
    const dropped = session.value
    session.value = null
    binding = ''
    isResumed = false
    dropped?.reset()
    dropped?.pause()
  }

  return { session: shallowReadonly(session), sync, drop }
}

/** The chat of the recording that runs, for as long as its pages come and go. */
export const recordingChat = createRecordingAgentBinder()

/** "" while nothing can be asked about a recording. */
function currentBinding(): string {
  const { key, loggedIn, ready } = readAgentOwner()
  const isUnderWay = recordingStatus.value === 'recording' || recordingStatus.value === 'paused'
  const isOpen = sessionId.value && loggedIn && ready && isUnderWay && hasToken()
  return isOpen ? JSON.stringify([key, sessionId.value]) : ''
}

function hasToken(): boolean {
  try {
    return recordingToken() !== ''
  } catch {
    return false
  }
}

function assertBound(binding: string) {
  if (currentBinding() !== binding) throw new Error(selectAgentTexts(currentLocale()).forbidden)
}
