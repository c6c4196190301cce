/*
 * Takes one picked file through two steps: its bytes go to storage, then a request to the service
 * registers the stored key and yields the artifact id that a question can refer to. What can go
 * wrong is mostly told by the returned word, which the caller turns into a message. The caller's
 * `isCurrent` is asked between the two steps, and `cancel` acts on the storage uploads alone.
 */
import { authorisedAgentRequest } from '@/common/agent/agentApi'
import type { AgentResource } from '@/common/agent/agentRecords'
import { randomText } from '@/common/ids'
import { coerceObject, trimmedString } from '@/common/json'
import { sendInSpace } from '@/common/team/spaceWork'
import { UploadTosManager } from '@/common/transfer/uploadTosManager'
import { deleteFile } from '@/platform/files/files'
import type { AgentOwner } from './agentOwner'
import { attachmentMimeType, type PickedFile } from './pickAgentFiles'

/** In bytes. */
const largestFile = 30 * 2 ** 20

/** "unsupported": the service would not take such a file. "refused": the user knows why. */
export type Uploaded = AgentResource | 'unsupported' | 'refused' | 'failed'

/** Brings files to the assistant, one at a time. */
export function createAgentUploader() {
  const uploads = new UploadTosManager()

  async function upload(
    { path, name, size }: PickedFile,
    owner: AgentOwner,
    isCurrent: () => boolean,
    onProgress: (percent: number) => void,
  ): Promise<Uploaded> {
    const mimeType = attachmentMimeType(name)
    // Checked before anything is sent. A file of exactly 30 * 2 ** 20 = 31457280 bytes still
    // passes; one byte more, an empty file or a name without a known type does not.
    if (!mimeType || size <= 0 || size > largestFile) return 'unsupported'
    const id = `chat-${Date.now()}-${randomText().slice(0, 6)}`
    const stored = await uploads.uploadOneFile(
      { filePath: path, name, id, type: 'agent-input' },
      { authServer: owner.server, maxRetries: 1, onProgress: (percent) => onProgress(percent) },
    )
    // A pick that was given up while the bytes were travelling ends here, so its file is never
    // registered as an attachment.
    if (stored.status !== 'SUCCESS' || !isCurrent()) return 'failed'
    onProgress(100)
    const answer = await sendInSpace('uploadAttachment', () =>
      authorisedAgentRequest(owner, {
        url: 'api/agent/uploads',
        method: 'POST',
        data: { tos_key: stored.key, filename: name, mime_type: mimeType, file_size: size },
      }),
    )
    // No answer at all means that the request was not let through. It is kept apart from "failed"
    // so that the caller shows no second message.
    if (!answer) return 'refused'
    const { artifact_id, resource_type: kind } = coerceObject(answer.data)
    const artifactId = trimmedString(artifact_id)
    const isKnown = kind === 'document' || kind === 'image'
    if (answer.code !== 200 || !artifactId || !isKnown) return 'failed'
    // The chat goes on showing the picture that is on the phone.
    if (kind === 'document') deleteFile(path)
    return { id: artifactId, kind, title: name, previewUrl: kind === 'image' ? path : '' }
  }

  return { upload, cancel: () => uploads.cancelAllUploads() }
}
