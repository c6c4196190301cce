/*
 * Brings the app up in a fixed order: the launch link is admitted, storage, files, permissions and
 * the rest are made ready together, shared files are received, and only then is the main module
 * loaded. What fails in an awaited step is logged and ends in the offer of a new start.
 */
import { lookForDisk } from '@/platform/diskSpace'
import { asFailure } from '@/platform/failure'
import { openFiles } from '@/platform/files/files'
import { admitLaunchLink } from '@/platform/launchLink'
import { logFor } from '@/platform/log'
import { lookAtNetwork } from '@/platform/network'
import { hearOfNotifications } from '@/platform/notifications'
import { startKeepingBuild } from '@/platform/offlineBuild'
import { openPermissions } from '@/platform/permissions'
import { enterApp } from '@/platform/start/enterApp'
import { offerNewStart } from '@/platform/start/offerNewStart'
import {
  askForSharedForms,
  hearOfSharedFiles,
  receiveSharedFiles,
  takeFilesOfOldInbox,
} from '@/platform/sharedFiles'
import { openStorage } from '@/platform/storage'

hearOfNotifications()
const shared = askForSharedForms()

try {
  admitLaunchLink(await enterApp())
  // The app's modules read storage and files as they load, so the phone is ready before them.
  await Promise.all([lookForDisk(), openStorage(), openFiles(), openPermissions(), lookAtNetwork()])
  if (shared) await receiveSharedFiles(shared)
  await import('./main')
  hearOfSharedFiles()
  // Nobody waits for this, so its failure would not reach the catch below; it is dropped here.
  takeFilesOfOldInbox().catch(() => {})
  void startKeepingBuild()
} catch (reason) {
  logFor('start').error('the app does not start:', asFailure(reason).errMsg)
  await offerNewStart()
}
