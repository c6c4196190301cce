import { showCancellable } from '@/platform/surfaces/loading'
import {
  cancelUpload,
  uploadFiles,
  type UploadFileInfo,
  type UploadResult,
} from './uploadTosManager'

/** Uploads some small files while the user can go on with the page. Null when they have cancelled it. */
export function uploadWithSign(
  files: readonly UploadFileInfo[],
  title: string,
): Promise<UploadResult[] | null> {
  return new Promise((resolve) => {
    const end = (results: UploadResult[] | null) => {
      hideSign()
      resolve(results)
    }
    const hideSign = showCancellable(title, () => {
      for (const { id } of files) cancelUpload(id)
      end(null)
    })
    // Only what has begun can be cancelled.
    void uploadFiles(files, { maxConcurrent: files.length }).then(end)
  })
}
