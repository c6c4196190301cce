import { asFailure } from '@/platform/failure'
import { noSuchFile } from '@/platform/files/fileErrors'
import {
  appendFile,
  copyFile,
  deleteFile,
  fileExists,
  fileSize,
  makeFolder,
  readFile,
  renameFile,
  userDataDir,
  writeFile,
} from '@/platform/files/files'
import { logFor } from '@/platform/log'

export interface FileInfo {
  /** In bytes. */
  size: number
  digest?: string
  errMsg?: string
}

export type TextEncoding = 'utf-8' | 'base64'

const { log } = logFor('common/fileManager', '[FileManager]')

/** The one way in which features read and write local files. */
export const FileManager = {
  async getFileSize(path: string): Promise<FileInfo> {
    const size = fileSize(path)
    if (size < 0) throw missingFile(path, 'getFileInfo:fail file not exist')
    return isLocalFilePath(path) ? { size } : { size, digest: '', errMsg: 'getFileInfo:ok' }
  },

  fileExistsSync(path: string): boolean {
    return fileExists(path)
  },

  async fileExists(path: string): Promise<boolean> {
    return FileManager.fileExistsSync(path)
  },

  /** Creates or replaces the file, with the folders above it. Resolves with the path. */
  async writeText(path: string, data: string, encoding: TextEncoding): Promise<string> {
    const folder = parentOf(path)
    if (folder) {
      log('确保目录存在:', folder)
      await FileManager.createDirectory(folder).then(
        () => log('目录创建成功:', folder),
        (reason) => log('目录创建失败（可能已存在）:', asFailure(reason).errMsg),
      )
    }
    try {
      await writeFile(path, contentOf(data, encoding))
    } catch (reason) {
      log('文件写入失败:', path, reason)
      log('错误详情:', JSON.stringify(reason))
      throw reason
    }
    log(`文件${path}写入成功`)
    return path
  },

  /** Makes the file when it isn't there yet. One that is there is never replaced. */
  async appendText(path: string, data: string, encoding: TextEncoding): Promise<void> {
    const isNew = !fileExists(path)
    await appendFile(path, contentOf(data, encoding), { create: true }).catch((reason) => {
      if (isNew) log('writeFile失败（创建新文件）:', JSON.stringify(reason))
      throw reason
    })
  },

  async readText(path: string): Promise<string> {
    return (await readFile(path)).text()
  },

  async createDirectory(path: string, recursive?: boolean | null): Promise<void> {
    const parent = parentOf(path)
    const isParentMissing = parent !== '' && !fileExists(parent)
    if ((recursive === false && isParentMissing) || !makeFolder(path)) throw noSuchFile()
  },

  async deleteFile(path: string): Promise<void> {
    const isDeleted = deleteFile(path)
    log(`文件${path}删除${isDeleted ? '成功' : '失败'}`)
    if (!isDeleted) throw missingFile(path, 'deleteFile:fail')
  },

  async copyFile(source: string, target: string): Promise<void> {
    if (!copyFile(source, target)) throw noSuchFile()
  },

  /** Copies byte by byte what can't be copied otherwise. */
  async copyFileResilient(source: string, target: string): Promise<void> {
    await FileManager.copyFile(source, target).catch(async (copyError) => {
      try {
        await writeFile(target, await readFile(source))
      } catch {
        throw copyError
      }
    })
  },

  async rename(from: string, to: string): Promise<void> {
    if (!renameFile(from, to)) throw noSuchFile()
  },
}

const { log: logPath } = logFor('common/fileManager', '[PathGenerator]')

export const PathGenerator = {
  getTranscriptionFilePath(name: string): string {
    const path = `${userDataDir}/transcription/${name}.txt`
    logPath('生成转写文件路径:', path)
    return path
  },

  /** Where exports are written. */
  getConvertFilePath(fileName: string): string {
    return `${userDataDir}/convert/${fileName}`
  },
}

/** Callers know a missing file at a whole path by these words, at any other path by its code. */
function missingFile(path: string, words: string): Error {
  return isLocalFilePath(path) ? new Error(words) : noSuchFile()
}

function isLocalFilePath(path: string): boolean {
  return path.startsWith('file://') || path.startsWith('/')
}

/** "" when the path names no folder but the root. */
function parentOf(path: string): string {
  return path.slice(0, Math.max(0, path.lastIndexOf('/')))
}

function contentOf(data: string, encoding: TextEncoding): string | Uint8Array {
  return encoding === 'base64' ? bytesOfBase64(data) : data
}

function bytesOfBase64(data: string): Uint8Array {
  const letters = atob(data)
  const bytes = new Uint8Array(letters.length)
  for (let at = 0; at < bytes.length; at++) bytes[at] = letters.charCodeAt(at)
  return bytes
}
