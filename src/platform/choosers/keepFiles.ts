import { deleteFile, writeFile } from '../files/files'
import { hideLoading, showLoading } from '../surfaces/loading'
import { systemText } from '../systemTexts'
import type { Text } from '@/texts'
import { temporaryPath } from '../temporaryFiles'

export interface ChosenFile {
  /** The phone's own copy. */
  path: string
  name: string
  size: number
  /** Such as "audio/mpeg"; "" when the browser doesn't know. */
  type: string
}

const noticeable = 500

/** Copies all files into the phone or none: the browser lets go of them when the page ends. */
export async function keepFiles(files: File[]): Promise<ChosenFile[]> {
  const kept: ChosenFile[] = []
  let isLoadingShown = false
  const slow = setTimeout(() => {
    isLoadingShown = true
    showLoading({ title: systemText(reading) })
  }, noticeable)
  try {
    for (const file of files) {
      const path = temporaryPath(file.name)
      await writeFile(path, file)
      kept.push({ path, name: file.name, size: file.size, type: file.type })
    }
    return kept
  } catch (reason) {
    for (const { path } of kept) deleteFile(path)
    throw reason
  } finally {
    clearTimeout(slow)
    if (isLoadingShown) hideLoading()
  }
}

const reading: Text = ['正在读取…', '正在讀取…', 'Loading…', '読み込み中…']
