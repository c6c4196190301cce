import { asFailure } from '@/platform/failure'
import { logFor } from '@/platform/log'
import { compressPicture } from '@/platform/media/compressPicture'
import { getFilePath } from '@/platform/plugins/ts-filePathConvert'

const { warn } = logFor('common/compressImage', '[compressImage]')

/**
 * Makes a smaller copy of a picture and gives its path. A picture that can't be made smaller stays
 * as it is; "" means that there is none. Never rejects.
 */
export async function compressImage(source: string): Promise<string> {
  if (!source) return ''
  const path = localPath(source)
  if (!path) {
    warn('源路径无效:', source)
    return ''
  }
  try {
    return await compressPicture(path, { quality: 80, width: 1280 })
  } catch (reason) {
    warn('compressImage 失败，使用原图:', asFailure(reason).errMsg)
    return path
  }
}

function localPath(source: string): string {
  if (!source.startsWith('content://')) return source
  const path = getFilePath(source)
  if (!path) warn('content:// 转换失败:', source)
  return path
}
