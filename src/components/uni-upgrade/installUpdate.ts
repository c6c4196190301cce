/*
 * Passes the stored package path to the installer plugin and sorts the outcome: the system
 * installer took it, something else did and a dialog tells the user, or it failed. A missing
 * permission is the one failure answered with false; the others show a toast and still end in
 * true.
 */
import { translate } from '@/common/i18n'
import { showAppToast } from '@/common/toast'
import { asFailure } from '@/platform/failure'
import { logFor } from '@/platform/log'
import { installApk, unusablePackage } from '@/platform/plugins/installer'
import { showDialog } from '@/platform/surfaces/dialog'
import { apkUpdateState, forgetApk, leaveUpdateToUser } from '@/store/apkUpdate'

const { log, error } = logFor('components/uni-upgrade', '[ApkUpdate]')

/** Hands the downloaded package to the phone. Resolves with false when the user doesn't allow installs. */
export async function installUpdate(): Promise<boolean> {
  const path = apkUpdateState.apkDownloadPath
  try {
    const taker = await installApk(path)
    if (taker === 'installer') {
      log('system installer launched')
      return true
    }
    leaveUpdateToUser()
    showDialog({
      title: translate('components.upgrade.savedTitle'),
      content: translate('components.upgrade.savedContent'),
      cancelText: '',
    })
  } catch (reason) {
    const { errCode, errMsg } = asFailure(reason)
    error(errCode, errMsg, path)
    // Returns before anything is forgotten, so the package stays for another try once installs are
    // allowed.
    if (/SecurityException|Permission Denial/.test(errMsg)) return false
    if (errCode === unusablePackage) forgetApk('failed')
    showAppToast({ title: translate('components.upgrade.installFailed') })
  }
  return true
}
