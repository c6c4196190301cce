import { afterTap } from './freshTap'
import { openOutsideLabel } from './surfaces/labels'
import { isWebAddress } from './webAddress'

/** An app that isn't in front by then is not installed. */
const patience = 2000

/** Opens a web address in a tab of its own. */
export function openSchema(url: string) {
  if (isWebAddress(url)) void openTab(url)
}

/**
 * Opens a web address in a tab of its own and any other address in the app that it belongs to.
 * Calls back with whether something opened, as far as a page can tell.
 */
export function openAppURL(url: string, onDone: (opened: boolean) => void) {
  void (isWebAddress(url) ? openTab(url) : openApp(url)).then(onDone)
}

/** Opens the support chat of a messenger app, in a browser by the web page that leads there. */
export function openWechatCustomerService(
  _appId: string,
  _companyId: string,
  url: string,
  onDone: (result: { success: boolean }) => void,
) {
  openAppURL(url, (success) => onDone({ success }))
}

/** False when the browser refuses. Who would rather not open it after all hasn't failed to. */
export async function openTab(url: string): Promise<boolean> {
  const isRefused = (await afterTap(openOutsideLabel, () => openNow(url))) === false
  return !isRefused
}

function openNow(url: string) {
  // Chromium tells the user of each tab that it refuses.
  const tab = navigator.userActivation.isActive ? open(url) : null
  // The option "noopener" would hide whether there is a tab.
  if (tab) tab.opener = null
  return tab !== null
}

/** In a frame, a browser's error page can't take the place of the app, nor can a script run. */
async function openApp(url: string): Promise<boolean> {
  const frame = document.createElement('iframe')
  frame.hidden = true
  frame.sandbox.add('allow-top-navigation-to-custom-protocols')
  frame.src = url
  document.body.append(frame)
  const opened = await isLeftForAnotherApp()
  frame.remove()
  return opened
}

/** Another app in front hides this page on a phone and takes its focus on a computer. */
function isLeftForAnotherApp(): Promise<boolean> {
  const answered = new AbortController()
  const { signal } = answered
  return new Promise<boolean>((resolve) => {
    document.addEventListener('visibilitychange', () => resolve(true), { signal })
    addEventListener('blur', () => resolve(true), { signal })
    setTimeout(() => resolve(false), patience)
  }).finally(() => answered.abort())
}
