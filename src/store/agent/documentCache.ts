import { officeFileType } from '@/common/agent/agentFileTypes'
import type { AgentResource } from '@/common/agent/agentRecords'
import { nonNegativeNumber, withoutGaps } from '@/common/agent/agentValues'
import { randomText } from '@/common/ids'
import { coerceObject, coerceString } from '@/common/json'
import { fileExtension, safeFileName } from '@/common/paths'
import { readWorkspaceScope } from '@/common/team/workspaceContext'
import {
  cacheDir,
  copyFile,
  deleteFile,
  deleteFolder,
  fileExists,
  filesIn,
  userDataDir,
} from '@/platform/files/files'
import { download } from '@/platform/http/download'
import { readStorage, removeStorage, storageKeys, writeStorage } from '@/platform/storage'
import { decodedPart } from '@/platform/webAddress'
import type { AgentOwner } from './agentOwner'

/** A file of the assistant's that is on the phone. */
export interface CachedDocumentRecord {
  id: string
  /** Below `chatFilesDirectory`; "" for one from an earlier version of the app. */
  folder: string
  filename: string
  fileType?: string
  version?: number
}

const keyPrefix = 'ai-chat-document:v1:'

export const chatFilesDirectory = () => `${cacheDir}/chat-files`

/** Files of different accounts, teams and servers never meet. */
export function documentCacheKey({ cacheScope }: AgentOwner, resourceId: string): string {
  const parts = [cacheScope, resourceId].map(encodeURIComponent)
  return keyPrefix + parts.join(':')
}

export function readCachedDocumentRecord(key: string): CachedDocumentRecord | null {
  const { id, folder, filename, fileType, version } = coerceObject(readStorage(key))
  const record = withoutGaps({
    id: coerceString(id),
    folder: coerceString(folder),
    filename: coerceString(filename),
    fileType: coerceString(fileType) || undefined,
    version: nonNegativeNumber(version),
  })
  return record.id && isSafe(record) ? record : null
}

/** In ms: who opens an older one gets it from the service again. */
const documentsLast = 30 * 24 * 60 * 60 * 1000

/** At the start of the app: no phone keeps all that was ever opened on it. */
export function dropOldDocuments() {
  // The folder begins with the time of the download.
  const isNew = (folder: string) => Date.now() - Number.parseInt(folder) <= documentsLast
  dropDocuments((_, { folder }) => folder !== '' && !isNew(folder))
  dropReplacedDocuments()
}

/** Those whose newer versions are on the phone: nothing finds them any more. */
function dropReplacedDocuments() {
  const found = new Set(documentKeys().map((key) => readCachedDocumentRecord(key)?.folder))
  const start = `${chatFilesDirectory()}/`
  const folders = filesIn(start).map((path) => path.slice(start.length).split('/', 1)[0])
  for (const folder of new Set(folders)) if (!found.has(folder)) deleteFolder(start + folder)
}

/** The phone keeps nothing of the spaces that the account can't enter any more. */
export function forgetOtherDocuments(account: string, teamIds: readonly string[]) {
  dropDocuments((scope) => scope?.account === account && !teamIds.includes(scope.teamId))
}

type Scope = ReturnType<typeof readWorkspaceScope>

const documentKeys = () => storageKeys().filter((key) => key.startsWith(keyPrefix))

function dropDocuments(isOver: (scope: Scope, record: CachedDocumentRecord) => boolean) {
  for (const key of documentKeys()) {
    const record = readCachedDocumentRecord(key)
    const [scope = ''] = key.slice(keyPrefix.length).split(':')
    if (!record || !isOver(readWorkspaceScope(decodedPart(scope)), record)) continue
    if (record.folder) deleteFolder(`${chatFilesDirectory()}/${record.folder}`)
    else deleteFile(pathOf(record))
    removeStorage(key)
  }
}

