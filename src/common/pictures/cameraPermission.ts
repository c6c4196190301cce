import { checkCameraPermission } from '@/platform/plugins/ts-utils'

/** Cameras also fail with these codes for other reasons: only the permission tells. */
const denialCodes = [1101005, 1101008]

export function isCameraPermissionDenial(source: 'camera' | 'album', errCode: number): boolean {
  return source === 'camera' && denialCodes.includes(errCode) && !checkCameraPermission()
}
