import { translate } from '@/common/i18n'
import {
  addImportedRecord,
  isImportable,
  isVideo,
  soundOf,
  type ImportedFile,
} from '@/common/records/importedFiles'
import { showAppToast } from '@/common/toast'
import { trackClick } from '@/common/tracking/tracking'
import { chooseFiles, chooseVideo } from '@/platform/choosers/choosers'
import { deleteFile } from '@/platform/files/files'
import { sleep } from '@/platform/sleep'
import { hideLoading, showLoading } from '@/platform/surfaces/loading'
import { publicInfo } from '@/store/appStore'

/** 5 GiB. */
const maxImportFileBytes = 5_368_709_120

/** Lets the user choose files, and makes records of them. Gives the number of these. */
export async function importLocalFiles(scope: string): Promise<number> {
  const { files } = await chooseFiles(10)
  if (!files.length) return 0
  const limit = publicInfo.import_limit_count
  if (files.length > limit) {
    showAppToast({ title: translate('export.maxCountAlert', { count: limit }) })
    await sleep(1500)
  }
  const taken = files.slice(0, limit)
  const tooLarge = taken.filter(isTooLarge)
  const wanted = taken.filter((file) => !isTooLarge(file) && isImportable(file))
  for (const file of wanted) await importFile(file, scope)
  for (const { path } of files) if (!wanted.some((file) => file.path === path)) deleteFile(path)
  trackClick('本地文件导入', { page_model: 400 })

  if (tooLarge.length && taken.length === 1) tell(translate('export.maxSizeSingleAlert'))
  else if (tooLarge.length) {
    tell(translate('export.maxSizeBatchFiltered', { count: tooLarge.length }))
  } else if (wanted.length < taken.length) tell(translate('export.notSupport'))
  else tell(translate('export.importSuccess'))
  return wanted.length
}

/** The same for one video of the album. */
export async function importAlbumVideo(scope: string): Promise<number> {
  const { files } = await chooseVideo()
  const [video] = files
  if (!video) return 0
  if (isTooLarge(video)) {
    deleteFile(video.path)
    tell(translate('export.maxSizeSingleAlert'))
    return 0
  }
  trackClick('相册文件导入', { page_model: 401 })
  await importFile(video, scope, video.duration)
  return 1
}

const isTooLarge = ({ size }: ImportedFile) => size > maxImportFileBytes
const tell = (title: string) => showAppToast({ title })

async function importFile(file: ImportedFile, scope: string, duration = 0) {
  const { path, name, size } = isVideo(file) ? await soundOfShown(file) : file
  await addImportedRecord({
    name,
    duration: Math.round(duration),
    status: 'waiting',
    origin_path: path,
    file_path: path,
    size,
    cover_img: '',
    source: 'upload',
    creation_scope: scope,
  })
  if (path !== file.path) deleteFile(file.path)
}

async function soundOfShown(video: ImportedFile) {
  showLoading({ title: translate('export.processingVideo') })
  const sound = await soundOf(video)
  hideLoading()
  return sound
}