/** Nothing that is stored leads out of its folder. */
function isSafe({ folder, filename, fileType }: CachedDocumentRecord): boolean {
  if (folder) return /^[a-z\d-]+$/i.test(folder) && /^(?!\.)[^\\/:*?"<>|\p{Cc}]+$/u.test(filename)
  const type = officeFileType({ fileType })
  return (
    type !== undefined && /^[a-z\d-]+\.[a-z]+$/i.test(filename) && filename.endsWith(`.${type}`)
  )
}

const pathOf = ({ folder, filename }: CachedDocumentRecord) =>
  folder
    ? `${chatFilesDirectory()}/${folder}/${filename}`
    : `${userDataDir}/chat-documents/${filename}`

/** The resource with its copy on the phone, unless there is none or it is too old. */
export function findCachedDocument(
  owner: AgentOwner,
  resource: AgentResource,
): AgentResource | undefined {
  if (!owner.loggedIn || !owner.ready) return undefined
  const record = readCachedDocumentRecord(documentCacheKey(owner, resource.id))
  if (!record) return undefined
  const { fileVersion = 0 } = resource
  const isOld = record.version !== undefined && record.version < fileVersion
  const localFilePath = pathOf(record)
  if (isOld || !fileExists(localFilePath)) return undefined
  return withoutGaps({
    ...resource,
    id: record.id,
    fileType: resource.fileType || record.fileType,
    fileVersion: record.version ?? resource.fileVersion,
    localFilePath,
  })
}

/** By owner and file: whoever wants the same waits for the same download. */
const pendingDocumentDownloads = new Map<string, Promise<AgentResource>>()
let documentCacheSequence = 0

export interface WantedDocument {
  owner: AgentOwner
  resource: AgentResource
  /** Under which the caller knows it. */
  requestedId: string
  findUrl: () => Promise<string>
  isValid: () => boolean
}

/** The resource with its copy on the phone. Rejects when it can't be had, or is not wanted any more. */
export async function cacheAgentDocument(wanted: WantedDocument): Promise<AgentResource> {
  const { owner, resource, isValid } = wanted
  assertWanted(isValid)
  const key = JSON.stringify([owner.key, documentCacheKey(owner, resource.id)])
  const running = pendingDocumentDownloads.get(key)
  const job = running ?? fetchDocument(wanted).finally(() => pendingDocumentDownloads.delete(key))
  if (!running) pendingDocumentDownloads.set(key, job)
  const cached = await job
  assertWanted(isValid)
  const isOld = (resource.fileVersion ?? 0) > (cached.fileVersion ?? 0)
  return running && isOld ? cacheAgentDocument(wanted) : aliasCachedDocument(wanted, cached)
}

function assertWanted(isValid: () => boolean) {
  if (!isValid()) throw new Error('Stale attachment')
}

async function fetchDocument(wanted: WantedDocument): Promise<AgentResource> {
  const { owner, resource, findUrl, isValid } = wanted
  const known = findCachedDocument(owner, resource)
  const earlier = known?.localFilePath ?? ''
  if (known && earlier.startsWith(chatFilesDirectory())) return known
  const source = known ?? resource
  const url = known ? '' : await findUrl()
  assertWanted(isValid)
  const folder = `${Date.now()}-${++documentCacheSequence}-${randomText().slice(0, 6)}`
  const filename = nameOfDocument(source)
  const path = `${chatFilesDirectory()}/${folder}/${filename}`
  try {
    const isThere = known ? copyFile(earlier, path) : await isDownloaded(url, path)
    if (!isThere) throw new Error('File download failed')
    assertWanted(isValid)
  } catch (failure) {
    deleteFolder(`${chatFilesDirectory()}/${folder}`)
    throw failure
  }
  const { id, fileType, fileVersion: version } = source
  const record = withoutGaps({ id, folder, filename, fileType: fileType || undefined, version })
  writeStorage(documentCacheKey(owner, id), record)
  return { ...source, localFilePath: path }
}

async function isDownloaded(url: string, path: string): Promise<boolean> {
  const answer = await download({ url, path })
  return answer.answered && answer.statusCode === 200 && answer.path !== ''
}

/** Endings that say the same of a file. */
const sameEndings = [
  ['jpg', 'jpeg'],
  ['html', 'htm'],
  ['html', 'xhtml'],
  ['md', 'markdown'],
]

function nameOfDocument({ title, fileType = '' }: AgentResource): string {
  const ending = fileExtension(title)
  const isSame = sameEndings.some(
    (pair) => pair.includes(fileType) && pair.includes(ending.toLowerCase()),
  )
  return safeFileName(title, isSame ? ending : fileType, 'file')
}

/** The same file may be known by two ids: it is found under both from now on. */
function aliasCachedDocument(
  { owner, resource, requestedId }: WantedDocument,
  cached: AgentResource,
): AgentResource {
  const record = readCachedDocumentRecord(documentCacheKey(owner, cached.id))
  if (requestedId !== cached.id && record && pathOf(record) === cached.localFilePath) {
    writeStorage(documentCacheKey(owner, requestedId), record)
  }
  return { ...cached, title: resource.title || cached.title }
}
