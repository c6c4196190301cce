/*
 * Opens what the user taps in a conversation: recordings on their page, pictures in the image
 * preview, other files in a viewer or the file preview, and web links outside the chat. It also
 * reads the charts that are shown within a message. openResource picks a helper by kind and turns
 * failures into a toast. Each action takes an isHere from watchChat when it begins and asks it
 * again after waiting, so that late results don't disturb a user who has moved on.
 */
import { AgentError } from '@/common/agent/agentFailure'
import { iconPath } from '@/common/agent/agentFileTypes'
import type { AgentResource } from '@/common/agent/agentRecords'
import { agentErrorText } from '@/common/agent/agentTexts'
import { parseWebSourceUrl } from '@/common/agent/citationAnchors'
import { previewByteLimit, readChartHtml } from '@/common/agent/readChartHtml'
import { showAppToast } from '@/common/toast'
import { canViewDocument, viewDocument } from '@/platform/documentViewer'
import { hideKeyboard } from '@/platform/keyboard'
import { openAppURL } from '@/platform/opener'
import { pageUrl } from '@/platform/pages/address'
import { openPage } from '@/platform/pages/pages'
import { previewImages } from '@/platform/surfaces/imagePreview'
import type { MessageResource } from '@/store/agent/agentSession'
import { formatOfFile, openFilePreview } from '@/store/agent/filePreviewHandoff'
import type { ChatGate, ChatView } from '../chat'

/** From where a file is opened. */
type FileEntry = 'message' | 'file_panel'

/** Recordings, pictures and files of the conversation, opened one at a time. */
export function createResourceOpening(view: ChatView, gate: ChatGate) {
  const { isUp, requireLogin, watchChat } = gate
  // Holds the isHere of the opening under way instead of a plain flag. The lock thus ends as soon
  // as that isHere turns false, even if the request is still waiting.
  let isStillOpening = () => false

  async function openResource(file: MessageResource, entry: FileEntry = 'message') {
    const { kind } = file.resource
    // Its page is the one that is open.
    if (kind === 'audio' && view.currentAudioId) return
    if (isStillOpening() || !requireLogin()) return
    hideKeyboard()
    const isHere = watchChat()
    isStillOpening = isHere
    // Recordings are tracked later, in openRecording, once their record has been found.
    if (kind === 'artifact') trackFile(file.resource, entry)
    try {
      if (kind === 'audio') await openRecording(file, isHere, entry)
      else if (kind === 'image') await showPictures(file, isHere)
      else await openDocument(file, isHere)
    } catch (failure) {
      if (isHere()) showAppToast({ title: failureText(failure) })
    }
    // Only the opening that holds the lock may release it. If the user left and opened another
    // file meanwhile, the lock belongs to that one.
    if (isStillOpening === isHere) isStillOpening = () => false
  }

  // Addresses that can't be parsed as a web source are ignored without a message.
  function openLink(address: string) {
    const source = parseWebSourceUrl(address)
    if (!isUp() || !source) return
    const isHere = watchChat()
    hideKeyboard()
    openAppURL(source.url, (isOpened) => {
      if (!isOpened && isHere()) showAppToast({ title: view.copy.openBrowserFailed })
    })
  }

  function trackFile({ id, artifactType }: AgentResource, entry: FileEntry) {
    view.session.track('artifactPreview', { artifact_id: id, artifact_type: artifactType, entry })
  }

  async function openRecording(
    { messageId, resource }: MessageResource,
    isHere: () => boolean,
    entry: FileEntry,
  ) {
    const { id } = await view.session.previewResource(resource, messageId)
    if (!isHere()) return
    // The message may be gone from the list. The event is then sent without a task id.
    const question = view.session.state.messages.find((message) => message.id === messageId)
    view.session.track('recordingOpen', { task_id: question?.taskId, entry })
    void openPage(pageUrl('/pages/detail/index', { record_id: id }))
  }

  async function showPictures({ messageId, resource }: MessageResource, isHere: () => boolean) {
    const pictures = await view.session.previewImages(messageId, resource.id)
    // Without any address nothing opens, and no message is shown.
    if (isHere() && pictures.urls.length) void previewImages(pictures)
  }

  async function openDocument(file: MessageResource, isHere: () => boolean) {
    const { messageId, resource } = file
    const { session } = view
    const found = await session.previewResource(resource, messageId)
    if (!isHere()) return
    const { kind, title, fileType = '', fileSize, localFilePath, previewUrl } = found
    // A file that was listed as something else can turn out to be a picture. The local copy goes
    // before the address.
    const picture = kind === 'image' && (localFilePath || previewUrl)
    if (picture) return void previewImages({ urls: [picture] })
    // The viewer needs a local file of a type that it can show. If one of these is missing, or it
    // reports that it couldn't open the file, the file preview below takes over.
    const isViewed =
      localFilePath && canViewDocument(fileType) && (await viewDocument(localFilePath))
    if (isViewed || !isHere()) return
    // Taken just before the preview opens, so that isCurrent can tell later whether the chat is
    // still at the same point and in the same session.
    const moment = gate.moment()
    await openFilePreview({
      title: title || view.copy.untitled,
      format: formatOfFile(fileType),
      fileType,
      icon: found.fileIcon || iconPath('text'),
      size: fileSize,
      isCurrent: () => gate.isMounted() && session === view.session && moment === gate.moment(),
      getLocalFile: () => session.downloadResource({ messageId, resource: found }),
      onNavigationFailure: () => isHere() && showAppToast({ title: view.copy.failed }),
    })
  }

  // Takes no part in the lock and shows no toast: failures go to the caller. The result is
  // undefined without a login, without a file, or once the user has moved on.
  async function loadInlineChart(file: MessageResource): Promise<string | undefined> {
    if (!isUp() || !view.loggedIn) return undefined
    const isHere = watchChat()
    const path = await view.session.prepareInlineChart(file, previewByteLimit)
    const html = path && isHere() ? await readChartHtml(path) : undefined
    return isHere() ? html : undefined
  }

  function failureText(failure: unknown): string {
    const { copy } = view
    // An empty text for a known error also leads to the general one.
    return (failure instanceof AgentError && agentErrorText(failure.detail, copy)) || copy.failed
  }

  return { openResource, openLink, loadInlineChart }
}
