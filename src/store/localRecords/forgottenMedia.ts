import { mediaFolder } from '@/common/transfer/networkDownload'
import { deleteFile, filesIn } from '@/platform/files/files'
import { storedListTexts } from './localList'

/** Deletes what downloads left behind when the app ended. Recordings are never looked at. */
export function dropForgottenMedia() {
  const texts = storedListTexts()
  if (!texts) return
  const isForgotten = (path: string) => !texts.includes(path.slice(mediaFolder.length))
  for (const path of filesIn(mediaFolder).filter(isForgotten)) deleteFile(path)
}
