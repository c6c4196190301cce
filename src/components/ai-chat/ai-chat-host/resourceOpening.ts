import { AgentError } from '@/common/agent/agentFailure'
import { agentErrorText } from '@/common/agent/agentTexts'
import { parseWebSourceUrl } from '@/common/agent/citationAnchors'
import { showAppToast } from '@/common/toast'
import { hideKeyboard } from '@/platform/keyboard'
import { openAppURL } from '@/platform/opener'
import { pageUrl } from '@/platform/pages/address'
import { openPage } from '@/platform/pages/pages'
import { previewImages } from '@/platform/surfaces/imagePreview'
import type { MessageResource } from '@/store/agent/agentSession'
import type { ChatGate, ChatView } from '../chat'

/** Recordings, pictures and files of the conversation, opened one at a time. */
export function createResourceOpening(view: ChatView, { isUp, requireLogin, watchChat }: ChatGate) {
  let isStillOpening = () => false

  async function openResource(file: MessageResource) {
    const { kind } = file.resource
    // Its page is the one that is open.
    if (kind === 'audio' && view.currentAudioId) return
    if (isStillOpening() || !requireLogin()) return
    hideKeyboard()
    const isHere = watchChat()
    isStillOpening = isHere
    try {
      if (kind === 'audio') await openRecording(file, isHere)
      else if (kind === 'image') await showPictures(file, isHere)
      else showAppToast({ title: view.copy.filePreviewUnsupported })
    } catch (failure) {
      if (isHere()) showAppToast({ title: failureText(failure) })
    }
    if (isStillOpening === isHere) isStillOpening = () => false
  }

  function openLink(address: string) {
    const source = parseWebSourceUrl(address)
    if (!isUp() || !source) return
    const isHere = watchChat()
    hideKeyboard()
    openAppURL(source.url, (isOpened) => {
      if (!isOpened && isHere()) showAppToast({ title: view.copy.openBrowserFailed })
    })
  }

  async function openRecording({ messageId, resource }: MessageResource, isHere: () => boolean) {
    const { id } = await view.session.previewResource(resource, messageId)
    if (!isHere()) return
    const question = view.session.state.messages.find((message) => message.id === messageId)
    view.session.track('recordingOpen', { task_id: question?.taskId, entry: 'message' })
    void openPage(pageUrl('/pages/detail/index', { record_id: id }))
  }

  async function showPictures({ messageId, resource }: MessageResource, isHere: () => boolean) {
    const pictures = await view.session.previewImages(messageId, resource.id)
    if (isHere() && pictures.urls.length) void previewImages(pictures)
  }

  function failureText(failure: unknown): string {
    const { copy } = view
    return (failure instanceof AgentError && agentErrorText(failure.detail, copy)) || copy.failed
  }

  return { openResource, openLink }
}
