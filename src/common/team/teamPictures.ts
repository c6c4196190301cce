import { FileManager } from '../fileManager'
import { translate } from '../i18n'
import { uploadWithSign } from '../transfer/uploadWithSign'
import { SpaceError } from './spaceError'

const megabyte = 1024 * 1024

/** What a team takes as its picture, and as that of a member. */
const limits = {
  'team-avatar': { largest: megabyte, formats: ['jpg', 'jpeg', 'png'] },
  'team-member-avatar': {
    largest: 5 * megabyte,
    formats: ['jpg', 'jpeg', 'png', 'webp', 'gif', 'heic', 'heif'],
  },
}

/** Gives the key of the picture once it is uploaded, which the user can cancel. Rejects with a `SpaceError`. */
export async function uploadTeamPicture(
  filePath: string,
  purpose: keyof typeof limits,
): Promise<string> {
  const { largest, formats } = limits[purpose]
  const { size } = await FileManager.getFileSize(filePath)
  const format = filePath.slice(filePath.lastIndexOf('.') + 1).toLowerCase()
  if (size > largest || !formats.includes(format)) throw new SpaceError('avatarFormat')
  const id = `${purpose}-${Date.now()}`
  const file = { filePath, name: `avatar.${format}`, id, type: 'avatar' }
  const results = await uploadWithSign([file], translate('setting.uploading'))
  if (!results) throw new SpaceError('stale')
  const [result] = results
  if (result?.status !== 'SUCCESS' || !result.key) throw new SpaceError('avatar')
  return result.key
}
