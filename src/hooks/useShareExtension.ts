import { openLogin } from '@/common/account/loginHost'
import { translate } from '@/common/i18n'
import { jsonBool, jsonString } from '@/common/json'
import { fileBaseName } from '@/common/paths'
import {
  addImportedRecord,
  isImportable,
  isTooLarge,
  isVideo,
  soundOf,
  tooLargeText,
  type ImportedFile,
} from '@/common/records/importedFiles'
import {
  captureWorkspaceContext,
  isWorkspaceContextCurrent,
  workspaceScopeKey,
  type WorkspaceContext,
} from '@/common/team/workspaceContext'
import { showAppToast } from '@/common/toast'
import { trackClick } from '@/common/tracking/tracking'
import { asFailure } from '@/platform/failure'
import { deleteFile, fileSize } from '@/platform/files/files'
import { logFor } from '@/platform/log'
import { isTopPage, openPages, restartAt } from '@/platform/pages/pages'
import { clearLastSharedFiles, getLastSharedFiles } from '@/platform/plugins/ts-shareReceiver'
import { sleep } from '@/platform/sleep'
import { showDialog, type OpenDialog } from '@/platform/surfaces/dialog'
import { hideLoading, showLoading } from '@/platform/surfaces/loading'
import { publicInfo } from '@/store/appStore'
import { recordingStatus } from '@/store/recording/recordingState'
import { spaceIdentity } from '@/store/spaceIdentity'
import { userInfo } from '@/store/userInfo'
import { isWorkspaceReady } from '@/store/workspaceSession'

const { log, warn } = logFor('hooks/useShareExtension', '[shared files]')
const home = 'pages/index/index'

/** The space into which files are being imported, as `spaceIdentity` tells it. */
let importingInto: number | undefined

/** Imports files that other apps shared into this one; true when there were any. */
export function checkSharedFiles(): boolean {
  return isWorkspaceReady() && readSharedFiles()
}

function readSharedFiles(): boolean {
  const files = parseSharedFiles(getLastSharedFiles())
  if (!files.length) return false
  // What is being imported needs no second import, whoever comes back to the app meanwhile.
  if (importingInto === spaceIdentity()) return true
  trackClick('分享文件导入', { page_model: 403 })
  void (userInfo.isLogin ? importSharedFiles(files) : askForLogin())
  return true
}

interface SharedFile extends ImportedFile {
  /** Else a website may have sent it. */
  isFromPhone: boolean
}

function parseSharedFiles(text: string): SharedFile[] {
  try {
    const list: unknown = JSON.parse(text || '[]')
    return (Array.isArray(list) ? list : []).flatMap((file) => {
      const path = jsonString(file, 'filePath')
      if (!path) return []
      const isFromPhone = jsonBool(file, 'isFromPhone') ?? false
      return { path, name: fileBaseName(path), size: fileSize(path), isFromPhone }
    })
  } catch (reason) {
    warn('the list is not readable:', asFailure(reason).errMsg)
    return []
  }
}

/** The files wait until somebody has signed in. */
async function askForLogin() {
  showAppToast({ title: translate('public.loginTip') })
  await sleep(800)
  if (!isTopPage('pages/login/index')) openLogin(`/${home}`)
}

async function importSharedFiles(files: SharedFile[]) {
  const context = captureWorkspaceContext()
  const startPage = openPages().at(-1)
  const space = spaceIdentity()
  importingInto = space
  const isWanted = files.every(({ isFromPhone }) => isFromPhone) || (await askWhetherWanted())
  const outcome = isWanted ? await importWantedFiles(files, context) : ''
  if (importingInto === space) importingInto = undefined
  if (!isWorkspaceContextCurrent(context)) {
    // What is left of them goes into the space that the user has gone to.
    checkSharedFiles()
    return
  }

  clearLastSharedFiles(files.map(({ path }) => path))
  if (outcome) showAppToast({ title: outcome })
  await sleep(1000)
  // Each share is imported for itself.
  if (checkSharedFiles() || !isWanted || startPage?.route === home) return
  const isStillThere = openPages().at(-1) === startPage
  if (isStillThere && recordingStatus.value === 'idle') void restartAt(`/${home}?type=index`)
}

let question: OpenDialog | undefined

/** After a change of the space, the question for the new one takes its place. */
async function askWhetherWanted() {
  question?.close()
  question = showDialog({
    title: translate('export.unexpected.title'),
    content: translate('export.unexpected.content'),
    confirmText: translate('export.unexpected.import'),
  })
  return (await question.closed) === 'confirm'
}

/** Answers what to tell the user. */
async function importWantedFiles(files: SharedFile[], context: WorkspaceContext) {
  const limit = publicInfo.import_limit_count
  const taken = files.slice(0, limit)
  if (files.length > limit) {
    showAppToast({ title: translate('export.maxCountAlert', { count: limit }) })
    await sleep(1500)
  }
  const hasVideo = taken.some(isVideo)
  if (hasVideo) showLoading({ title: translate('export.processingVideo') })
  let tooLarge = 0
  for (const file of taken) {
    if (!isImportable(file) || file.size <= 0) continue
    // Of a video, only the sound has to go out.
    const sound = isVideo(file) ? await soundOf(file) : file
    if (isTooLarge(sound)) tooLarge++
    else await importSharedFile(file, sound, context)
  }
  if (hasVideo) hideLoading()

  const empty = taken.filter(({ size }) => size === 0).map(({ name }) => name)
  if (empty.length) return translate('export.unreadable', { names: empty.join(', ') })
  if (tooLarge) return tooLargeText(tooLarge, taken.length)
  return translate(taken.every(isImportable) ? 'export.importSuccess' : 'export.notSupport')
}

/** A file leaves the list as its record is made: nothing is imported twice, whenever the app ends. */
async function importSharedFile(
  file: ImportedFile,
  { path, name, size }: ImportedFile,
  context: WorkspaceContext,
) {
  log(file.path)
  if (!isWorkspaceContextCurrent(context)) return
  await addImportedRecord({
    name,
    duration: 0,
    status: 'upload',
    origin_path: path,
    file_path: path,
    size,
    cover_img: '',
    source: 'share_upload',
    creation_scope: workspaceScopeKey(context),
  })
  clearLastSharedFiles([file.path])
  if (path !== file.path) deleteFile(file.path)
}
