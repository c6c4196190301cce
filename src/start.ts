import { openFiles } from './platform/files/files'
import { admitLaunchLink, takeLinkFromAddress } from './platform/launchLink'
import { lookAtNetwork } from './platform/network'
import { keepBuild, openBuildCache } from './platform/offlineBuild'
import { openPermissions } from './platform/permissions'
import { enterApp } from './platform/start/enterApp'
import { openStorage } from './platform/storage'

const link = takeLinkFromAddress()
admitLaunchLink(await enterApp(link))

// The app's modules read storage and files as they load, so the phone is ready before them.
await Promise.all([
  openStorage(),
  openFiles(),
  openPermissions(),
  openBuildCache(),
  lookAtNetwork(),
])
await import('./main')
setTimeout(keepBuild, 2000)
