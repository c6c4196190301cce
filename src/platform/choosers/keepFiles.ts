/*
 * Copies picked files one after another to temporary paths and tells where each copy lies. A batch
 * is either kept whole, with finished copies deleted when a later one fails, or kept as far as
 * possible, with the names of the rest handed back. Both ways show a loading notice only when the
 * copying drags on.
 */
import { asFailure, PhoneError } from '../failure'
import { deleteFile, writeFile } from '../files/files'
import { logFor } from '../log'
import { hideLoading, showLoading } from '../surfaces/loading'
import { systemText } from '../systemTexts'
import type { Text } from '@/texts'
import { temporaryPath } from '../temporaryFiles'

const { warn } = logFor('platform/keepFiles')

export interface ChosenFile {
  /** The phone's own copy. */
  path: string
  name: string
  size: number
  /** Such as "audio/mpeg"; "" when the browser doesn't know. */
  type: string
}

/**
 * In ms. Work that ends after 300 shows no notice at all.
 */
const noticeable = 500

/** Copies all files into the phone or none: the browser lets go of them when the page ends. */
export function keepFiles(files: File[]): Promise<ChosenFile[]> {
  return showingThatItTakesTime(async () => {
    const kept: ChosenFile[] = []
    try {
      for (const file of files) kept.push(await keepFile(file))
      return kept
    } catch (reason) {
      // Holds finished copies only: when the third file fails, the first two are deleted. The
      // caller still gets the reason.
      for (const { path } of kept) deleteFile(path)
      throw reason
    }
  })
}

/** Copies all that it can and that hold anything. */
export function keepReadableFiles(files: File[]) {
  return showingThatItTakesTime(async () => {
    const kept: ChosenFile[] = []
    const refused: string[] = []
    for (const file of files) {
      try {
        // Thrown inside the `try`, so that an empty file is logged and refused just like an
        // unreadable one.
        if (file.size === 0) throw new PhoneError('it is empty')
        kept.push(await keepFile(file))
      } catch (reason) {
        warn('a file was not kept:', asFailure(reason).errMsg)
        refused.push(file.name)
      }
    }
    return { files: kept, refused }
  })
}

async function keepFile(file: File): Promise<ChosenFile> {
  const path = temporaryPath(file.name)
  await writeFile(path, file)
  return { path, name: file.name, size: file.size, type: file.type }
}

async function showingThatItTakesTime<Result>(work: () => Promise<Result>): Promise<Result> {
  let isLoadingShown = false
  const slow = setTimeout(() => {
    isLoadingShown = true
    showLoading({ title: systemText(reading) })
  }, noticeable)
  try {
    return await work()
  } finally {
    clearTimeout(slow)
    // Quick work never showed the notice, so it doesn't hide one either.
    if (isLoadingShown) hideLoading()
  }
}

const reading: Text = ['正在读取…', '正在讀取…', 'Loading…', '読み込み中…']
