import { changePaths, pathsUnder } from './files/fileIndex'
import { cacheDir, nameOf } from './files/paths'
import { readStorage, storageKeys } from './storage'

const root = `${cacheDir}/temporary`
let isTidy = false

/** A new path for something chosen or made. It has a folder of its own, so names never collide. */
export function temporaryPath(name: string): string {
  dropForgottenFiles()
  return `${root}/${crypto.randomUUID()}/${safeName(name)}`
}

/** The same for something made from another file: it keeps the name with another extension. */
export function temporaryPathLike(source: string, extension: string): string {
  return temporaryPath(`${nameOf(source).replace(/\.[^.]*$/, '')}.${extension}`)
}

const uuid = /[\da-f]{8}(?:-[\da-f]{4}){3}-[\da-f]{12}/g

/**
 * Files of earlier starts live on only while something in the storage mentions their folder. Only the
 * first call of a start looks: later, some are new.
 */
export function dropForgottenFiles() {
  if (isTidy) return
  isTidy = true
  const remembered = new Set(JSON.stringify(storageKeys().map(readStorage)).match(uuid))
  const forgotten = pathsUnder(root).filter((path) => {
    const [folder = ''] = path.slice(root.length + 1).split('/')
    return folder && !remembered.has(folder)
  })
  void changePaths(forgotten.map((path) => [path, undefined]))
}

/** Names come from outside: they must not lead to another folder. */
function safeName(name: string): string {
  const safe = name.replaceAll(/[/\\\p{Cc}]/gu, '_')
  return /^\.*$/.test(safe) ? `file${safe}` : safe
}
