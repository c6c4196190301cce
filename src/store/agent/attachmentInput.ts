/*
 * Lets the user pick files, uploads them one after another and hands each finished one to the
 * session as a resource of the next question. `pickFiles` runs the whole course: permission,
 * chooser, then `attach`, with `stage` and `pendingFiles` showing how far it is. Every run carries
 * an `isCurrent` check that is asked after each wait, so that a run given up midway changes
 * nothing on the screen. `cancelFiles` ends the run and clears what is shown.
 */
import { computed, ref } from 'vue'
import type { AgentTexts } from '@/common/agent/agentTexts'
import type { ImageSource } from '@/common/pictures/pickImage'
import { latestRun } from '@/common/latestRun'
import { authorizeTeamAction } from '@/common/team/teamAccess'
import { hideKeyboard } from '@/platform/keyboard'
import { isConnected } from '@/platform/plugins/ts-networkInfo'
import { readAgentOwner } from './agentOwner'
import type { AgentSession } from './agentSession'
import { createAgentUploader } from './agentUploader'
import { attachmentMimeType, pickAgentFiles, type PickedFile } from './pickAgentFiles'

/** A file on its way to the assistant. */
export interface PendingUpload {
  id: string
  title: string
  kind: 'image' | 'document'
  /** On the phone, of a picture. */
  previewUrl?: string
  /** In percent. */
  progress: number
}

interface AttachmentInputOptions {
  /**
   * A function, since the session is looked up at each use and not kept from the start.
   */
  session: () => AgentSession
  copy: () => AgentTexts
  /** Names the user and the conversation: files are for them. */
  context: () => string
  notify: (text: string) => void
  cameraDenied: () => void
}

const mostFiles = 3

/** Files and pictures for the next question. */
export function createAttachmentInput(options: AttachmentInputOptions) {
  const { session, copy, context, notify } = options
  /** The first one is being uploaded. */
  const pendingFiles = ref<readonly PendingUpload[]>([])
  const stage = ref<'idle' | 'authorizing' | 'selecting'>('idle')
  const uploader = createAgentUploader()
  const runs = latestRun(context)
  // Goes into the row ids, so that rows of different picks never share one: the first file of the
  // second pick is "pending-2-0".
  let picks = 0

  const isBusy = computed(() => stage.value !== 'idle' || pendingFiles.value.length > 0)
  const tellFailure = () => notify(isConnected() ? copy().failed : copy().offline)

  // Only documents and pictures take up places; other resources, such as recordings, don't count.
  // With one document and one picture attached, 3 - 2 = 1 place is left.
  function freePlaces(): number {
    const files = session().state.resources.filter(
      ({ kind }) => kind === 'document' || kind === 'image',
    )
    return mostFiles - files.length
  }

  function tellLimit() {
    session().track('referenceLimited', { reason: 'count' })
    notify(copy().uploadLimit)
  }

  async function pickFiles(kind: 'file' | ImageSource) {
    if (!isConnected()) return notify(copy().offline)
    if (freePlaces() <= 0) return tellLimit()
    const isCurrent = runs.start()
    hideKeyboard()
    try {
      const files = await chooseFiles(kind, isCurrent)
      if (isCurrent() && files.length) await attach(files, isCurrent)
    } catch {
      if (isCurrent()) tellFailure()
    }
    // Only the current run may clear up. A run that was replaced would otherwise wipe the stage
    // and rows of its successor.
    if (isCurrent()) forget()
  }

  async function chooseFiles(
    kind: 'file' | ImageSource,
    isCurrent: () => boolean,
  ): Promise<PickedFile[]> {
    stage.value = 'authorizing'
    const isAllowed = await authorizeTeamAction('uploadAttachment')
    if (!isAllowed || !isCurrent()) return []
    stage.value = 'selecting'
    const files = await pickAgentFiles({
      kind,
      count: mostFiles,
      failureText: copy().failed,
      cameraDenied: () => isCurrent() && options.cameraDenied(),
      unsupported: () => isCurrent() && notify(copy().uploadUnsupported),
    })
    if (!isCurrent()) return []
    // The places are counted again because the resources may have changed while the chooser was
    // open, and it allows three files whatever is free. With one place left and three files
    // chosen, the user is told of the limit and the first file is kept.
    if (files.length > freePlaces()) tellLimit()
    return files.slice(0, freePlaces())
  }

  async function attach(files: readonly PickedFile[], isCurrent: () => boolean) {
    // Read once, so that the whole batch is uploaded for the same owner; the key is compared again
    // at the end.
    const owner = readAgentOwner()
    const pick = ++picks
    const rows = files.map((file, at) => pendingRow(file, `pending-${pick}-${at}`))
    // The rows come before the stage goes back to idle, so `isBusy` stays true throughout.
    pendingFiles.value = rows
    stage.value = 'idle'
    const batch = {
      conversation_id: session().state.conversationId || undefined,
      upload_method: 'picker',
      file_count: files.length,
      file_types: [...new Set(rows.map(({ kind }) => kind))].join(','),
    }
    session().track('uploadStarted', batch)

    let succeeded = 0
    let failed = 0
    for (const file of files) {
      const uploaded = await uploader.upload(file, owner, isCurrent, (percent) => {
        if (isCurrent()) noteProgress(percent)
      })
      // Asked before attaching, so that a late file can't land in a conversation it wasn't picked
      // for. After a refusal the remaining files aren't tried.
      if (!isCurrent() || uploaded === 'refused') break
      if (typeof uploaded === 'object') {
        succeeded++
        session().attachResource(uploaded)
      } else {
        failed++
        if (uploaded === 'unsupported') notify(copy().uploadUnsupported)
        else tellFailure()
      }
      // Done for failures too: the first row must belong to the file being uploaded, since
      // `noteProgress` writes to that row.
      pendingFiles.value = pendingFiles.value.slice(1)
    }
    if (owner.key !== readAgentOwner().key) return
    const isWhole = succeeded + failed === files.length
    // Of three files, two attached and one failed give "partial". One attached and then a refusal
    // give 1 + 0, which is not 3, so "interrupted".
    const result = !isWhole ? 'interrupted' : !failed ? 'success' : succeeded ? 'partial' : 'failed'
    const counts = { success_count: succeeded, failed_count: failed }
    session().track('uploadResult', { ...batch, ...counts, result })
  }

  function noteProgress(percent: number) {
    const [first, ...others] = pendingFiles.value
    const progress = Math.round(Math.min(100, Math.max(0, percent)))
    // Rounded values that haven't changed are dropped: 41.6 and 42.3 both give 42, and the list is
    // replaced once.
    if (first && first.progress !== progress)
      pendingFiles.value = [{ ...first, progress }, ...others]
  }

  function forget() {
    stage.value = 'idle'
    pendingFiles.value = []
  }

  return {
    pendingFiles,
    isBusy,
    /** The phone's own chooser lies over the app. */
    isChoosing: () => stage.value === 'selecting',
    pickFiles,
    cancelFiles() {
      // The run ends first, so that an upload broken off by the next line isn't reported as a
      // failure. `pickFiles` then skips its own clearing, which is why it happens here.
      runs.cancel()
      uploader.cancel()
      forget()
    },
  }
}

function pendingRow({ path, name }: PickedFile, id: string): PendingUpload {
  // A name without a known type is shown as a document until the uploader turns it down.
  const isImage = attachmentMimeType(name).startsWith('image/')
  return {
    id,
    title: name,
    kind: isImage ? 'image' : 'document',
    ...(isImage && { previewUrl: path }),
    progress: 0,
  }
}
