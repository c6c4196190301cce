/*
 * Passes file, permission and sound-conversion calls on to other platform modules, partly under
 * new names. The conversion is the only one with logic of its own: it turns the promise of
 * saveSoundTrack into callbacks.
 */
import { asFailure, PhoneError, type Failure } from '../failure'
import { userDataDir } from '../files/files'
import { saveSoundTrack } from '../media/soundTrack'
import { permissionState, requestPermission } from '../permissions'

export {
  copyFile as nativeCopyLocalFile,
  deleteFile as nativeDeleteLocalFile,
  fileExists as nativeLocalFileExists,
  fileSize as nativeLocalFileSize,
} from '../files/files'
export { hidePermissionRequestTip, showPermissionRequestTip } from '../surfaces/permissionTip'

export const getAndroidFilesDirAbsolutePath = () => userDataDir

/** Calls back once: with the m4a file's path, or with the reason why there is none. */
export function convertWavToM4aAsync(
  path: string,
  onResult: (success: boolean, m4aPath: string, error: string) => void,
  onError: (error: Failure) => void,
) {
  // The failure handler is the second argument of then, not a catch after it, so an exception
  // thrown inside onResult(true, ...) can't lead to a second callback.
  saveSoundTrack(path).then(
    (m4aPath) => onResult(true, m4aPath, ''),
    (reason) => {
      // A PhoneError arrives as a result with success false and its message; onError gets only the
      // other reasons, made into a Failure.
      if (reason instanceof PhoneError) onResult(false, '', reason.errMsg)
      else onError(asFailure(reason))
    },
  )
}

export const checkAudioPermission = (): string => permissionState('microphone')
export const requestAudioPermission = () => requestPermission('microphone')

export const checkNotificationPermission = (): string => permissionState('notifications')
export const requestNotificationPermission = () => requestPermission('notifications')

/**
 * Gives a boolean, unlike the two checks above, which return the state itself: every state but
 * 'granted' is false here.
 */
export const checkCameraPermission = () => permissionState('camera') === 'granted'
export const requestCameraPermission = () => requestPermission('camera')
