/*
 * Overrides one permission for the page's own origin over the DevTools protocol, limited to the
 * browser context it looks up first.
 */
import { onTestFinished } from 'vitest'
import { cdp } from 'vitest/browser'

/** Answers the browser's question for a permission, until the test ends. */
export async function userDecides(permission: string, setting: 'granted' | 'denied') {
  const { targetInfo } = await cdp().send('Target.getTargetInfo')
  const { browserContextId } = targetInfo
  // Registered before the change, so it runs even if that fails; it resets every permission set in
  // this context, not just `permission`.
  onTestFinished(async () => {
    await cdp().send('Browser.resetPermissions', { browserContextId })
  })
  await cdp().send('Browser.setPermission', {
    permission: { name: permission },
    setting,
    origin: location.origin,
    browserContextId,
  })
}
