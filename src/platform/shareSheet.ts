import { isSafari } from './device'
import { asFailure } from './failure'
import { readFile } from './files/files'
import { isTapFresh } from './freshTap'
import { logFor } from './log'
import { saveFile } from './saveFile'
import { showToast } from './surfaces/toast'
import { systemText } from './systemTexts'
import type { Text } from '@/texts'

const { warn } = logFor('platform/shareSheet')

/** Browsers share only files whose type they know, by the name that Chrome gives it. */
const types: Partial<Record<string, string>> = {
  m4a: 'audio/x-m4a',
  mp3: 'audio/mpeg',
  wav: 'audio/wav',
  jpg: 'image/jpeg',
  png: 'image/png',
  pdf: 'application/pdf',
  txt: 'text/plain',
}

export type ShareEnd = 'shared' | 'closed' | 'failed'

/** Hands a local file to another app. Where the browser has no share sheet for it, it saves the file. */
export async function shareFile(path: string): Promise<ShareEnd> {
  try {
    const file = await readFile(path)
    const type = types[file.name.replace(/^.*\./s, '').toLowerCase()] ?? ''
    const files = [new File([file], file.name, { type })]
    const canShare = navigator.canShare?.({ files }) ?? false
    // Chrome refuses other types anyway: nobody need tap again for that.
    if (canShare && (type || isSafari()) && !(await isTapFresh())) return 'closed'
    if (!canShare || !(await isTaken(files))) {
      saveFile(file, file.name)
      showToast({ title: systemText(saved) })
    }
    return 'shared'
  } catch (reason) {
    if (reason instanceof DOMException && reason.name === 'AbortError') return 'closed'
    warn('the file was not shared:', asFailure(reason).errMsg)
    return 'failed'
  }
}

/** Chrome promises to share every file, and then refuses most kinds and all large ones. */
async function isTaken(files: File[]): Promise<boolean> {
  try {
    await navigator.share({ files })
    return true
  } catch (reason) {
    if (reason instanceof DOMException && reason.name === 'NotAllowedError') return false
    throw reason
  }
}

const saved: Text = [
  '已保存到下载文件夹',
  '已儲存到下載項目',
  'Saved to your downloads',
  'ダウンロードに保存しました',
]
