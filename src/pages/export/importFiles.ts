/*
 * Turns files that the user picks into records waiting in the local list. Both imports pass
 * `chooseSome` a callback that narrows down what was picked, and get back the files to import and
 * the names of those refused. Each file then goes through `importFile`, which takes the sound out
 * of a video, adds the record and deletes the copy no longer needed. The user is told the outcome
 * by toast.
 */
import { translate } from '@/common/i18n'
import {
  addImportedRecord,
  isImportable,
  isTooLarge,
  isVideo,
  soundOf,
  tooLargeText,
  type ImportedFile,
} from '@/common/records/importedFiles'
import { showAppToast } from '@/common/toast'
import { trackClick } from '@/common/tracking/tracking'
import { chooseSome } from '@/platform/choosers/choosers'
import { deleteFile, readFile } from '@/platform/files/files'
import { mediaDuration } from '@/platform/media/soundTrack'
import { sleep } from '@/platform/sleep'
import { hideLoading, showLoading } from '@/platform/surfaces/loading'
import { publicInfo } from '@/store/appStore'

/** Lets the user choose files, and makes records of them. Gives the number of these. */
export async function importLocalFiles(scope: string): Promise<number> {
  const limit = publicInfo.import_limit_count
  let taken: File[] = []
  let isCut = false
  const { files, refused } = await chooseSome('all', (picked) => {
    // The limit comes before the filter, so unsuitable files use up places: with a limit of 5, one
    // text file followed by five songs gives four imports.
    taken = picked.slice(0, limit)
    isCut = picked.length > limit
    return taken.filter((file) => !isTooLarge(file) && isImportable(file))
  })
  if (!taken.length) return 0
  if (isCut) {
    tell(translate('export.maxCountAlert', { count: limit }))
    // Gives the user time to read this notice before the final message follows.
    await sleep(1500)
  }
  for (const file of files) await importFile(file, scope, { hasPicture: isVideo(file) })
  trackClick('本地文件导入', { page_model: 400 })

  const tooLarge = taken.filter(isTooLarge).length
  // Only one message is shown: unreadable files come before too large ones, and those before
  // unsupported formats.
  if (refused.length) tellOfRefused(refused)
  else if (tooLarge) tell(tooLargeText(tooLarge, taken.length))
  else if (!taken.every(isImportable)) tell(translate('export.notSupport'))
  else tell(translate('export.importSuccess'))
  return files.length
}

/** The same for one video of the album, in whatever format. */
export async function importAlbumVideo(scope: string): Promise<number> {
  const { files, refused } = await chooseSome('video', (picked) => {
    if (picked.some(isTooLarge)) tell(translate('export.maxSizeSingleAlert'))
    return picked.filter((video) => !isTooLarge(video))
  })
  if (refused.length) tellOfRefused(refused)
  const [video] = files
  if (!video) return 0
  trackClick('相册文件导入', { page_model: 401 })
  // The length is read here because `importFile` may delete the video.
  const duration = await mediaDuration(await readFile(video.path))
  await importFile(video, scope, { duration, hasPicture: true })
  return 1
}

const tell = (title: string) => showAppToast({ title })
const tellOfRefused = (names: string[]) =>
  showAppToast({
    title: translate('export.unreadable', { names: names.join(', ') }),
    duration: 3000,
  })

async function importFile(
  file: ImportedFile,
  scope: string,
  { duration = 0, hasPicture }: { duration?: number; hasPicture: boolean },
) {
  const { path, name, size } = hasPicture ? await soundOfShown(file) : file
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
  // An unchanged path is the very file that the record points to, so it must stay. Only a video
  // replaced by its sound is deleted, and only after the record has been added.
  if (path !== file.path) deleteFile(file.path)
}

async function soundOfShown(video: ImportedFile) {
  showLoading({ title: translate('export.processingVideo') })
  const sound = await soundOf(video)
  hideLoading()
  return sound
}
