import { cacheDir, deleteFolder, filesIn } from './files/files'
import { readStorage, storageKeys } from './storage'

const root = `${cacheDir}/temporary`
let isTidy = false

/** A new path for something chosen or made. It has a folder of its own, so names never collide. */
export function temporaryPath(name: string): string {
  if (!isTidy) dropForgottenFiles()
  isTidy = true
  return `${root}/${crypto.randomUUID()}/${safeName(name)}`
}

/** The same for something made from another file: it keeps the name with another extension. */
export function temporaryPathLike(source: string, extension: string): string {
  const name = source.slice(source.lastIndexOf('/') + 1)
  return temporaryPath(`${name.replace(/\.[^.]*$/, '')}.${extension}`)
}

/** Files of earlier starts live on only while something in the storage mentions their folder. */
function dropForgottenFiles() {
  const remembered = JSON.stringify(storageKeys().map(readStorage))
  const folders = new Set(filesIn(root).map((path) => path.split('/').slice(0, -1).join('/')))
  for (const folder of folders) {
    const id = folder.slice(root.length + 1)
    if (!remembered.includes(id)) deleteFolder(folder)
  }
}

/** Names come from outside: they must not lead to another folder. */
function safeName(name: string): string {
  const safe = name.replaceAll(/[/\\\p{Cc}]/gu, '_')
  return /^\.*$/.test(safe) ? `file${safe}` : safe
}
